import { normalizeImageOverlayPosition, type OverlayPosition } from './position'
import { asTrimmedText, clampNumber, enumValue } from './read'

export const IMAGE_OVERLAY_EFFECTS = [
  'fade',
  'scale',
  'from-top',
  'from-bottom',
  'from-left',
  'from-right',
  'blur',
  'none',
] as const
export type OverlayEffect = (typeof IMAGE_OVERLAY_EFFECTS)[number]

export const IMAGE_OVERLAY_ANCHORS = [
  'top-left',
  'top-center',
  'top-right',
  'center-left',
  'center',
  'center-right',
  'bottom-left',
  'bottom-center',
  'bottom-right',
] as const
export type OverlayAnchor = (typeof IMAGE_OVERLAY_ANCHORS)[number]

/** "image2" to "image20". */
export const IMAGE_OVERLAY_GALLERY_FIELDS = Array.from({ length: 19 }, (_, index) => `image${index + 2}`)

/** In the units of the parameters: seconds, percent and pixels. */
export const PARAM_DEFAULTS = {
  effect: 'scale',
  anchor: 'center',
  delay: 0,
  enterDuration: 0.35,
  holdDuration: 3,
  exitDuration: 0.25,
  size: 100,
  borderRadius: 4,
  backdropOpacity: 0.58,
} as const

export const SIZE_RANGE_PERCENT = { min: 5, max: 1000 }
export const MAX_BACKDROP_OPACITY = 0.9

export type OverlayParams = Readonly<Record<string, unknown>>

export interface OverlayOptions extends OverlayPosition {
  /** The first of `images`, or empty. */
  image: string
  gallery: boolean
  /** Project asset paths, in the order of showing. */
  images: string[]
  altText: string
  enterEffect: OverlayEffect
  exitEffect: OverlayEffect
  /** The point of the image box that lies on the position. */
  anchor: OverlayAnchor
  delayMs: number
  enterMs: number
  /** How long each image stays after it has entered; with 0, until it is clicked or hidden. */
  holdMs: number
  exitMs: number
  scale: number
  separateSize: boolean
  /** The image box, in percent of the view. */
  maxWidth: number
  maxHeight: number
  borderRadius: number
  closeOnClick: boolean
  modal: boolean
  backdropOpacity: number
}

/** The limits are wider than the inspector's sliders, because an author may type a value beyond those. */
export function normalizeImageOverlayOptions(params: OverlayParams): OverlayOptions {
  const gallery = params.gallery === true
  const images = ['image', ...(gallery ? IMAGE_OVERLAY_GALLERY_FIELDS : [])]
    .map((field) => asTrimmedText(params[field]))
    .filter((path) => path !== '')
  const readMs = (name: 'delay' | 'enterDuration' | 'holdDuration' | 'exitDuration', maxSeconds: number) =>
    Math.round(clampNumber(params[name], PARAM_DEFAULTS[name], 0, maxSeconds) * 1000)
  return {
    image: images[0] ?? '',
    gallery,
    images,
    altText: asTrimmedText(params.altText) || '剧情图片',
    enterEffect: enumValue(params.enterEffect, IMAGE_OVERLAY_EFFECTS, PARAM_DEFAULTS.effect),
    exitEffect: enumValue(params.exitEffect, IMAGE_OVERLAY_EFFECTS, PARAM_DEFAULTS.effect),
    ...normalizeImageOverlayPosition(params.position),
    anchor: enumValue(params.anchor, IMAGE_OVERLAY_ANCHORS, PARAM_DEFAULTS.anchor),
    delayMs: readMs('delay', 600),
    enterMs: readMs('enterDuration', 60),
    holdMs: readMs('holdDuration', 3600),
    exitMs: readMs('exitDuration', 60),
    ...readSize(params),
    borderRadius: clampNumber(params.borderRadius, PARAM_DEFAULTS.borderRadius, 0, 9999),
    closeOnClick: params.closeOnClick !== false,
    modal: params.modal === true,
    backdropOpacity: clampNumber(params.backdropOpacity, PARAM_DEFAULTS.backdropOpacity, 0, MAX_BACKDROP_OPACITY),
  }
}

function readSize(params: OverlayParams) {
  const { size: full } = PARAM_DEFAULTS
  const read = (value: unknown) => clampNumber(value, full, SIZE_RANGE_PERCENT.min, SIZE_RANGE_PERCENT.max)
  const scale = read(params.scale)
  const width = read(params.maxWidth)
  const height = read(params.maxHeight)
  // Blocks older than `separateSize` have only a width and a height.
  const isOlderBlock = params.separateSize === undefined && scale === full && (width !== full || height !== full)
  const separateSize = params.separateSize === true || isOlderBlock
  return { scale, separateSize, maxWidth: separateSize ? width : scale, maxHeight: separateSize ? height : scale }
}

export function effectiveEnterMs({ enterEffect, enterMs }: OverlayOptions): number {
  return enterEffect === 'none' ? 0 : enterMs
}

export function effectiveExitMs({ exitEffect, exitMs }: OverlayOptions): number {
  return exitEffect === 'none' ? 0 : exitMs
}

/** A persistent overlay stays while the story goes on, and so comes back when a save is loaded. */
export function isPersistentImageOverlay({ modal, holdMs }: OverlayOptions): boolean {
  return !modal && holdMs === 0
}
