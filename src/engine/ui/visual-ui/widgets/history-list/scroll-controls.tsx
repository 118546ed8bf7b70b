/*
 * Draws a scrollbar of its own beside the list: two arrow buttons and a track with a thumb. The
 * scroll area holds the only position. Arrows and track write to it through `scrollArea`, and the
 * thumb follows from the metrics read back, so wheel and key scrolling move it as well.
 */
import { clamp } from '@engine/base/numbers'
import type { PointerEvent, RefObject } from 'react'
import { useScrollMetrics } from '../../projection/use-scroll-metrics'
import type { HistoryDesign } from './row-state'
import { scrollArea } from './scrolling'

const ARROW_SIZE_PX = 30
/**
 * Keeps the thumb visible in a long history, but gives way to a shorter track, which it then
 * fills.
 */
const MIN_THUMB_PX = 108

interface Props {
  design: HistoryDesign
  areaRef: RefObject<HTMLElement | null>
  rowCount: number
}

/** Holds the scroll metrics itself, so that scrolling renders this column and not the rows. */
export function HistoryScrollControls({ design, areaRef, rowCount }: Props) {
  const { el, list, interactive, translate } = design
  const { controls, rowHeight, gap } = list
  const { metrics } = useScrollMetrics(areaRef, String(rowCount))

  // Metrics of 0 mean that nothing has been measured, and the element's own height stands in.
  const visible = metrics.clientHeight || el.rect.h
  // The estimate for 10 rows of 86 px with gaps of 12 is 968 px, as the last row has no gap after
  // it. It never falls below the visible height.
  const content = metrics.scrollHeight || Math.max(visible, rowCount * (rowHeight + gap) - gap)
  const range = Math.max(0, content - visible)
  const track = Math.max(1, visible - 2 * ARROW_SIZE_PX)
  // With 600 px visible of 2400, the track is 540 and the thumb 135. For 6000 px of content the
  // share would be 54, so the thumb stays at 108.
  const thumb = Math.min(track, Math.max(MIN_THUMB_PX, (track * visible) / content))
  // The thumb travels only the part of the track it leaves free. In the first example, a scroll
  // position of 900 out of 1800 puts it at 202.5 of 405 px. A list that fits has no range, and the
  // test avoids a division by zero.
  const thumbOffset = range > 0 ? (metrics.scrollTop / range) * (track - thumb) : 0

  // Starts from the area's live position, not from the rendered metrics, and stays within the
  // range at both ends.
  function step(direction: number): void {
    const area = areaRef.current
    if (area) scrollArea(area, clamp(area.scrollTop + direction * rowHeight, 0, range), 'smooth')
  }
  // `currentTarget` is the track even when the press lands on the thumb. A press halfway down a
  // track with a range of 1800 scrolls to 900.
  function jump({ currentTarget, clientY }: PointerEvent): void {
    const { top, height } = currentTarget.getBoundingClientRect()
    const area = areaRef.current
    if (area && height > 0) scrollArea(area, clamp(((clientY - top) / height) * range, 0, range), 'instant')
  }
  // Both arrows are disabled together when the content fits; at either end of a longer list they
  // stay enabled and the clamp in `step` absorbs the press.
  const arrow = (direction: number, label: string) => (
    <button
      type="button"
      className={`vui-history-arrow vui-history-arrow-${direction < 0 ? 'up' : 'down'}`}
      aria-label={translate(label)}
      disabled={!interactive || range === 0}
      style={{ color: controls.buttonColor }}
      onClick={() => step(direction)}
    />
  )

  return (
    // biome-ignore lint/a11y/useFocusableInteractive: the keyboard reaches the two buttons inside.
    <div
      // biome-ignore lint/a11y/useAriaPropsForRole: the scroll area has no id for `aria-controls`.
      role="scrollbar"
      className="vui-history-controls"
      data-history-scroll-controls="true"
      aria-label={translate('历史记录滚动条')}
      aria-orientation="vertical"
      aria-valuemin={0}
      aria-valuemax={Math.round(range)}
      aria-valuenow={Math.round(metrics.scrollTop)}
      style={{ width: controls.width }}
    >
      {arrow(-1, '向上滚动')}
      <div className="vui-history-track" style={{ background: controls.trackColor }} onPointerDown={jump}>
        <div
          className="vui-history-thumb"
          data-history-scroll-thumb="true"
          style={{ height: thumb, transform: `translateY(${thumbOffset}px)`, background: controls.thumbColor }}
        />
      </div>
      {arrow(1, '向下滚动')}
    </div>
  )
}
