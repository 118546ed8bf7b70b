/*
 * Turns the loose props of a grid element into one settled record that the drawing, paging, hover
 * and slot code read, with defaults filled in and sizes bounded.
 */
import { clamp } from '@engine/base/numbers'
import { readLooseNumber, readOneOf, readStrictNumber } from '@engine/content/read'
import type { VisualUIElement, VisualUIProps } from '@engine/types/visual-ui'
import type { VisualUIGridMode } from '@engine/types/visual-ui-runtime'
import { archiveSummaryLimit } from './formats'

const MAX_TILT_DEGREES = 45

export interface CardTilt {
  degrees: number
  scale: number
  perspectivePx: number
}

export type SaveGrid = ReturnType<typeof readSaveGrid>

export function readSaveGrid({ props = {}, style = {} }: VisualUIElement, screenMode: VisualUIGridMode) {
  // Zero counts as unset, giving 4 columns and 2 rows. Flooring after the clamp keeps whole
  // numbers within the bounds.
  const cols = Math.floor(clamp(readLooseNumber(props.cols, 0) || 4, 1, 8))
  const rows = Math.floor(clamp(readLooseNumber(props.rows, 0) || 2, 1, 6))
  const pageSize = cols * rows
  // At least one full page of slots is kept, so totalPages is never below 1. Ten slots at four a
  // page make 3 pages.
  const totalSlots = Math.floor(readLooseNumber(props.totalSlots, pageSize, pageSize))
  // Flags compared with false are on unless switched off, and those compared with true are off
  // unless switched on. A textMaxLength of exactly 0 lifts the summary limit, though
  // archiveSummaryLimit alone would turn it into 24.
  return {
    cols,
    rows,
    pageSize,
    totalSlots,
    totalPages: Math.ceil(totalSlots / pageSize),
    gap: readLooseNumber(props.gap, 0, 0),
    radius: readStrictNumber(style.radius, 8),
    scrollMode: props.navigationMode === 'scroll',
    numberedPages: props.paginationStyle === 'numbers',

    mode: readOneOf(props.mode, ['save', 'load'], screenMode),
    confirmOverwrite: props.confirmOverwrite !== false,
    allowManagement: props.allowManagement === true,

    showTime: props.showTime !== false,
    showText: props.showText !== false,
    localeTime: props.timeFormat === 'locale',
    summaryLimit: props.textMaxLength === 0 ? Infinity : archiveSummaryLimit(props.textMaxLength),
    summaryEllipsis: typeof props.textEllipsis === 'string' ? props.textEllipsis : undefined,
    wrapsText: props.textOverflow === 'wrap',
    scrollsTextOnHover: props.scrollOverflowOnHover === true,
    tilt: readTilt(props),
  }
}

function readTilt(props: VisualUIProps): CardTilt | undefined {
  const degrees = readLooseNumber(props.cardHoverRotation, 0, 0, MAX_TILT_DEGREES)
  // No rotation means no tilt at all, so a scale or perspective set alone has no effect.
  if (degrees === 0) return undefined
  return {
    degrees,
    scale: readLooseNumber(props.cardHoverScale, 0) || 1,
    perspectivePx: readLooseNumber(props.cardHoverPerspective, 0) || 1000,
  }
}
