import { isFiniteNumber, positiveOr } from '@engine/base/numbers'
import { isRecord } from '@engine/base/records'
import { unlessEmpty } from '@engine/content/members'
import { readBoolean, readList, readLooseNumber, readOneOf, readRecord, readText } from '@engine/content/read'
import { WAIT_CURSOR_ANIMATIONS, WAIT_CURSOR_SHAPES } from '@engine/types/slot-styles'
import { DIALOGUE_ANCHORS, type VisualUIProps, type VisualUIStyle } from '@engine/types/visual-ui'
import { resolveVisualUIBackgroundImageSpec } from '../../styles/element-style'
import { resolveFrameDecoration, resolveLinearGradient } from '../../styles/paragraph-surface'

// Readers of the records in a one-element "dialogue-box". A member that is undefined is absent from the layer.

export const DEFAULT_FRAME_FILL = 'rgba(5, 9, 16, 0.72)'
const SHORTEST_CURSOR_CYCLE_MS = 100

const nonNegative = (value: unknown, fallback: number) => readLooseNumber(value, fallback, 0)

/** Text fills and strokes are handed on whole: whoever paints them checks their fields. */
const paintRecord = (value: unknown) => (isRecord(value) ? unlessEmpty(value) : undefined)

/** In percent. Without one, the name card and its text take the layer's opacity. */
export function normalizeDialogueNameOpacity(value: unknown): number | undefined {
  return isFiniteNumber(value) && value >= 0 && value <= 100 ? value : undefined
}

/** The props with which the frame and the name card paint their background. */
export function pickSurfaceProps(props: VisualUIProps, gradientColor: string) {
  const { image, fit, position, repeat } = resolveVisualUIBackgroundImageSpec(props)
  return {
    backgroundImage: image,
    backgroundImageFit: fit,
    backgroundImagePosition: position,
    backgroundImageRepeat: repeat,
    linearGradient: resolveLinearGradient(props.linearGradient, gradientColor),
    frameDecoration: resolveFrameDecoration(props.frameDecoration),
  }
}

/** The props that the text and the name card have in common. */
export function pickTextProps(props: VisualUIProps) {
  return {
    lineHeight: positiveOr(readLooseNumber(props.lineHeight, 0), 1.5),
    textShadows: readList(props.textShadows),
    textStroke: paintRecord(props.textStroke),
  }
}

export function normalizeTextPadding(value: unknown) {
  const { top, right, bottom, left } = readRecord(value)
  return {
    top: nonNegative(top, 32),
    right: nonNegative(right, 64),
    bottom: nonNegative(bottom, 32),
    left: nonNegative(left, 64),
  }
}

export function normalizeNameCard(value: unknown) {
  const card = readRecord(value)
  return {
    visible: readBoolean(card.visible, true),
    backgroundOpacity: normalizeDialogueNameOpacity(card.backgroundOpacity),
    textOpacity: normalizeDialogueNameOpacity(card.textOpacity),
    width: nonNegative(card.width, 384),
    height: nonNegative(card.height, 52),
    anchor: readOneOf(card.anchor, DIALOGUE_ANCHORS, 'top-left'),
    offsetX: readLooseNumber(card.offsetX, 200),
    offsetY: readLooseNumber(card.offsetY, -52),
    fill: readText(card.fill, 'transparent'),
    ...pickSurfaceProps(card, 'transparent'),
    borderColor: readText(card.borderColor, 'transparent'),
    borderWidth: nonNegative(card.borderWidth, 0),
    borderRadius: nonNegative(card.borderRadius, 0),
    fontFamily: readText(card.fontFamily),
    fontSize: nonNegative(card.fontSize, 34),
    fontWeight: nonNegative(card.fontWeight, 400),
    fontStyle: readOneOf(card.fontStyle, ['italic'], 'normal'),
    color: readText(card.color, '#fff707'),
    textFill: paintRecord(card.textFill),
    letterSpacing: readLooseNumber(card.letterSpacing, 0),
    textAlign: readOneOf(card.textAlign, ['center', 'right'], 'left'),
    ...pickTextProps(card),
    hideBackgroundWhenEmpty: readBoolean(card.hideBackgroundWhenEmpty, true),
  }
}

export function normalizePortrait(value: unknown) {
  const portrait = readRecord(value)
  return {
    visible: readBoolean(portrait.visible, false),
    placement: readOneOf(portrait.placement, ['right'], 'left'),
    size: nonNegative(portrait.size, 240),
    edgeOffset: readLooseNumber(portrait.edgeOffset, 24),
    bottomOffset: readLooseNumber(portrait.bottomOffset, 0),
    objectFit: readOneOf(portrait.objectFit, ['contain'], 'cover'),
    backgroundColor: readText(portrait.backgroundColor, 'transparent'),
    borderColor: readText(portrait.borderColor, 'transparent'),
    borderWidth: nonNegative(portrait.borderWidth, 0),
    borderRadius: nonNegative(portrait.borderRadius, 0),
  }
}

export function normalizeWaitCursor(value: unknown) {
  const cursor = readRecord(value)
  const size = nonNegative(cursor.size, 20)
  return {
    ...cursorLook(cursor),
    placement: readOneOf(cursor.placement, ['text-end'], 'anchored'),
    textEndOffsetX: readLooseNumber(cursor.textEndOffsetX, 0),
    textEndOffsetY: readLooseNumber(cursor.textEndOffsetY, 0),
    textEndSize: nonNegative(cursor.textEndSize, size),
    position: readOneOf(cursor.position, DIALOGUE_ANCHORS, 'bottom-right'),
    offsetX: readLooseNumber(cursor.offsetX, -28),
    offsetY: readLooseNumber(cursor.offsetY, -24),
    size,
    source: readOneOf(cursor.source, ['legacy', 'image'], 'builtin'),
    accentColor: readText(cursor.accentColor, '#7fd4c8'),
    durationMs: readLooseNumber(cursor.durationMs, 1000, SHORTEST_CURSOR_CYCLE_MS),
    auto: normalizeAutoWaitCursor(cursor.auto),
  }
}

/** The indicator of auto mode. */
export function normalizeAutoWaitCursor(value: unknown) {
  const cursor = readRecord(value)
  return {
    ...cursorLook(cursor),
    source: readOneOf(cursor.source, ['builtin', 'image'], 'legacy'),
    text: readText(cursor.text, 'Auto'),
    textFill: paintRecord(cursor.textFill),
    textStroke: paintRecord(cursor.textStroke),
    textShadows: Array.isArray(cursor.textShadows) ? readList(cursor.textShadows) : undefined,
    accentColor: readText(cursor.accentColor, 'lightseagreen'),
    size: nonNegative(cursor.size, 30),
    fontWeight: nonNegative(cursor.fontWeight, 700),
    letterSpacing: readLooseNumber(cursor.letterSpacing, 0),
    glowBlur: nonNegative(cursor.glowBlur, 10),
    durationMs: readLooseNumber(cursor.durationMs, 2500, SHORTEST_CURSOR_CYCLE_MS),
  }
}

function cursorLook(cursor: VisualUIProps) {
  return {
    visible: readBoolean(cursor.visible, true),
    imageAsset: readText(cursor.imageAsset),
    shape: readOneOf(cursor.shape, WAIT_CURSOR_SHAPES, 'diamond'),
    color: readText(cursor.color, '#ffffff'),
    animation: readOneOf(cursor.animation, WAIT_CURSOR_ANIMATIONS, 'pulse'),
  }
}

export function pickFrameStyle(style: VisualUIStyle): VisualUIStyle {
  return {
    fill: style.fill ?? DEFAULT_FRAME_FILL,
    borderColor: style.borderColor ?? 'rgba(255, 255, 255, 0.18)',
    borderWidth: nonNegative(style.borderWidth, 0),
    radius: nonNegative(style.radius, 0),
    backdropBlur: nonNegative(style.backdropBlur, 0) || undefined,
    opacity: readLooseNumber(style.opacity, 100, 0, 100),
    customCss: style.customCss,
  }
}

export function pickTextStyle(style: VisualUIStyle, textSurface: unknown): VisualUIStyle {
  const surface = readRecord(textSurface)
  return {
    fontFamily: style.fontFamily,
    serif: style.serif,
    italic: style.italic,
    underline: style.underline,
    fontSize: nonNegative(style.fontSize, 28),
    fontWeight: nonNegative(style.fontWeight, 400),
    color: style.color ?? '#e7e7e7',
    textFill: paintRecord(style.textFill),
    fill: readText(surface.fill, 'transparent'),
    borderColor: readText(surface.borderColor, 'transparent'),
    borderWidth: nonNegative(surface.borderWidth, 0),
    radius: nonNegative(surface.borderRadius, 0),
    letterSpacing: readLooseNumber(style.letterSpacing, 0),
    textAlign: style.textAlign ?? 'left',
    opacity: 100,
  }
}
