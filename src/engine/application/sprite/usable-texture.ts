import { Texture } from 'pixi.js'

/** The assets server answers a failed load with the empty texture. */
export function isUsableTexture(texture: Texture | undefined): texture is Texture {
  return texture !== undefined && texture !== Texture.EMPTY && !texture.destroyed && !texture.source.destroyed
}
