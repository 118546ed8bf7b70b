// The dialogue box of the galgame-system themes: white text on a dark band, or centred subtitles without one.
import { deepFreeze, keysOf, ownValue } from '@engine/base/records'
import { readRecord } from '@engine/content/read'
import type {
  VisualUIDocument,
  VisualUIElement,
  VisualUIProps,
  VisualUIRect,
  VisualUIStyle,
} from '@engine/types/visual-ui'
import { EMPTY_DECORATION } from '@engine/ui/visual-ui/document/dialogue-layers'
import { mapThemeDocument } from './document-tools'
import { GALGAME_DIALOGUE_FONT } from './fonts'

export const GALGAME_DIALOGUE_TEXT = '#ffffff'
export const GALGAME_DIALOGUE_MUTED = '#e3e2df'
export const GALGAME_DIALOGUE_SHADOW = 'rgba(10,13,14,.85)'

/** The props of a frame that paints nothing. */
export const EMPTY_BACKGROUND = deepFreeze({
  backgroundImage: '',
  linearGradient: { enabled: false, angle: 0, startColor: 'transparent', endColor: 'transparent' },
  frameDecoration: EMPTY_DECORATION,
})

/**
 * Keyed by the element's `type`, not by its id.
 */
type RectsByType = Readonly<Record<string, VisualUIRect>>

/** Where the base dialogue box has its layers. */
export const GALGAME_DEFAULT_RECTS = {
  'dialogue-frame': { x: 0, y: 880, w: 1920, h: 200 },
  'dialogue-text': { x: 200, y: 900, w: 1520, h: 180 },
  'dialogue-name': { x: 200, y: 840, w: 384, h: 40 },
  'dialogue-wait-cursor': { x: 1546.4, y: 965.6, w: 28, h: 28 },
} as const satisfies RectsByType

/** Where the centred subtitle box has them. */
export const CENTERED_RECTS = {
  'dialogue-frame': { x: 0, y: 860, w: 1920, h: 220 },
  'dialogue-text': { x: 0, y: 900, w: 1920, h: 180 },
  'dialogue-name': { x: 0, y: 820, w: 1920, h: 40 },
} as const satisfies RectsByType

/** Stored documents hold computed coordinates, such as 1546.3999999999999. */
const SAME_COORDINATE_PX = 0.001

/** Coordinates still at the layout's take the theme's; those that the author changed stay. */
export function moveFromLayout(rect: VisualUIRect, layout: VisualUIRect, themed: VisualUIRect): VisualUIRect {
  // A copy, as the stored rect belongs to the document that is being themed.
  const moved = { ...rect }
  // Each coordinate is judged alone, so a layer that was only shifted sideways still takes the
  // theme's `y`, `w` and `h`.
  for (const key of keysOf(layout)) if (isSameCoordinate(rect[key], layout[key])) moved[key] = themed[key]
  return moved
}

/**
 * 1546.3999999999999 passes for 1546.4, while 1546.41 counts as the author's change.
 */
function isSameCoordinate(a: number, b: number): boolean {
  return Math.abs(a - b) <= SAME_COORDINATE_PX
}

/** The layer's place under a theme. The layer may still stand as in either built-in layout. */
export function dialogueRect({ type, rect }: VisualUIElement, themed: VisualUIRect): VisualUIRect {
  // Types without a default place, such as `rect`, keep their own. Only own keys are looked up, so
  // a type called `constructor` finds nothing.
  const standard = ownValue<VisualUIRect>(GALGAME_DEFAULT_RECTS, type)
  if (!standard) return rect
  const centered = ownValue<VisualUIRect>(CENTERED_RECTS, type)
  // All four coordinates must match before a layer counts as centred, because some are equal in
  // both layouts: `dialogue-text` has `y` 900 and `h` 180 in each. The wait cursor has no centred
  // place and is compared with the default one.
  const isCentered = centered && keysOf(centered).every((key) => isSameCoordinate(rect[key], centered[key]))
  return moveFromLayout(rect, isCentered ? centered : standard, themed)
}

/**
 * What differs between the themes of the family. Other sizes, places and colours are fixed in the
 * functions that build the layers.
 */
interface DialogueLook {
  /**
   * Decides the alignment, the width of the name, the glyph edge, the cursor's place and whether
   * the band is drawn.
   */
  centered: boolean
  /**
   * The margin on the left, which `textLook` repeats on the right.
   */
  textX: number
  /**
   * For the spoken text only, as the name has a fixed size of 29.
   */
  fontSize: number
  lineHeight: number
  nameColor: string
}

/**
 * The base of three entries in `LOOKS`, and also the look of ids that have no entry there.
 */
const CINEMATIC_LOOK: DialogueLook = {
  centered: false,
  textX: 164,
  fontSize: 38,
  lineHeight: 1.9,
  nameColor: GALGAME_DIALOGUE_TEXT,
}

/**
 * Ids are arbitrary strings, so look them up with `ownValue`. Indexing directly would find
 * inherited names.
 */
const LOOKS: Readonly<Record<string, DialogueLook>> = {
  'cinematic-centered': { ...CINEMATIC_LOOK, centered: true },
  literary: { centered: false, textX: 192, fontSize: 36, lineHeight: 1.95, nameColor: '#f2e9dc' },
  sharp: { ...CINEMATIC_LOOK, textX: 160, lineHeight: 1.8 },
  handwritten: { ...CINEMATIC_LOOK, fontSize: 36, nameColor: '#edf3e9' },
}

const CANVAS_WIDTH_PX = 1920

/**
 * Laid over the stored style, so each key here wipes what the layer had. Without a key, the stored
 * fill, border or blur would show through.
 */
const CLEAR_SURFACE = {
  fill: 'transparent',
  borderColor: 'transparent',
  borderWidth: 0,
  radius: 0,
  backdropBlur: 0,
  rotation: 0,
  fontFamily: GALGAME_DIALOGUE_FONT,
}
const CLEAR_CSS = 'background: transparent; box-shadow: none;'
/**
 * At 0 degrees the gradient runs upwards: darkest at the bottom edge, clear at the top of the
 * frame.
 */
const BAND_CSS =
  'background: linear-gradient(0deg, rgba(10,13,14,.87) 0%, rgba(10,13,14,.73) 52%, rgba(10,13,14,.38) 78%, transparent 100%); box-shadow: none;'

/**
 * A look without `rect` leaves the layer where it is, and one without `props` leaves those alone.
 */
interface LayerLook {
  rect?: VisualUIRect
  style: VisualUIStyle
  props?: VisualUIProps
}

/** Subtitles have no band behind them, so their glyphs get an outline and a halo. */
function glyphEdge(centered: boolean) {
  const shadow = (offsetY: number, blur: number, color: string) => ({ offsetX: 0, offsetY, blur, color })
  // Without centring the stroke is still written, with width 0, so that it replaces an outline
  // stored in the layer.
  return {
    textStroke: { width: centered ? 1 : 0, color: GALGAME_DIALOGUE_SHADOW, mode: 'outer' },
    textShadows: centered
      ? [shadow(1, 2, GALGAME_DIALOGUE_SHADOW), shadow(0, 4, GALGAME_DIALOGUE_SHADOW), shadow(2, 8, 'rgba(0,0,0,.65)')]
      : [shadow(2, 5, 'rgba(0,0,0,.75)')],
  }
}

/**
 * The text is as wide as the canvas less both margins: 164 gives 1920 - 328 = 1592, and 192 gives
 * 1536. The glyph edge goes into the style and the props alike.
 */
function textLook({ centered, textX, fontSize, lineHeight }: DialogueLook): LayerLook {
  return {
    rect: { x: textX, y: 776, w: CANVAS_WIDTH_PX - 2 * textX, h: 222 },
    style: {
      ...CLEAR_SURFACE,
      fontSize,
      fontWeight: 400,
      italic: false,
      color: GALGAME_DIALOGUE_TEXT,
      textAlign: centered ? 'center' : 'left',
      letterSpacing: 0.65,
      textFill: { type: 'solid' },
      ...glyphEdge(centered),
      customCss: CLEAR_CSS,
    },
    props: { lineHeight, ...glyphEdge(centered) },
  }
}

/**
 * Starts from the style of the text, so alignment, edge and cleared surface follow it, and then
 * sets its own size, weight, colour and spacing. It ends at 714 + 44 = 758, which is 18 px above
 * the text. Centred names need the full text width to share its middle line.
 */
function nameLook(look: DialogueLook): LayerLook {
  const { centered, textX, nameColor } = look
  return {
    rect: { x: textX, y: 714, w: centered ? CANVAS_WIDTH_PX - 2 * textX : 600, h: 44 },
    style: { ...textLook(look).style, fontSize: 29, fontWeight: 500, color: nameColor, letterSpacing: 2 },
    props: { ...EMPTY_BACKGROUND, lineHeight: 1.5, ...glyphEdge(centered) },
  }
}

/**
 * `autoCursor` is the stored `auto` record. It is merged here because the caller merges props one
 * level deep, and a fresh `auto` would drop the author's other settings, such as its text.
 */
function waitCursorLook({ centered }: DialogueLook, autoCursor: unknown): LayerLook {
  // Spread into both the normal and the auto cursor. In `auto` it comes after the stored record,
  // so it wins.
  const stillShape = { source: 'builtin', imageAsset: '', accentColor: GALGAME_DIALOGUE_MUTED, animation: 'none' }
  // For centred text, 952 puts the 16 px cursor in the middle of the canvas: (1920 - 16) / 2.
  return {
    rect: { x: centered ? 952 : 1710, y: 936, w: 16, h: 16 },
    style: { fontFamily: GALGAME_DIALOGUE_FONT, color: GALGAME_DIALOGUE_MUTED },
    props: {
      ...stillShape,
      shape: 'chevron',
      placement: 'text-end',
      textEndOffsetX: 12,
      textEndOffsetY: 0,
      textEndSize: 16,
      auto: {
        ...readRecord(autoCursor),
        ...stillShape,
        shape: 'dot',
        size: 12,
        color: GALGAME_DIALOGUE_MUTED,
        glowBlur: 0,
        fontWeight: 400,
        letterSpacing: 0,
      },
    },
  }
}

/**
 * Picks the look by element type. `undefined` tells the caller to leave the layer as it is.
 */
function layerLook({ type, props }: VisualUIElement, look: DialogueLook): LayerLook | undefined {
  switch (type) {
    case 'dialogue-backdrop':
      // The backdrop stays in the document but is invisible, and pointer events pass through it.
      // It has no `rect`, so its place is kept.
      return { style: { ...CLEAR_SURFACE, opacity: 0, customCss: `${CLEAR_CSS} pointer-events: none;` } }
    case 'dialogue-frame':
      // The frame ends at the bottom of the canvas, 692 + 388 = 1080. Its props switch off the
      // stored image and gradient, so the band comes from the custom CSS alone.
      return {
        rect: { x: 0, y: 692, w: CANVAS_WIDTH_PX, h: 388 },
        style: { ...CLEAR_SURFACE, customCss: look.centered ? CLEAR_CSS : BAND_CSS },
        props: EMPTY_BACKGROUND,
      }
    case 'dialogue-text':
      return textLook(look)
    case 'dialogue-name':
      return nameLook(look)
    case 'dialogue-wait-cursor':
      return waitCursorLook(look, props?.auto)
    default:
      return undefined
  }
}

/**
 * False for ids without an entry, in line with the fallback look, which is not centred.
 */
export function hasCenteredDialogue(themeId: string): boolean {
  return ownValue(LOOKS, themeId)?.centered ?? false
}

/** Spring-book has a dialogue box of its own. Any other id that is not of the family gets the cinematic look. */
export function applyGalgameDialogueTheme(document: VisualUIDocument, themeId: string): VisualUIDocument {
  if (themeId === 'spring-book') return document
  const look = ownValue(LOOKS, themeId) ?? CINEMATIC_LOOK
  // The mapping also goes into children, so dialogue layers inside a group are themed too.
  return mapThemeDocument(document, (element) => {
    const layer = layerLook(element, look)
    if (!layer) return element
    // Style and props are merged one level deep: keys the look does not name survive, and a nested
    // record it does name is replaced whole.
    return {
      ...element,
      ...(layer.rect && { rect: dialogueRect(element, layer.rect) }),
      style: { ...element.style, ...layer.style },
      ...(layer.props && { props: { ...element.props, ...layer.props } }),
    }
  })
}
