import type { Texture } from 'pixi.js'
import type { PageTexture } from '../files'
import { MeshAttachment as MeshAttachment43, type TextureAtlas, type TextureAtlasRegion } from '../library'
import {
  type AttachmentLoader,
  BoundingBoxAttachment,
  ClippingAttachment,
  MeshAttachment,
  PathAttachment,
  PointAttachment,
  RegionAttachment,
} from './library'

const QUAD_TRIANGLES = [0, 1, 2, 0, 2, 3]

export type DrawnAttachment = RegionAttachment | MeshAttachment

/** What does not change about a drawn attachment, whatever the pose. */
export interface Surface {
  texture: Texture
  uvs: Float32Array
  indices: Uint32Array
}

/** Makes the attachments of a 3.8 skeleton from the regions of the 4.3 atlas reader. */
export class Spine38Attachments implements AttachmentLoader {
  private readonly regions = new Map<DrawnAttachment, TextureAtlasRegion>()

  constructor(private readonly atlas: TextureAtlas) {}

  newRegionAttachment(_skin: unknown, name: string, path: string): RegionAttachment {
    return this.bind(new RegionAttachment(name), path)
  }

  newMeshAttachment(_skin: unknown, name: string, path: string): MeshAttachment {
    return this.bind(new MeshAttachment(name), path)
  }

  newBoundingBoxAttachment(_skin: unknown, name: string): BoundingBoxAttachment {
    return new BoundingBoxAttachment(name)
  }

  newPathAttachment(_skin: unknown, name: string): PathAttachment {
    return new PathAttachment(name)
  }

  newPointAttachment(_skin: unknown, name: string): PointAttachment {
    return new PointAttachment(name)
  }

  newClippingAttachment(_skin: unknown, name: string): ClippingAttachment {
    return new ClippingAttachment(name)
  }

  /** Call it once the skeleton is read: the reader fills an attachment in after it was made. */
  createSurfaces(): ReadonlyMap<DrawnAttachment, Surface> {
    return new Map([...this.regions].map(([attachment, region]) => [attachment, createSurface(attachment, region)]))
  }

  private bind<Attachment extends DrawnAttachment>(attachment: Attachment, path: string): Attachment {
    const region = this.atlas.findRegion(path)
    if (!region) throw new Error(`Region not found in atlas: ${path} (attachment: ${attachment.name})`)
    this.regions.set(attachment, region)
    // The core reads only a region's sizes and offsets, which both versions name alike.
    return Object.assign(attachment, { region })
  }
}

function createSurface(attachment: DrawnAttachment, region: TextureAtlasRegion): Surface {
  const isQuad = attachment instanceof RegionAttachment
  if (isQuad) attachment.updateOffset()
  const pictureUVs = isQuad ? packedCorners(region) : attachment.regionUVs
  const uvs = new Float32Array(pictureUVs.length)
  MeshAttachment43.computeUVs(region, pictureUVs, uvs)
  const { texture }: PageTexture = region.texture
  return { texture, uvs, indices: Uint32Array.from(isQuad ? QUAD_TRIANGLES : attachment.triangles) }
}

/** A quad covers only what is left of its picture after the packer cut the empty margins off. */
function packedCorners({ offsetX, offsetY, width, height, originalWidth, originalHeight }: TextureAtlasRegion) {
  const left = offsetX / originalWidth
  const right = (offsetX + width) / originalWidth
  const bottom = 1 - offsetY / originalHeight
  const top = 1 - (offsetY + height) / originalHeight
  return [left, bottom, left, top, right, top, right, bottom]
}
