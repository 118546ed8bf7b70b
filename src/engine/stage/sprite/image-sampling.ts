import { Texture } from 'pixi.js'

export type SpriteImageSampling = 'auto' | 'smooth' | 'pixel' | 'sharp'

/** Sets the sampling of the texture's image, for all its users. Works before and after the upload. */
export function applyImageSampling(texture: Texture, sampling: SpriteImageSampling): void {
  if (texture === Texture.EMPTY) return
  const { source } = texture
  const scaleMode = sampling === 'pixel' ? 'nearest' : 'linear'
  // A render texture has no resource, and nobody would refresh its smaller levels after drawing into it.
  const hasMipmaps = sampling !== 'pixel' && sampling !== 'sharp' && Boolean(source.resource)
  if (source.scaleMode === scaleMode && source.autoGenerateMipmaps === hasMipmaps) return

  source.scaleMode = scaleMode
  source.autoGenerateMipmaps = hasMipmaps
  source.mipLevelCount = hasMipmaps ? Math.floor(Math.log2(Math.max(source.pixelWidth, source.pixelHeight))) + 1 : 1
  source.updateMipmaps()
  source.style.update()
}
