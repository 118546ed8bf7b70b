/*
 * Translates the surface part of a style document, meaning fills, background images, borders, blur
 * and frame decoration, into slot backgrounds and CSS declaration text. Values pass through
 * readers that give undefined for unusable input, and such properties are then left out of the
 * text. Lengths are multiplied by the caller's scale on the way. Results that end up empty are
 * reported as null, undefined or empty text, depending on the function, so callers can tell that
 * nothing was written.
 */
import { cssObjectToString } from '@engine/base/css-text'
import { readRecord, readTrimmed } from '@engine/content/read'
import type { SlotBackgroundV2 } from '@engine/types/slot-styles'
import type { VisualUIProps, VisualUIStyle } from '@engine/types/visual-ui'
import { formatNumber, px } from '../../text/paint/css-values'
import { anchorFractions } from '../../text/paint/layer-geometry'
import { resolveVisualUIBackgroundImageSpec } from '../styles/element-style'
import { resolveFrameDecoration } from '../styles/paragraph-surface'
import { appendCss, finite, nonNegativeFinite, paintColor, writtenFields } from './values'

const BORDER_BOX = 'box-sizing: border-box;'

/** The declarations that have a value, in the order given. */
function declarations(properties: Record<string, string | undefined>): string {
  // The test is for truthiness, so both undefined and empty text drop out, while a written zero
  // length stays because it is non-empty text.
  return cssObjectToString(Object.fromEntries(Object.entries(properties).filter(([, value]) => value)))
}

/** An image that is the empty text is written too: it takes the slot's image away. */
export function backgroundOverride(fill: unknown, props: VisualUIProps): SlotBackgroundV2 | null {
  const css = declarations({
    backgroundColor: paintColor(fill),
    backgroundImage: linearGradientOverride(props.linearGradient),
  })
  // Empty declaration text becomes undefined here; otherwise a document without a fill would still
  // count as having written `css`.
  return writtenFields({
    css: css || undefined,
    image: typeof props.backgroundImage === 'string' ? backgroundImageOverride(props) : undefined,
  })
}

function backgroundImageOverride(props: VisualUIProps): SlotBackgroundV2['image'] {
  const { image, fit, position, repeat } = resolveVisualUIBackgroundImageSpec(props)
  const { x, y } = anchorFractions(position)
  // The slot takes one size per axis, so the fit is written twice: "stretch" gives 100% by 100%,
  // and "cover" gives cover for both.
  const size = fit === 'stretch' ? '100%' : fit
  return { asset_id: image, size: [size, size], position: [`${x * 100}%`, `${y * 100}%`], repeat }
}

function linearGradientOverride(value: unknown): string | undefined {
  const gradient = readRecord(value)
  const angle = finite(gradient.angle)
  const start = paintColor(gradient.startColor)
  const end = paintColor(gradient.endColor)
  // The angle is compared with undefined because 0 degrees is valid. A cleared colour reads as
  // "transparent" and so still counts as a stop.
  if (gradient.enabled !== true || angle === undefined || !start || !end) return undefined
  return `linear-gradient(${formatNumber(angle)}deg, ${start}, ${end})`
}

export function textSurfaceExtraCss(value: unknown, scale: number): string {
  const surface = readRecord(value)
  // A usable `borderRadius` wins, 0 included; a missing or negative one falls back to `radius`.
  const radius = nonNegativeFinite(surface.borderRadius) ?? surface.radius
  const css = declarations({ backgroundColor: paintColor(surface.fill), ...border({ ...surface, radius }, scale) })
  // The box sizing is added only when something else was declared, so an empty surface stays empty
  // text.
  return css && appendCss(BORDER_BOX, css)
}

/** A whole style sheet, so it cannot join the declarations of `frameExtraCss`. The view compiles it. */
export function layerCustomCss(style: VisualUIStyle, scale: number, decoration: unknown, opacityCss = '') {
  const text = readTrimmed(style.customCss)
  if (!text) return undefined
  // The frame decoration and the layer opacity are passed along separately as the declarations
  // that override the authored sheet.
  const overriddenBy = appendCss(declarations(resolveFrameDecoration(decoration, scale)), opacityCss)
  return { text, length_scale: scale, overridden_by: overriddenBy }
}

export function frameExtraCss(
  style: VisualUIStyle,
  scale: number,
  decoration: unknown,
  visible?: boolean,
): string | null {
  const blur = pixels(style.backdropBlur, scale)
  // The decoration comes after the border, so where both declare the same property, the later one
  // wins in CSS. An undefined `visible` writes no `display`, which leaves that property to other
  // styles.
  const css = appendCss(
    declarations({
      ...border(style, scale),
      backdropFilter: blur && `blur(${blur})`,
      WebkitBackdropFilter: blur && `blur(${blur})`,
      display: visible === undefined ? undefined : visible ? 'block' : 'none',
    }),
    declarations(resolveFrameDecoration(decoration, scale)),
  )
  return css ? appendCss(BORDER_BOX, css) : null
}

function border({ borderWidth, borderColor, radius }: VisualUIStyle, scale: number) {
  const width = pixels(borderWidth, scale)
  // Without a usable width no border style is written either. A width of 0 is usable and gives
  // "none", which removes a border instead of leaving it unset.
  return {
    borderStyle: width && (borderWidth === 0 ? 'none' : 'solid'),
    borderWidth: width,
    borderColor: paintColor(borderColor),
    borderRadius: pixels(radius, scale),
  }
}

function pixels(length: unknown, scale: number): string | undefined {
  // Negative and non-numeric lengths give undefined, not 0. A length of 4 at scale 1.5 becomes 6
  // pixels.
  const scaled = nonNegativeFinite(length, scale)
  return scaled === undefined ? undefined : px(scaled)
}
