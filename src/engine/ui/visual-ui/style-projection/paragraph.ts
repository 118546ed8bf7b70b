/*
 * Projects the first paragraph element of a document into plain layout and appearance values, or
 * null if there is none. One scale is computed at the start and handed to the layout, the
 * appearance and the resolvers that need it. The layout follows one of two strategies with the
 * same signature, chosen by layoutMode. The backdrop is taken from a separate visible mask element
 * where there is one, with colour and opacity falling back to the paragraph's own props.
 */
import { dropAbsent } from '@engine/base/records'
import { readOneOf, readRecord, readStrictNumber, readText } from '@engine/content/read'
import type { BackgroundRepeat } from '@engine/types/slot-styles'
import type { DialogueAnchor, VisualUIDocument, VisualUIElement } from '@engine/types/visual-ui'
import { formatNumber, px } from '../../text/paint/css-values'
import {
  type ParagraphTextAppearance,
  resolveVisualUIParagraphTextAppearance,
} from '../../text/paint/paragraph-appearance'
import { firstOfType } from '../document/dialogue-layers'
import {
  type ImageFit,
  resolveVisualUIBackgroundImageSpec,
  resolveVisualUIFontFamily,
  resolveVisualUITransform,
} from '../styles/element-style'
import {
  type ParagraphReadPresentation,
  resolveVisualUIParagraphReadPresentation,
} from '../styles/paragraph-read-presentation'
import { type ParagraphSurface, resolveVisualUIParagraphSurface } from '../styles/paragraph-surface'
import { stackingIndex, visualUIAnchorAxes, visualUIScale } from './geometry'
import { finite, nonBlankText, nonNegativeFinite, positiveFinite } from './values'

/** Lengths are UI-layer pixels, opacities run from 0 to 1. */
export interface ParagraphAppearance {
  fontFamily?: string
  fontSize: number
  fontWeight: number
  fontStyle: 'normal' | 'italic'
  textDecoration: 'none' | 'underline'
  color: string
  inactiveColor: string
  letterSpacing: number
  textAlign: 'left' | 'center' | 'right'
  lineHeight: number | 'normal'
  /** In em. */
  firstLineIndent: number
  opacity: number
  gap: number
  backdropColor: string
  backdropOpacity: number
  backdropImage: string
  backdropImageFit: ImageFit
  backdropImagePosition: DialogueAnchor
  backdropImageRepeat: BackgroundRepeat
  surface: ParagraphSurface
  readPresentation: ParagraphReadPresentation
  textAppearance?: ParagraphTextAppearance
  /** As authored. */
  customCss?: string
  transform?: string
}

export interface ParagraphVisualUIProjection {
  elementId: string
  /**
   * The factor already applied to the lengths here, kept for lengths that are still as authored,
   * such as those in customCss.
   */
  lengthScale: number
  zIndex: number
  /** CSS lengths. */
  layout: Record<'left' | 'top' | 'width' | 'height', string>
  appearance: ParagraphAppearance
  hidden: boolean
}

/**
 * The point of the screen, as a share of its width or height, from which each mode measures.
 */
const ANCHOR_FRACTION = { start: 0, center: 0.5, end: 1 }

export function paragraphVisualUIToProjection(document: VisualUIDocument): ParagraphVisualUIProjection | null {
  const element = firstOfType(document, 'paragraph')
  if (!element) return null
  const scale = visualUIScale(document)
  // A hidden mask is passed over, so a later visible one can still supply the backdrop.
  const mask = document.elements.find(({ type, hidden }) => type === 'background-mask' && !hidden)
  // Any other value, including a missing one, selects the anchored layout.
  const layOut = element.props?.layoutMode === 'native-fluid' ? fluidLayout : anchoredLayout
  return {
    elementId: element.id,
    lengthScale: scale,
    zIndex: stackingIndex(document, element),
    layout: layOut(element, document, scale),
    appearance: paragraphAppearance(element, mask, scale),
    hidden: element.hidden === true,
  }
}

/** The page grows with the screen: in proportion across, and keeping its margins down. */
function fluidLayout({ rect }: VisualUIElement, { canvas }: VisualUIDocument, scale: number) {
  // On a 1920 canvas, x 192 becomes 10% and width 960 becomes 50%. Vertically, y 100 and height
  // 800 on a 1080 canvas give a top of 100px and a height of calc(100% - 280px) at scale 1, so the
  // margins of 100 and 180 stay fixed while the height absorbs the rest.
  const across = (length: number) => `${formatNumber((length / canvas.width) * 100)}%`
  return {
    left: across(rect.x),
    top: px(rect.y * scale),
    width: across(rect.w),
    height: cssLength(1, (rect.h - canvas.height) * scale),
  }
}

function anchoredLayout({ rect, anchor }: VisualUIElement, { canvas }: VisualUIDocument, scale: number) {
  const axes = visualUIAnchorAxes(anchor)
  // Always measures the element's left or top edge, even for the centre and end modes. At scale 1,
  // x 192 centred on a 1920 canvas gives 192 - 960, so calc(50% - 768px); y 100 from the bottom of
  // 1080 gives calc(100% - 980px).
  const edge = (position: number, extent: number, fraction: number) =>
    cssLength(fraction, (position - fraction * extent) * scale)
  return {
    left: edge(rect.x, canvas.width, ANCHOR_FRACTION[axes.x]),
    top: edge(rect.y, canvas.height, ANCHOR_FRACTION[axes.y]),
    width: px(rect.w * scale),
    height: px(rect.h * scale),
  }
}

function cssLength(fractionOfScreen: number, pixels: number): string {
  if (fractionOfScreen === 0) return px(pixels)
  // CSS needs spaces around the operator in calc, so the sign is written apart and the length made
  // positive.
  return `calc(${fractionOfScreen * 100}% ${pixels < 0 ? '-' : '+'} ${px(Math.abs(pixels))})`
}

function paragraphAppearance(element: VisualUIElement, mask: VisualUIElement | undefined, scale: number) {
  const style = readRecord(element.style)
  const props = readRecord(element.props)
  const { readBehavior, unreadStyle, readStyle } = props
  // The two colours are resolved first because the read presentation below needs the same values
  // as the appearance.
  const color = readText(style.color, 'white')
  const inactiveColor = readText(props.inactiveColor, 'gray')
  const backdrop = resolveVisualUIBackgroundImageSpec(mask?.props)
  // The readers decide which zeros survive: a font size or gap of 0 is kept, but a weight or line
  // height of 0 falls back to 400 or 'normal'. Defaults such as 28 and 30 are canvas pixels and
  // are scaled like authored values. The backdrop opacity takes the mask's finite value first,
  // then the paragraph's prop, then 70, which is stored as 0.7.
  return dropAbsent<ParagraphAppearance>({
    fontFamily: resolveVisualUIFontFamily(style),
    fontSize: (nonNegativeFinite(style.fontSize) ?? 28) * scale,
    fontWeight: positiveFinite(style.fontWeight) ?? 400,
    fontStyle: style.italic === true ? 'italic' : 'normal',
    textDecoration: style.underline === true ? 'underline' : 'none',
    color,
    inactiveColor,
    letterSpacing: finite(style.letterSpacing, scale) ?? 0,
    textAlign: readOneOf(style.textAlign, ['center', 'right'], 'left'),
    lineHeight: positiveFinite(props.lineHeight) ?? 'normal',
    firstLineIndent: readStrictNumber(props.firstLineIndent, 0, 0, 4),
    opacity: readStrictNumber(style.opacity, 100, 0, 100) / 100,
    gap: (nonNegativeFinite(props.gap) ?? 30) * scale,
    backdropColor: readText(mask?.style?.fill, readText(props.backdropColor, '#000000')),
    backdropOpacity: readStrictNumber(finite(mask?.style?.opacity) ?? props.backdropOpacity, 70, 0, 100) / 100,
    backdropImage: backdrop.image,
    backdropImageFit: backdrop.fit,
    backdropImagePosition: backdrop.position,
    backdropImageRepeat: backdrop.repeat,
    surface: resolveVisualUIParagraphSurface(element, scale),
    readPresentation: resolveVisualUIParagraphReadPresentation({
      readBehavior,
      unreadStyle,
      readStyle,
      currentColor: color,
      inactiveColor,
      scale,
    }),
    textAppearance: resolveVisualUIParagraphTextAppearance(element, scale),
    customCss: nonBlankText(style.customCss),
    transform: resolveVisualUITransform(element).cssTransform,
  })
}
