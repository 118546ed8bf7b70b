import { clamp, clamp01, finiteOr } from '@engine/base/numbers'
import type { VisualUIElement } from '@engine/types/visual-ui'
import type { TemplateCanvas } from '../templates/trees/part'

export const TRACK_ROLE = 'scrollbar-track'
export const THUMB_ROLE = 'scrollbar-thumb'

/** Pixels of the scrolling box, none of them negative. */
export interface VisualUISmartScrollbarMetrics {
  clientHeight: number
  scrollHeight: number
  scrollTop: number
}

/** Each family of templates keeps its roles under a marker of its own. */
export type RoleReader = (element: VisualUIElement) => string | null | undefined

export const EMPTY_METRICS: VisualUISmartScrollbarMetrics = { clientHeight: 0, scrollHeight: 0, scrollTop: 0 }

export function maxScrollOf({ clientHeight, scrollHeight }: VisualUISmartScrollbarMetrics): number {
  return Math.max(0, scrollHeight - clientHeight)
}

export function findTrackAndThumb(elements: readonly VisualUIElement[], roleOf: RoleReader) {
  const track = elements.find((element) => roleOf(element) === TRACK_ROLE)
  const thumb = elements.find((element) => roleOf(element) === THUMB_ROLE)
  return track && thumb && { track: track.rect, thumb: thumb.rect }
}

/** The template with its thumb sized and placed for the metrics. The authored height of the thumb is its least. */
export function materializeVisualUISmartScrollbar(
  elements: readonly VisualUIElement[],
  canvas: TemplateCanvas,
  roleOf: RoleReader,
  metrics: VisualUISmartScrollbarMetrics,
): VisualUIElement[] {
  const parts = findTrackAndThumb(elements, roleOf)
  if (!parts) return [...elements]

  const trackY = clamp(finiteOr(parts.track.y, 0), 0, canvas.height)
  const trackH = clamp(finiteOr(parts.track.h, 1), 1, Math.max(1, canvas.height - trackY))
  const shownShare = metrics.scrollHeight > 0 ? metrics.clientHeight / metrics.scrollHeight : 1
  const h = clamp(Math.max(finiteOr(parts.thumb.h, 1), trackH * shownShare), 1, trackH)
  const maxScroll = maxScrollOf(metrics)
  const y = trackY + (trackH - h) * (maxScroll > 0 ? clamp01(metrics.scrollTop / maxScroll) : 0)
  return elements.map((element) =>
    roleOf(element) === THUMB_ROLE ? { ...element, rect: { ...element.rect, y, h } } : element,
  )
}
