/*
 * Builds the style sheet for one dialogue box as a single string, from a V2 style and the engine
 * the box belongs to. The backdrop, the frame, the name card and the text each contribute rules
 * aimed at a direct child of the root. Places are resolved with the engine, so the same style can
 * give another sheet under another viewport. Pieces that come out empty are dropped before
 * joining.
 */
import { pairV2ToString } from '@engine/base/coordinates'
import { cssObjectToString } from '@engine/base/css-text'
import { dropAbsent } from '@engine/base/records'
import type { QEVEngine } from '@engine/types/engine'
import type {
  DialogueBoxV2Config,
  DialogueLayerSheet,
  SlotBackgroundV2,
  SlotBox,
  SlotTextStyleV2,
} from '@engine/types/slot-styles'
import { isDefaultSurfaceCss } from '@engine/ui/built-in/default-styles'
import { textRules } from '@engine/ui/built-in/slot-rules'
import { scopeAuthoredCss } from '@engine/ui/text/authored-css'
import { px, safeVisualUIColor } from '@engine/ui/text/paint/css-values'
import { resolveDialogueLayerRect } from '@engine/ui/text/paint/layer-geometry'
import { visualUITextStrokeCssWidth } from '@engine/ui/text/paint/stroke'
import { compileVisualUICustomCssForScope } from '@engine/ui/visual-ui/custom-css/compile'
import { v2BackgroundToV1Bg } from '../../slots/styles/backgrounds'
import { parseBackgroundSlotDataToCSS, parseContainerSizeAndPositionToCSS } from '../style/layer-css'

/**
 * The name's alignment is written twice, as text-align and as the matching justify-content, so
 * right also gives flex-end.
 */
const JUSTIFICATION = { left: 'flex-start', center: 'center', right: 'flex-end' }
const NO_PADDING = { top: 0, right: 0, bottom: 0, left: 0 }

/**
 * Absent values are dropped, so a layer without a place in layer_order gets no z-index at all.
 */
const rule = (declarations: object) => cssObjectToString(dropAbsent(declarations))

/** The style sheet of the box under `root`. Authored CSS comes last in each layer, in a rule of its own. */
export function dialogueBoxCss(root: string, style: DialogueBoxV2Config, engine: QEVEngine): string {
  const { layout, appearance } = style
  const { box, name_card: card, text } = appearance
  const order = box.layer_order ?? {}
  // The :where() part adds no specificity, so a selector weighs one class however root is written,
  // and between such rules the later one wins. The order of the pieces below therefore matters.
  const selector = (className: string) => `:where(${root}) > .${className}`
  const layer = (className: string, ...texts: (string | undefined)[]) =>
    texts.map((css) => scopeAuthoredCss(selector(className), css))
  const surface = (className: string, look: Surface, place: SlotBox, zIndex: number | undefined) =>
    surfaceCss(selector(className), look, place, zIndex, engine)

  // Without an order from the style the backdrop takes -1, which puts it behind layers that have
  // no z-index. An opacity of 0.5 gives rgb(0 0 0 / 0.5).
  const backdrop = { background: `rgb(0 0 0 / ${box.backdrop_opacity})`, zIndex: order.backdrop ?? -1 }
  const nameAlign = card.text.text_align ?? 'left'
  const name = { textAlign: nameAlign, justifyContent: JUSTIFICATION[nameAlign], zIndex: order.name }
  const { size, position } = layout.name_card
  const namePlace = parseContainerSizeAndPositionToCSS(pairV2ToString(size), pairV2ToString(position), engine)
  // A text layer with a rectangle of its own already says where the words go, so the padding meant
  // for the whole box is not applied on top of it.
  const hasOwnRect = resolveDialogueLayerRect(layout.layer_rects?.text, engine.getUIViewport()) !== undefined
  const { top, right, bottom, left } = hasOwnRect ? NO_PADDING : layout.text_padding
  const textBox = {
    padding: [top, right, bottom, left].map(px).join(' '),
    '--dialogue-inline-bold-weight': inlineBoldWeight(text.font_weight),
    zIndex: order.text,
  }

  // The name card and its background share order.name, so with equal z-index their order in the
  // document decides which is in front.
  return [
    ...layer('dialogue-box-container', rule(backdrop)),
    surface('dialog-bg', box, layout.box, order.frame),
    ...layerSheet(selector('dialog-bg'), box.custom_css),
    surface('name-card-bg', card, layout.name_card, order.name),
    ...layerSheet(selector('name-card-bg'), card.custom_css),
    ...layer('name-card', typeCss(card.text), rule({ ...name, ...namePlace }), card.text.extra_css),
    ...layer('text', typeCss(text), rule(textBox), text.extra_css),
  ]
    .filter(Boolean)
    .join('\n')
}

/**
 * The overriding sheet follows the compiled one, so its declarations win where both have the same
 * weight. The length scale applies only to the first.
 */
function layerSheet(selector: string, sheet: DialogueLayerSheet | undefined): string[] {
  if (!sheet) return []
  return [
    compileVisualUICustomCssForScope(selector, sheet.text, { lengthScale: sheet.length_scale }),
    scopeAuthoredCss(selector, sheet.overridden_by),
  ]
}

/**
 * What the box and the name card have in common, so that one function can draw both.
 */
interface Surface {
  background: SlotBackgroundV2
  extra_css?: string
}

function surfaceCss(
  selector: string,
  { background, extra_css }: Surface,
  { size, position }: SlotBox,
  zIndex: number | undefined,
  engine: QEVEngine,
): string {
  const kind = background.image?.asset_id ? 'image' : 'css'
  // The CSS is emptied only when there is a picture and the CSS is still the default; authored CSS
  // stays beside the picture. The spread makes a copy, so the style itself keeps its CSS.
  const data = {
    // A game's own picture replaces the whole default look, with its margin, corner and shadow.
    ...v2BackgroundToV1Bg(
      kind === 'image' && isDefaultSurfaceCss(background.css) ? { ...background, css: '' } : background,
    ),
    box_size: pairV2ToString(size),
    box_position: pairV2ToString(position),
  }
  return parseBackgroundSlotDataToCSS(selector, kind, data, engine, extra_css, rule({ zIndex }))
}

function typeCss(text: SlotTextStyleV2): string {
  const { stroke } = text
  // Without a stroke this is undefined and spreads to nothing. Painting the stroke before the fill
  // lets the fill cover the stroke's inner half, so that letters do not get thinner.
  const outline = stroke && {
    WebkitTextStrokeWidth: px(visualUITextStrokeCssWidth({ ...stroke })),
    WebkitTextStrokeColor: safeVisualUIColor(stroke.color),
    paintOrder: 'stroke fill',
  }
  return `${textRules(text)} ${rule({ fontStyle: text.font_style, ...outline })}`
}

/** Bold must still stand out from a text that is heavy itself. */
function inlineBoldWeight(textWeight: number): number {
  // A text of weight 400 gets bold at 800, and one of 700 gets 900. The step lies at 600, which
  // already gives 900.
  return textWeight < 600 ? 800 : 900
}
