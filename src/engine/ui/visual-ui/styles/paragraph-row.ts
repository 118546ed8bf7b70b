/*
 * Works out how a row of a paragraph page looks from its distance to the active row. The two
 * indices choose one of four states, and the state chooses the declarations that are laid over a
 * transition common to them all. A playback override is merged into the presentation first, so the
 * row code reads mode and limit from one place. No state is kept here: a row that changes state is
 * resolved anew.
 */
import { readOneOf } from '@engine/content/read'
import { PARAGRAPH_READ_MODES, type ParagraphPlaybackOverride } from '@engine/types/paragraph'
import type { CSSProperties } from 'react'
import type { InlineStyle } from '../../text/paint/css-values'
import { type ParagraphReadPresentation, readHistoryLimit } from './paragraph-read-presentation'
import type { ParagraphStateStyle } from './paragraph-state-style'

/**
 * A hidden row counts as read: it still has isRead set and carries a readAge.
 */
export type ParagraphRowState = 'pending' | 'current' | 'read' | 'hidden'

interface ParagraphRowPresentation {
  state: ParagraphRowState
  isRead: boolean
  /** How many rows the row lies behind the active one. Only of read and hidden rows. */
  readAge?: number
  style: InlineStyle
}

/** The follow mode stays that of the presentation. */
export function overrideVisualUIParagraphReadBehavior(
  presentation: ParagraphReadPresentation,
  override?: Pick<ParagraphPlaybackOverride, 'readMode' | 'historyLimit'> | null,
): ParagraphReadPresentation {
  const { behavior } = presentation
  const mode = readOneOf(override?.readMode, PARAGRAPH_READ_MODES, undefined)
  const limit = readHistoryLimit(override?.historyLimit)
  // With nothing usable in the override the same object comes back, so an identity check shows
  // that nothing changed.
  if (mode === undefined && limit === null) return presentation
  // Each field falls back by itself. A null limit takes the presentation's, so an override can
  // replace a limit but not reset it to null.
  return {
    ...presentation,
    behavior: { ...behavior, mode: mode ?? behavior.mode, historyLimit: limit ?? behavior.historyLimit },
  }
}

/** A negative active index stands for a page on which nothing has been typed. */
export function resolveParagraphReadRowPresentation(
  presentation: ParagraphReadPresentation,
  { index, activeIndex }: { index: number; activeIndex: number },
): ParagraphRowPresentation {
  if (activeIndex < 0 || index >= activeIndex) {
    const state = index === activeIndex ? 'current' : 'pending'
    return { state, isRead: false, style: paragraphReadStyleForState(presentation, { state, index }) }
  }
  const { mode, historyLimit } = presentation.behavior
  const readAge = activeIndex - index
  // With a limit of 1 and row 2 active, row 1 has age 1 and stays, while row 0 has age 2 and is
  // hidden. Mode "hide" ignores the limit.
  const isHidden = mode === 'hide' || (historyLimit !== null && readAge > historyLimit)
  const state = isHidden ? 'hidden' : 'read'
  return { state, isRead: true, readAge, style: paragraphReadStyleForState(presentation, { state, index, readAge }) }
}

function paragraphReadStyleForState(
  presentation: ParagraphReadPresentation,
  { state, index = 0, readAge = 0 }: { state: ParagraphRowState; index?: number; readAge?: number },
): InlineStyle {
  const { currentColor, style } = presentation
  const { properties, durationMs, delayMs, cssEasing } = style.transition
  return {
    transitionProperty: properties.join(', ') || 'none',
    transitionDuration: `${durationMs}ms`,
    transitionDelay: `${delayMs}ms`,
    transitionTimingFunction: cssEasing,
    // Names that authors' CSS for read rows refers to.
    '--paragraph-index': index,
    '--paragraph-read-age': readAge,
    '--paragraph-read-transition-duration': `${durationMs}ms`,
    '--paragraph-read-transition-easing': cssEasing,
    '--paragraph-current-color': currentColor,
    '--paragraph-read-color': style.color,
    ...stateDeclarations(presentation, state),
  }
}

function stateDeclarations(presentation: ParagraphReadPresentation, state: ParagraphRowState): CSSProperties {
  const { behavior, currentColor, inactiveColor, unreadStyle, style } = presentation
  switch (state) {
    case 'hidden':
      return { color: inactiveColor, display: 'none' }
    case 'pending':
      return { color: inactiveColor, ...paragraphStateCss(unreadStyle) }
    case 'current':
      return { color: currentColor, ...paragraphStateCss(unreadStyle) }
    case 'read':
      // A kept row takes the unread style too, so nothing but the custom properties tells it from
      // the current row.
      if (behavior.mode === 'keep') return { color: currentColor, ...paragraphStateCss(unreadStyle) }
      return { color: style.color, ...paragraphStateCss(style), textShadow: style.textShadow }
  }
}

function paragraphStateCss(style: ParagraphStateStyle): CSSProperties {
  const { opacity, fontWeight, fontStyle, textDecoration, backgroundColor, padding } = style
  const { borderRadius, borderColor, borderWidth, filter, transform } = style
  // A width alone draws nothing in CSS, so it brings a solid style with it, and a transparent
  // colour if none is authored. A transparent border reserves the space, so a state that merely
  // colours it does not shift the text.
  const hasBorder = borderWidth !== undefined
  return {
    opacity,
    fontWeight,
    fontStyle,
    textDecoration,
    backgroundColor,
    padding,
    borderRadius,
    borderWidth,
    filter,
    transform,
    borderColor: borderColor ?? (hasBorder ? 'transparent' : undefined),
    borderStyle: hasBorder ? 'solid' : undefined,
    boxSizing: hasBorder || padding !== undefined ? 'border-box' : undefined,
    transformOrigin: transform === undefined ? undefined : 'center',
  }
}
