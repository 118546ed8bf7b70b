/*
 * Projects the speaker's name card into the layout and appearance of the dialogue slot. The card
 * comes either as a record inside a composite box or as a layer of its own. Both routes meet in
 * the same two functions: a composite card is first turned into a rectangle and then laid out like
 * a layer, while a layer's style and props are first merged into a card record and then painted
 * like a composite card.
 */
import { dropAbsent } from '@engine/base/records'
import { anyText, optionalBoolean } from '@engine/content/optional-fields'
import { isOneOf, readOneOf, readRecord, readStrictNumber, readText } from '@engine/content/read'
import type { DialogueBoxV2Config } from '@engine/types/slot-styles'
import {
  DIALOGUE_ANCHORS,
  type VisualUIDocument,
  type VisualUIElement,
  type VisualUIProps,
} from '@engine/types/visual-ui'
import { safeVisualUIColor } from '../../text/paint/css-values'
import { anchoredPosition } from '../../text/paint/layer-geometry'
import { layerRect } from './geometry'
import { backgroundOverride, frameExtraCss, layerCustomCss } from './surfaces'
import { textFillOverride, textShadowsOverride, textStrokeOverride } from './text-paint'
import {
  animatedLayerOpacityCss,
  appendCss,
  finite,
  nonNegativeFinite,
  positiveFinite,
  validFontWeight,
} from './values'

type NameCardLayout = DialogueBoxV2Config['layout']['name_card']

const DEFAULT_NAME_COLOR = '#fff707'

export function nameLayerLayout(
  layer: Pick<VisualUIElement, 'rect' | 'anchor'>,
  document: VisualUIDocument,
  scale: number,
): NameCardLayout {
  // The position from layerRect already places the top left corner, so the anchor is fixed there
  // and the offset is zero.
  return { ...layerRect(layer, document, scale), anchor: 'top-left', offset: ['0px', '0px'] }
}

/** The card of a composite box, which is placed against the box and keeps to the same screen edges. */
export function nameCardLayoutOverride(
  card: VisualUIProps,
  { rect, anchor }: VisualUIElement,
  document: VisualUIDocument,
  scale: number,
): NameCardLayout | null {
  const [width, height] = [nonNegativeFinite(card.width), nonNegativeFinite(card.height)]
  const [x, y] = [finite(card.offsetX), finite(card.offsetY)]
  // One unusable number rejects the whole layout, while a width or height of 0 is accepted.
  if (width === undefined || height === undefined || x === undefined || y === undefined) return null
  if (!isOneOf(card.anchor, DIALOGUE_ANCHORS)) return null
  const box = { x: rect.x, y: rect.y, width: rect.w, height: rect.h }
  // These are still canvas pixels; scaling happens once, in the call below. A 100 by 40 card at
  // the bottom right of a box at 200, 700 sized 800 by 200 starts at 900, 860. The box's own
  // anchor is passed on, not the card's, which only names a place on the box.
  const corner = anchoredPosition(card.anchor, { width, height }, box, { x, y })
  return nameLayerLayout({ rect: { ...corner, w: width, h: height }, anchor }, document, scale)
}

export function nameCardAppearanceOverride(card: VisualUIProps, scale: number) {
  const visible = optionalBoolean(card.visible)
  // Stays undefined when unusable, so no colour is written; the default serves only as the
  // fallback within a text fill.
  const color = safeVisualUIColor(card.color)
  // An unset visibility writes no display declaration at all, which is different from declaring
  // the card visible.
  const display = visible === undefined ? '' : `display: ${visible ? 'flex' : 'none'};`
  const frame = { borderColor: card.borderColor, borderWidth: card.borderWidth, radius: card.borderRadius }
  const frameCss = frameExtraCss(frame, scale, card.frameDecoration, visible)
  return dropAbsent({
    background: backgroundOverride(card.fill, card) ?? undefined,
    text: {
      font_family_asset_id: anyText(card.fontFamily),
      font_size: nonNegativeFinite(card.fontSize, scale),
      font_weight: validFontWeight(card.fontWeight),
      font_style: readOneOf(card.fontStyle, ['normal', 'italic'], undefined),
      color,
      text_fill: textFillOverride(card.textFill, color ?? DEFAULT_NAME_COLOR),
      line_height: positiveFinite(card.lineHeight),
      letter_spacing: finite(card.letterSpacing, scale),
      text_align: readOneOf(card.textAlign, ['left', 'center', 'right'], undefined),
      extra_css: appendCss(display, animatedLayerOpacityCss(card.textOpacity)) || undefined,
      shadows: textShadowsOverride(card.textShadows, scale),
      stroke: textStrokeOverride(card.textStroke, scale),
    },
    extra_css: appendCss(frameCss, animatedLayerOpacityCss(card.backgroundOpacity)) || undefined,
    hide_background_when_empty: card.hideBackgroundWhenEmpty !== false,
  })
}

/** A name layer spreads over its style and props what a composite box keeps in one record. */
export function nameLayerAppearance(layer: VisualUIElement, scale: number) {
  const style = readRecord(layer.style)
  const props = readRecord(layer.props)
  const { fill, borderColor, borderWidth, fontSize, fontWeight, color, textFill, letterSpacing, textAlign } = style
  const opacities = resolveDialogueNameOpacities(props, style.opacity)
  // The order of the spreads matters: the style fields come after the props and replace fields of
  // the same name, even where the style leaves them undefined. The opacities come later still, so
  // both are already resolved numbers.
  const appearance = nameCardAppearanceOverride(
    {
      ...props,
      ...{ fill, borderColor, borderWidth, fontSize, fontWeight, color, textFill, letterSpacing, textAlign },
      ...opacities,
      visible: !layer.hidden,
      borderRadius: style.radius,
      fontFamily: readText(style.fontFamily),
      fontStyle: style.italic ? 'italic' : 'normal',
    },
    scale,
  )
  // A hidden layer gets no custom style sheet, which could otherwise paint it again.
  if (layer.hidden) return appearance
  // Some designs paint the whole card with it.
  const opacityCss = animatedLayerOpacityCss(opacities.backgroundOpacity)
  return dropAbsent({ ...appearance, custom_css: layerCustomCss(style, scale, props.frameDecoration, opacityCss) })
}

/** In percent. Older layers have one opacity for both the card and the name. */
function resolveDialogueNameOpacities(props: VisualUIProps, layerOpacity: unknown) {
  // With a layer opacity of 80 and a backgroundOpacity of 25, the card gets 25 and the name 80.
  // Without any of them both are 100.
  const shared = readStrictNumber(layerOpacity, 100, 0, 100)
  return {
    backgroundOpacity: readStrictNumber(props.backgroundOpacity, shared, 0, 100),
    textOpacity: readStrictNumber(props.textOpacity, shared, 0, 100),
  }
}
