import { Texture } from 'pixi.js'

/** The assets server returns the empty texture for a failed load. */
export function isUsableTexture(texture: Texture | null | undefined): texture is Texture {
  return !!texture && texture !== Texture.EMPTY && !texture.destroyed && !texture.source.destroyed
}
