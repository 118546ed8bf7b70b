import type { Rect, Size } from '@engine/base/coordinates'
import { dialogueSpeakerPortraitRenderKey, speakerPortraitCrop } from '@engine/content/portrait/speaker-portrait'
import type { DialogueSpeakerPortrait, SpeakerPortraitSurface } from '@engine/types/dialogue'

/** Sharp in a portrait frame on a 4K screen, at 4 MB a surface. */
const SPEAKER_PORTRAIT_SURFACE_MAX_SIZE = 1024

/** Which part of an image goes onto a canvas of which size; null when there is nothing to draw. */
export function planSpeakerPortraitSurface(
  { width, height }: Size,
  crop: DialogueSpeakerPortrait['crop'],
): { region: Rect; size: Size } | null {
  if (!(width > 0 && height > 0)) return null
  const side = SPEAKER_PORTRAIT_SURFACE_MAX_SIZE
  if (!crop) {
    const scale = Math.min(1, side / Math.max(width, height))
    const scaled = (length: number) => Math.max(1, Math.round(length * scale))
    return { region: { x: 0, y: 0, width, height }, size: { width: scaled(width), height: scaled(height) } }
  }
  const x = Math.floor(crop.x * width)
  const y = Math.floor(crop.y * height)
  const region = {
    x,
    y,
    width: Math.max(1, Math.ceil((crop.x + crop.w) * width) - x),
    height: Math.max(1, Math.ceil((crop.y + crop.h) * height) - y),
  }
  const isUsable = crop.w > 0 && crop.h > 0 && Object.values(region).every(Number.isFinite)
  return isUsable ? { region, size: { width: side, height: side } } : null
}

/** Draws the portrait ahead of its line. Without a surface the view shows the image by its address. */
export function createSpeakerPortraitSurface(
  image: HTMLImageElement,
  portrait: DialogueSpeakerPortrait,
  url: string,
): SpeakerPortraitSurface | null {
  const crop = speakerPortraitCrop(portrait)
  const plan = planSpeakerPortraitSurface({ width: image.naturalWidth, height: image.naturalHeight }, crop)
  if (!plan) return null
  const { region, size } = plan
  try {
    const source = Object.assign(document.createElement('canvas'), size)
    const context = source.getContext('2d')
    if (!context) return null
    context.imageSmoothingEnabled = true
    context.imageSmoothingQuality = 'high'
    context.drawImage(image, region.x, region.y, region.width, region.height, 0, 0, size.width, size.height)
    return { key: dialogueSpeakerPortraitRenderKey(portrait, url), url, source, cropBaked: !!crop }
  } catch {
    return null
  }
}
