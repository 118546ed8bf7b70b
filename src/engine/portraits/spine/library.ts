// The Spine runtime of version 4.3. Its atlas reader serves version 3.8 too.
import { addPipeToLiveRenderers } from '@engine/application/render/sync-renderer'
import { SpinePipe } from '@esotericsoftware/spine-pixi-v8'

export {
  AtlasAttachmentLoader,
  MeshAttachment,
  SkeletonBinary,
  type SkeletonData,
  SkeletonJson,
  SkinsAndAnimationBoundsProvider,
  Spine,
  Texture as AtlasTexture,
  TextureAtlas,
  type TextureAtlasPage,
  type TextureAtlasRegion,
  TextureFilter,
} from '@esotericsoftware/spine-pixi-v8'

// Renderers made from now on find the pipe themselves.
addPipeToLiveRenderers(SpinePipe)
