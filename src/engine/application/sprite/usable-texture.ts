import { Texture } from 'pixi.js'

/** The assets server answers a failed load with the empty texture. */
export function isUsableTexture(texture: Texture | null | undefined): texture is Texture {
  return !!texture && texture !== Texture.EMPTY && !texture.destroyed && !texture.source.destroyed
}
