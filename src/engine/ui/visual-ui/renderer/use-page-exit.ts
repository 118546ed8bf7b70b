import { createDeferred, type Deferred } from '@engine/base/deferred'
import { prefersReducedMotion } from '@engine/base/reduced-motion'
import type { VisualUIElement, VisualUIPageTransitionPhase } from '@engine/types/visual-ui'
import { useCallback, useLayoutEffect, useRef, useState } from 'react'
import { animationTotalMs, type MotionFrame } from '../motion'
import type { ExitMotionSnapshot, VisualUITemplateMotionEntry } from '../presence/template-motion'
import { useMotionDeadline } from '../presence/use-motion-deadline'
import { playable } from './element-frame'
import { captureInterruptedEnterMotion, capturePageMotion } from './interrupted-motion'
import type { VisualUIRendererProps } from './renderer-props'

/** Two frames, in which the last picture of the exit is drawn. */
export const PAGE_MOTION_MARGIN_MS = 34

interface PageExit {
  totalMs: number
  transition?: VisualUIPageTransitionPhase
  /** Where the page and its elements stood, if they were still entering. */
  pageSnapshot: MotionFrame
  snapshots: ReadonlyMap<string, ExitMotionSnapshot>
}

/** Returns undefined when the page has no exit to play. */
export function planPageExit(
  root: HTMLElement,
  shown: readonly VisualUIElement[],
  templates: Iterable<VisualUITemplateMotionEntry>,
  pageExit: VisualUIPageTransitionPhase | undefined,
): PageExit | undefined {
  const shownIds = new Set(shown.map(({ id }) => id))
  const shownTemplates = [...templates].filter(({ visible, ownerId }) => visible && shownIds.has(ownerId))
  const transition = pageExit?.preset === 'fade' ? pageExit : undefined
  const totalMs = [...shown, ...shownTemplates.map(({ element }) => element)].reduce(
    (longestMs, { animation }) => Math.max(longestMs, animationTotalMs(playable(animation?.exit, 'exit'), 'exit')),
    animationTotalMs(transition, 'exit'),
  )
  if (totalMs === 0 || prefersReducedMotion()) return undefined
  return {
    totalMs,
    transition,
    pageSnapshot: capturePageMotion(root),
    snapshots: captureInterruptedEnterMotion(root, shown),
  }
}

/**
 * Offers the host a handler that plays the page's exit. `planRef` is asked at that moment what there is to play. The
 * handler's promise settles when the exit has ended, when motion is reduced, or when the page unmounts.
 */
export function usePageExit(bindExitHandler: VisualUIRendererProps['bindExitHandler']) {
  const [exit, setExit] = useState<PageExit>()
  const planRef = useRef<() => PageExit | undefined>(undefined)
  const completion = useRef<Deferred<void>>(undefined)
  const finish = useCallback(() => completion.current?.resolve(), [])
  const isClosing = useCallback(() => completion.current !== undefined, [])

  useLayoutEffect(
    () =>
      bindExitHandler?.(() => {
        if (completion.current) return completion.current.promise
        completion.current = createDeferred()
        const planned = planRef.current?.()
        if (planned) setExit(planned)
        else finish()
        return completion.current.promise
      }),
    [bindExitHandler, finish],
  )
  useMotionDeadline(exit?.totalMs, finish, PAGE_MOTION_MARGIN_MS)
  useLayoutEffect(() => finish, [finish])

  return { exit, isClosing, planRef }
}
