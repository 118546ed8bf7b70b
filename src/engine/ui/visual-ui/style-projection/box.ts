/*
 * Translates the dialogue elements of a visual UI document into an override for the dialogue box,
 * divided into layout and appearance. parsedDialogueBoxVisualUIToOverride chooses the reader: a
 * dialogue-frame leads to one element per layer, a dialogue-box to a single element whose props
 * describe all layers. Both readers compute the document's scale first and hand it to the helpers
 * for geometry and paint. What a document does not set stays undefined for dropAbsent to remove,
 * so undefined and an explicit 0 or display: none mean different things here.
 */
import { parseCssColor } from '@engine/base/css-color'
import { dropAbsent, isRecord } from '@engine/base/records'
import { readRecord } from '@engine/content/read'
import type { DialogueBoxOverride } from '@engine/types/dialogue-style'
import type { SlotTextStyleV2 } from '@engine/types/slot-styles'
import type { VisualUIDocument, VisualUIElement, VisualUIProps, VisualUIStyle } from '@engine/types/visual-ui'
import { DEFAULT_DIALOGUE_LAYER_IDS, findDialogueLayers, firstOfType, mapLayers } from '../document/dialogue-layers'
import { layerRect, layerTransform, parseInsets, rectInsets, stackingIndex, visualUIScale } from './geometry'
import { nameCardAppearanceOverride, nameCardLayoutOverride, nameLayerAppearance, nameLayerLayout } from './name-card'
import { backgroundOverride, frameExtraCss, layerCustomCss } from './surfaces'
import { textAppearanceOverride } from './text-paint'
import { animatedLayerOpacityCss, appendCss, opacityFraction, paintColor } from './values'
import {
  autoWaitCursorAppearanceOverride,
  followsText,
  waitCursorAppearanceOverride,
  waitCursorLayerAppearance,
  waitCursorLayerLayout,
  waitCursorLayoutOverride,
} from './wait-cursors'

const DISPLAY_NONE = 'display: none;'

/** Unless forced, a document styles the box only when its frame asks for it. */
export function parsedDialogueBoxVisualUIToOverride(
  document: VisualUIDocument,
  force = false,
  frameLess = false,
): DialogueBoxOverride | null {
  const asksToOverride = ({ props }: VisualUIElement) => force || props?.runtimeOverride === true
  const frame = firstOfType(document, 'dialogue-frame')
  // A frame settles the matter even when it does not ask to override: the result is null and a
  // dialogue-box beside it is not considered.
  if (frame) return asksToOverride(frame) ? dialogueLayersToOverride(document, frame) : null
  const box = firstOfType(document, 'dialogue-box')
  // A hidden box gives null even when forced, unlike a hidden frame, which still goes through the
  // layer reader.
  if (box) return asksToOverride(box) && !box.hidden && box.props ? compositeBoxToOverride(document, box) : null
  // Reached only without a frame and without a box. The loose layers then count only if the caller
  // asks for them.
  return frameLess ? dialogueLayersToOverride(document) : null
}

/** The older form: one element whose props describe all layers. */
function compositeBoxToOverride(document: VisualUIDocument, box: VisualUIElement): DialogueBoxOverride {
  const scale = visualUIScale(document)
  const style = readRecord(box.style)
  const props = readRecord(box.props)
  const cursor = readRecord(props.waitCursor)
  // Several helpers return null for nothing to override; the `?? undefined` turns that into the
  // absence that dropAbsent works on. All layers get the same stacking index, since they come from
  // one element.
  return dropAbsent<DialogueBoxOverride>({
    layout: {
      box: { ...layerRect(box, document, scale), anchor: 'top-left' },
      text_padding: parseInsets(props.textPadding, scale),
      name_card: nameCardLayoutOverride(readRecord(props.nameCard), box, document, scale) ?? undefined,
      wait_cursor: waitCursorLayoutOverride(cursor, scale) ?? undefined,
    },
    appearance: {
      box: {
        ...frameAppearance(style, props, scale),
        backdrop_opacity: opacityFraction(props.backdropOpacity),
        layer_order: mapLayers(DEFAULT_DIALOGUE_LAYER_IDS, () => stackingIndex(document, box)),
      },
      text: textAppearanceOverride(style, props, props.textSurface, scale),
      name_card: isRecord(props.nameCard) ? nameCardAppearanceOverride(props.nameCard, scale) : undefined,
      wait_cursor: waitCursorAppearanceOverride(cursor, scale) ?? undefined,
      auto_wait_cursor: autoWaitCursorAppearanceOverride(cursor.auto, scale) ?? undefined,
    },
  })
}

/** One element for each layer. A layer that is missing is left to the slot's style; without a frame it is hidden. */
function dialogueLayersToOverride(document: VisualUIDocument, frame?: VisualUIElement): DialogueBoxOverride {
  const scale = visualUIScale(document)
  // The frame passed in replaces whatever findDialogueLayers found, so a call without one has no
  // frame layer in any of the maps below.
  const layers = { ...findDialogueLayers(document), frame }
  const { text, name, wait_cursor: cursor } = layers
  // A cursor that follows the text has no fixed place, so it gets no transform and no rect. It
  // stays in `layers`, because its stacking order still counts.
  const placed = cursor && followsText(cursor) ? { ...layers, wait_cursor: undefined } : layers
  // With a frame this is undefined, so a missing text or name sets nothing. Without a frame, the
  // same expressions yield display: none, and a missing cursor becomes invisible.
  const missing = frame ? undefined : { extra_css: DISPLAY_NONE }
  return dropAbsent<DialogueBoxOverride>({
    layout: {
      box: frame && { ...layerRect(frame, document, scale), anchor: 'top-left' },
      layer_transforms: mapLayers(placed, layerTransform),
      layer_rects: mapLayers(placed, (layer) => layerRect(layer, document, scale)),
      text_padding: frame && text && rectInsets(frame.rect, text.rect, scale),
      name_card: name && nameLayerLayout(name, document, scale),
      wait_cursor: cursor
        ? waitCursorLayerLayout(cursor, frame, scale)
        : missing && { visible: false, placement: 'anchored' },
    },
    appearance: {
      box: {
        ...(frame ? frameLayerAppearance(frame, scale) : missing),
        backdrop_opacity: backdropOpacity(layers.backdrop),
        layer_order: mapLayers(layers, (layer) => stackingIndex(document, layer)),
      },
      text: text ? textLayerAppearance(text, scale) : missing,
      name_card: name ? nameLayerAppearance(name, scale) : missing && { ...missing, text: missing },
      wait_cursor: cursor && (waitCursorLayerAppearance(cursor, scale) ?? {}),
      auto_wait_cursor: autoWaitCursorAppearanceOverride(cursor?.props?.auto, scale) ?? undefined,
    },
  })
}

/**
 * Serves both readers. The composite box passes no opacity CSS, while a frame layer passes its
 * own, which goes into both the extra and the custom CSS.
 */
function frameAppearance(style: VisualUIStyle, props: VisualUIProps, scale: number, opacityCss = '') {
  return {
    background: backgroundOverride(style.fill, props) ?? undefined,
    extra_css: appendCss(frameExtraCss(style, scale, props.frameDecoration), opacityCss) || undefined,
    custom_css: layerCustomCss(style, scale, props.frameDecoration, opacityCss),
  }
}

/** A hidden frame still gives the box its place, so it is painted with nothing instead of being left out. */
function frameLayerAppearance({ hidden, style = {}, props = {} }: VisualUIElement, scale: number) {
  if (!hidden) return frameAppearance(style, props, scale, animatedLayerOpacityCss(style.opacity))
  // Everything that frameAppearance can paint is blanked here: fill, border, blur, custom CSS,
  // image, gradient and decoration. A new way to paint the frame has to be blanked here too, or a
  // hidden frame would rely on its zero opacity alone.
  return frameAppearance(
    { ...style, fill: 'transparent', borderWidth: 0, backdropBlur: 0, customCss: undefined },
    { ...props, backgroundImage: '', linearGradient: undefined, frameDecoration: undefined },
    scale,
    animatedLayerOpacityCss(0),
  )
}

function textLayerAppearance({ hidden, style = {}, props = {} }: VisualUIElement, scale: number): SlotTextStyleV2 {
  // The layer's own style also serves as the text surface, which the composite box reads from
  // props.textSurface.
  const text = textAppearanceOverride(style, props, style, scale)
  // A hidden text is taken out of the display altogether, so its opacity no longer matters.
  const visibility = hidden ? DISPLAY_NONE : animatedLayerOpacityCss(style.opacity)
  return { ...text, extra_css: appendCss(text.extra_css, visibility) }
}

/** The box dims the stage with black, whatever the layer's colour: a transparent layer must not turn into that. */
function backdropOpacity(backdrop: VisualUIElement | undefined): number {
  // The result is a number in every case: a missing, unstyled or hidden backdrop gives an explicit
  // 0, so nothing dims the stage.
  if (!backdrop?.style || backdrop.hidden) return 0
  const { fill, opacity } = backdrop.style
  // A fill of rgba(10,20,30,0) with an opacity of 0.6 gives 0, not 0.6. A colour that cannot be
  // parsed does not count as transparent, so the layer's opacity applies then.
  const isTransparent = parseCssColor(paintColor(fill) ?? '')?.alpha === 0
  return isTransparent ? 0 : (opacityFraction(opacity) ?? 0)
}
