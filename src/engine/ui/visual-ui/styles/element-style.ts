/*
 * Resolves the style values that elements have in common, namely rotation and mirroring, opacity,
 * font family and background image, from loosely typed document records. The resolvers supply
 * defaults for unusable input, or undefined where the property should be left out. Background
 * images take two steps: the first reads a neutral description, which other code can convert to
 * its own format, and the second turns it into React styles once the asset address is resolved.
 */
import { clamp01 } from '@engine/base/numbers'
import { readNumeric, readOneOf, readRecord, readText, readTrimmed } from '@engine/content/read'
import type { BackgroundRepeat } from '@engine/types/slot-styles'
import { DIALOGUE_ANCHORS, type DialogueAnchor, type VisualUIElement } from '@engine/types/visual-ui'
import type { CSSProperties } from 'react'
import { type AssetUrlResolver, cssUrl, formatNumber, resolveSafeAssetUrl } from '../../text/paint/css-values'
import { backgroundRepeat } from '../../text/paint/fill'
import { anchorFractions, normalizeRotation } from '../../text/paint/layer-geometry'

interface ElementTransform {
  /** Degrees. */
  rotation: number
  flipX: boolean
  flipY: boolean
  /** Absent when the element is neither turned nor mirrored. */
  cssTransform?: string
}

export type ImageFit = 'cover' | 'contain' | 'stretch'

interface BackgroundImageSpec {
  /** An asset reference; "" for none. */
  image: string
  fit: ImageFit
  position: DialogueAnchor
  repeat: BackgroundRepeat
}

/** Older documents keep the transform of an image in its props; the style wins over them. */
export function resolveVisualUITransform(element: Pick<VisualUIElement, 'type' | 'style' | 'props'>): ElementTransform {
  const style = readRecord(element.style)
  const props = readRecord(element.type === 'image' ? element.props : undefined)
  // A boolean in the style decides even when it is false, so `flipX: false` there cancels a
  // `flipX: true` in an image's props.
  const flip = (key: 'flipX' | 'flipY') => (typeof style[key] === 'boolean' ? style[key] : props[key] === true)
  // Presence of the key decides here, not its value: once the style has `rotation`, the one in the
  // props is not consulted.
  const rotation = normalizeRotation('rotation' in style ? style.rotation : props.rotation)
  const flipX = flip('flipX')
  const flipY = flip('flipY')
  if (rotation === 0 && !flipX && !flipY) return { rotation, flipX, flipY }
  // CSS applies the rightmost function first, so the element is mirrored in its own axes and then
  // turned. Swapping the two would make a mirrored element turn the other way.
  const cssTransform = `rotate(${formatNumber(rotation)}deg) scale(${flipX ? -1 : 1}, ${flipY ? -1 : 1})`
  return { rotation, flipX, flipY, cssTransform }
}

/** From 0 to 1. Authors write it in percent. */
export function resolveVisualUIOpacity(style: unknown, defaultPercent = 100): number {
  // An authored 0 is kept, since only a missing number takes the default. 40 gives 0.4, and 150 is
  // clamped to 1.
  return clamp01((readNumeric(readRecord(style).opacity) ?? defaultPercent) / 100)
}

/** Returns undefined for the inherited font. */
export function resolveVisualUIFontFamily(style: unknown): string | undefined {
  // Blank text is treated like a missing font.
  return readTrimmed(readRecord(style).fontFamily) || undefined
}

export function resolveVisualUIBackgroundImageSpec(props: unknown): BackgroundImageSpec {
  const record = readRecord(props)
  // "stretch" is the fallback and not a listed choice, so an unknown fit stretches the image too.
  return {
    image: readText(record.backgroundImage),
    fit: readOneOf(record.backgroundImageFit, ['cover', 'contain'], 'stretch'),
    position: readOneOf(record.backgroundImagePosition, DIALOGUE_ANCHORS, 'center'),
    repeat: backgroundRepeat(record.backgroundImageRepeat),
  }
}

/** Returns undefined without an image that resolves. */
export function visualUIBackgroundImageStyle(
  { image, fit, position, repeat }: BackgroundImageSpec,
  resolveAssetUrl?: AssetUrlResolver,
): CSSProperties | undefined {
  // Resolved first, because the other background properties have no use without an image.
  const address = resolveSafeAssetUrl(image, resolveAssetUrl)
  if (!address) return undefined
  // The anchor comes as fractions from 0 to 1, so 0.5 on both axes is written as "50% 50%".
  const { x, y } = anchorFractions(position)
  return {
    backgroundImage: cssUrl(address),
    backgroundPosition: `${x * 100}% ${y * 100}%`,
    backgroundSize: fit === 'stretch' ? '100% 100%' : fit,
    backgroundRepeat: repeat,
  }
}
