/*
 * Works out how a paragraph shows its read, current and unread rows, from settings that may be
 * missing or malformed. Each part is read separately, with defaults, into one complete record:
 * behaviour, colours, the unread style, and the read style with its transition. The inactive
 * colour is settled first because the read style falls back to it. Lengths in shadows are
 * multiplied by the scale, which is also handed to the state style resolver.
 */
import { positiveOr } from '@engine/base/numbers'
import { readLooseNumber, readNumeric, readOneOf, readRecord, readText, readTrimmed } from '@engine/content/read'
import {
  PARAGRAPH_FOLLOW_MODES,
  PARAGRAPH_READ_MODES,
  type ParagraphFollowMode,
  type ParagraphReadMode,
} from '@engine/types/paragraph'
import { MAX_TEXT_SHADOW_BLUR, MAX_TEXT_SHADOW_OFFSET, MAX_TEXT_SHADOWS } from '../../text/paint/limits'
import { visualUITextShadowCss } from '../../text/paint/shadows'
import { type ParagraphStateStyle, resolveParagraphStateStyle } from './paragraph-state-style'

const PRESETS = ['none', 'legacy', 'fade', 'fade-up', 'soft-blur', 'settle', 'custom'] as const
type ParagraphTransitionPreset = (typeof PRESETS)[number]

const EASINGS = ['soft', 'linear', 'ease', 'ease-in', 'ease-out', 'ease-in-out'] as const
/**
 * "soft" is a name from the documents and not a CSS keyword, so it has to be swapped for this
 * curve before it reaches a stylesheet.
 */
const SOFT_CURVE = 'cubic-bezier(0.16, 1, 0.3, 1)'

const PAINT_PROPERTIES = ['background-color', 'border-color', 'text-shadow']
/**
 * Lists what each preset animates. A property missing from its list changes at once, as the shadow
 * does under "settle".
 */
const PROPERTIES_BY_PRESET: Record<ParagraphTransitionPreset, readonly string[]> = {
  none: [],
  legacy: ['color'],
  fade: ['color', 'opacity', ...PAINT_PROPERTIES],
  'fade-up': ['color', 'opacity', 'transform', ...PAINT_PROPERTIES],
  'soft-blur': ['color', 'opacity', 'filter', ...PAINT_PROPERTIES],
  settle: ['color', 'opacity', 'transform'],
  custom: ['color', 'opacity', 'transform', 'filter', ...PAINT_PROPERTIES],
}

interface ParagraphReadBehavior {
  mode: ParagraphReadMode
  /** How many read rows stay visible; null for all. */
  historyLimit: number | null
  followMode: ParagraphFollowMode
}

interface ParagraphReadTransition {
  preset: ParagraphTransitionPreset
  durationMs: number
  delayMs: number
  easing: (typeof EASINGS)[number]
  /**
   * The easing as CSS understands it; `easing` keeps the authored name.
   */
  cssEasing: string
  properties: readonly string[]
}

export interface ParagraphReadPresentation {
  behavior: ParagraphReadBehavior
  currentColor: string
  inactiveColor: string
  /** For rows that are pending or being typed, and for read rows in "keep" mode. */
  unreadStyle: ParagraphStateStyle
  /** For read rows. Its custom CSS is as authored. */
  style: ParagraphStateStyle & {
    color: string
    textShadow?: string
    transition: ParagraphReadTransition
    customCss: string
  }
}

type PresentationField = 'readBehavior' | 'unreadStyle' | 'readStyle' | 'currentColor' | 'inactiveColor' | 'scale'

export function resolveVisualUIParagraphReadPresentation(
  source: Partial<Record<PresentationField, unknown>>,
): ParagraphReadPresentation {
  // A missing, zero or negative scale counts as 1, so lengths do not collapse or change sign.
  const scale = positiveOr(source.scale, 1)
  const readStyle = readRecord(source.readStyle)
  const inactiveColor = readTrimmed(source.inactiveColor, 'gray')
  const textShadow = resolveReadTextShadow(readStyle.textShadows, scale)
  // The shadow is spread after the state style so that it replaces a shadow set there. The key is
  // added only when there is text, because an undefined value would still overwrite the earlier
  // one.
  return {
    behavior: resolveBehavior(source.readBehavior),
    currentColor: readTrimmed(source.currentColor, 'white'),
    inactiveColor,
    unreadStyle: resolveParagraphStateStyle(source.unreadStyle, scale),
    style: {
      color: readTrimmed(readStyle.color, inactiveColor),
      ...resolveParagraphStateStyle(readStyle, scale),
      ...(textShadow && { textShadow }),
      transition: resolveTransition(readStyle.transition),
      customCss: readText(readStyle.customCss),
    },
  }
}

function resolveBehavior(value: unknown): ParagraphReadBehavior {
  const { mode, historyLimit, followMode } = readRecord(value)
  return {
    mode: readOneOf(mode, PARAGRAPH_READ_MODES, 'dim'),
    historyLimit: readHistoryLimit(historyLimit),
    followMode: readOneOf(followMode, PARAGRAPH_FOLLOW_MODES, 'overflow'),
  }
}

export function readHistoryLimit(value: unknown): number | null {
  const limit = readNumeric(value)
  // The sign is tested before rounding, so -0.5 gives null and shows all read rows, while 2.9
  // gives 2. A limit of 0 is valid and keeps no read rows.
  return limit !== undefined && limit >= 0 ? Math.floor(limit) : null
}

function resolveTransition(value: unknown): ParagraphReadTransition {
  const transition = readRecord(value)
  // An empty or missing transition means "legacy", but one with any key and no known preset means
  // "fade". So a record holding just a duration of 300 fades for 300 ms with the soft curve.
  const preset = Object.keys(transition).length === 0 ? 'legacy' : readOneOf(transition.preset, PRESETS, 'fade')
  const isLegacy = preset === 'legacy'
  // The default easing goes with the preset, as does the default duration below: "ease" and 500 ms
  // for "legacy", "soft" and 240 ms for the others.
  const easing = readOneOf(transition.easing, EASINGS, isLegacy ? 'ease' : 'soft')
  // "none" forces the duration to 0 whatever was authored. The delay is still read as usual.
  return {
    preset,
    durationMs: preset === 'none' ? 0 : readLooseNumber(transition.durationMs, isLegacy ? 500 : 240, 0, 3000),
    delayMs: readLooseNumber(transition.delayMs, 0, 0, 1000),
    easing,
    cssEasing: easing === 'soft' ? SOFT_CURVE : easing,
    properties: PROPERTIES_BY_PRESET[preset],
  }
}

/** An empty list clears the surface's shadow; a list without a usable entry leaves it. */
function resolveReadTextShadow(shadows: unknown, scale: number): string | undefined {
  if (!Array.isArray(shadows)) return undefined
  // The range applies to the authored number and the scale comes afterwards, so at scale 2 the
  // result may reach twice the limit.
  const offset = (value: unknown) => readLooseNumber(value, 0, -MAX_TEXT_SHADOW_OFFSET, MAX_TEXT_SHADOW_OFFSET) * scale
  // The list is cut before entries without a colour are removed, so such entries use up places:
  // usable shadows beyond the limit do not move up to fill them.
  const layers = shadows
    .slice(0, MAX_TEXT_SHADOWS)
    .map(readRecord)
    .map((shadow) => ({
      offsetX: offset(shadow.offsetX),
      offsetY: offset(shadow.offsetY),
      blur: readLooseNumber(shadow.blur, 0, 0, MAX_TEXT_SHADOW_BLUR) * scale,
      color: readTrimmed(shadow.color),
    }))
    .filter((layer) => layer.color)
  // The original length separates the two empty cases: an authored empty list still produces CSS
  // text, while a list whose entries were all dropped gives undefined.
  return layers.length > 0 || shadows.length === 0 ? visualUITextShadowCss(layers) : undefined
}
