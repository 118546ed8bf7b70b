import type { Size } from '@engine/base/coordinates'

const wholePixels = (length: number) => Math.max(1, Math.floor(length))

/** Keeps the aspect ratio; the longer side of an oversized picture lands on the limit. */
export function fitTextureWithinLimit(size: Size, limit: number): Size {
  const width = wholePixels(size.width)
  const height = wholePixels(size.height)
  const longest = Math.max(width, height)
  const fitted = Math.min(longest, wholePixels(limit))
  // Multiplying first is exact; a scale factor would leave the longer side one pixel short now and then.
  return { width: wholePixels((width * fitted) / longest), height: wholePixels((height * fitted) / longest) }
}

export function textureExceedsLimit({ width, height }: Size, limit: number | undefined): limit is number {
  return limit !== undefined && limit > 0 && (width > limit || height > limit)
}
