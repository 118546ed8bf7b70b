import type { Size } from '@engine/base/coordinates'
import type { TextureOptions } from '@engine/types/assets'

/** A smaller copy that is loaded in place of a picture. */
export interface TextureVariant {
  url: string
  originalSize: Size
  physicalSize: Size
}

export interface TextureRequest {
  key: string
  url: string
  /** The longest side that the texture may have; none when it keeps its exact pixels. */
  limit?: number
  premultipliedAlpha: boolean
  variant?: TextureVariant
}

/** Requests with one key share one texture. */
export function textureKey(url: string, deviceLimit: number | undefined, options: TextureOptions): string {
  const mode = options.maxTextureSizeCompatibility === false ? 'original' : `compatible:${deviceLimit ?? 'unresolved'}`
  return `${options.premultipliedAlpha ? 'premultiplied:' : ''}${mode}:${url}`
}
