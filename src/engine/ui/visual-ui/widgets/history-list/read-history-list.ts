/*
 * Turns an element's loose props and style, together with the page look, into one flat settings
 * record. The layout is settled first, since it picks the palette and several fallbacks; after
 * that, each value comes from the element where it gives a usable one, and otherwise from the
 * look, the palette or a constant. The list, its rows and its scroll controls read this record
 * instead of the element's raw props. `mix` serves the same consumers by building tints from the
 * colours chosen here.
 */
import { readList, readLooseNumber, readText, readTrimmed } from '@engine/content/read'
import type { PageLook } from '@engine/themes/data/page-looks'
import type { VisualUIElement } from '@engine/types/visual-ui'
import { resolveVisualUIFontFamily } from '../../styles/element-style'
import { ROUNDED_FONT_SANS, SPRING_BOOK_FONT_SERIF } from '../../styles/font-stacks'
import { textStyles } from '../../styles/text-style'

/**
 * `fill` is the ground of the whole list and `surface` that of a single row. The element's style
 * can replace `text`, `border` and `fill`, whereas `muted` and `surface` always come from here.
 */
const PALETTES = {
  paper: {
    text: '#3f494f',
    border: 'rgba(189,159,137,0.36)',
    fill: 'rgba(250,246,237,0.78)',
    muted: 'rgba(91,110,121,0.66)',
    surface: 'rgba(255,253,248,0.72)',
  },
  light: {
    text: '#071411',
    border: 'rgba(43,128,116,0.2)',
    fill: 'rgba(236,244,248,0.76)',
    muted: 'rgba(24,48,59,0.6)',
    surface: 'rgba(245,250,252,0.68)',
  },
  dark: {
    text: '#e8edf2',
    border: 'rgba(127,212,200,0.24)',
    fill: 'rgba(9,16,24,0.62)',
    muted: 'rgba(232,237,242,0.42)',
    surface: 'rgba(7,12,18,0.48)',
  },
} as const

/**
 * Derived from the return value, so a field added below reaches the consumers without a second
 * declaration.
 */
export type HistoryList = ReturnType<typeof readHistoryList>

export function readHistoryList({ props = {}, style = {} }: VisualUIElement, look: PageLook) {
  // Either source can turn the paper layout on, but `paperLayout: false` cannot turn it off for a
  // look that has it.
  const isPaper = look.isPaper || props.paperLayout === true
  // Paper is tested before darkness, so a dark look in the paper layout still takes the paper
  // palette, while `isLight` goes on following the look.
  const palette = PALETTES[isPaper ? 'paper' : look.isDark ? 'dark' : 'light']
  // Needed before the record is built, because the row height outside paper depends on it: size 24
  // gives 79.2, which is raised to 86, and size 30 gives 99.
  const fontSize = readLooseNumber(style.fontSize, 24, 11, 80)
  const { fontStyle, textDecoration, fontWeight } = textStyles(style)
  // The `props.show…` switches for speaker, voice button and timeline are on unless set to exactly
  // `false`; the scroll controls need exactly `true` or a look that has them.
  return {
    isPaper,
    isLight: !look.isDark,
    maxEntries: Math.round(readLooseNumber(props.maxEntries, 200, 1, 2000)),
    gap: readLooseNumber(props.gap, 12, 0, 80),
    /** The least height of a row, and the step of the arrow buttons. */
    rowHeight: isPaper ? look.history.paperRowHeight : Math.max(86, 3.3 * fontSize),
    showSpeaker: props.showSpeaker !== false,
    showVoiceButton: props.showVoiceButton !== false,
    showTimeline: props.showTimeline !== false,
    emptyText: readTrimmed(props.emptyText, '还没有可以回看的对话'),

    accent: readTrimmed(props.accentColor, look.accent),
    color: readTrimmed(style.color, palette.text),
    muted: palette.muted,
    surface: palette.surface,
    fill: readTrimmed(style.fill, palette.fill),
    borderColor: readTrimmed(style.borderColor, palette.border),
    borderWidth: readLooseNumber(style.borderWidth, 1, 0, 16),
    radius: readLooseNumber(style.radius, 18, 0, 240),
    fontFamily: resolveVisualUIFontFamily(style) ?? (isPaper ? SPRING_BOOK_FONT_SERIF : ROUNDED_FONT_SANS),
    fontSize,
    /** Only where the author chose one: a choice is otherwise bolder than a line. */
    fontWeight: style.fontWeight === undefined ? undefined : fontWeight,
    entryFont: { fontStyle, textDecoration, letterSpacing: readLooseNumber(style.letterSpacing, 0.6) },
    emptyLetterSpacing: readLooseNumber(style.letterSpacing, 2),

    showScrollControls: look.history.hasScrollControls || props.showScrollControls === true,
    controls: {
      width: readLooseNumber(props.scrollControlsWidth, look.history.scrollControlsWidth, 36, 180),
      buttonColor: readText(props.scrollButtonColor, '#9baabd'),
      trackColor: readText(props.scrollTrackColor, 'rgba(174, 189, 202, 0.62)'),
      thumbColor: readText(props.scrollThumbColor, '#778da2'),
    },
    pageScrollRatio: readLooseNumber(props.pageScrollRatio, 0, 0),
    topFadeDistance: readLooseNumber(props.scrollTopFadeDistance, 0, 0),

    previewSelectedIndex: Math.trunc(readLooseNumber(props.previewSelectedIndex, 2, -1)),
    previewLabels: readList(props.previewTimelineLabels).filter((label) => typeof label === 'string'),
  }
}

/** `percent` of the colour over the other. It takes any CSS colour, which a hexadecimal alpha suffix would not. */
export function mix(color: string, percent: number, other = 'transparent'): string {
  // `mix('red', 42)` gives red at 42% opacity, since the other 58% is transparent. With an opaque
  // `other`, the result is a solid tint.
  return `color-mix(in srgb, ${color} ${percent}%, ${other})`
}
