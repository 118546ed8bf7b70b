import { prefersReducedMotion } from '@engine/base/reduced-motion'
import type { VisualUIMotionTiming } from '@engine/types/visual-ui'
import { useCallback, useState } from 'react'
import { animationTotalMs } from '../motion'
import { useMotionDeadline } from './use-motion-deadline'

type PresencePhase = 'entering' | 'present' | 'exiting' | 'absent'

interface PresenceInput {
  desired: boolean
  /** Whether motion is allowed at all. */
  enabled: boolean
  /** While the page plays its exit, the phase stays as it is. */
  pageExiting: boolean
  enter?: VisualUIMotionTiming
  exit?: VisualUIMotionTiming
}

export interface VisualUIElementPresence {
  /** Whether to keep the element mounted. */
  rendered: boolean
  phase: PresencePhase
  visibilityExiting: boolean
  /** Rises each time the element is wanted again, so that it replays its enter motion. */
  showCycle: number
  completeEnter(): void
  completeExit(): void
}

interface PresenceState {
  desired: boolean
  phase: PresencePhase
  /** Rises with every change of `desired`. A completion from an older epoch is ignored. */
  epoch: number
  showCycle: number
}

/** Decides how long an element that is wanted, or no longer wanted, stays mounted for its motion. */
export function useVisualUIElementPresence(input: PresenceInput): VisualUIElementPresence {
  const { desired, pageExiting } = input
  const [stored, store] = useState(() => initialState(input))
  const state = pageExiting || stored.desired === desired ? stored : changedState(stored, input)
  if (state !== stored) store(state)

  const { epoch, phase, showCycle } = state
  const complete = useCallback(
    (from: PresencePhase, to: PresencePhase) => {
      if (!pageExiting) store((now) => (now.epoch === epoch && now.phase === from ? { ...now, phase: to } : now))
    },
    [epoch, pageExiting],
  )
  const completeEnter = useCallback(() => complete('entering', 'present'), [complete])
  const completeExit = useCallback(() => complete('exiting', 'absent'), [complete])

  const visibilityExiting = phase === 'exiting'
  useMotionDeadline(visibilityExiting && !pageExiting ? animationTotalMs(input.exit, 'exit') : undefined, completeExit)

  const rendered = phase !== 'absent' && (!pageExiting || desired)
  return { rendered, phase, visibilityExiting, showCycle, completeEnter, completeExit }
}

function initialState(input: PresenceInput): PresenceState {
  return input.desired
    ? { desired: true, phase: shownPhase(input), epoch: 0, showCycle: 0 }
    : { desired: false, phase: 'absent', epoch: 0, showCycle: -1 }
}

function changedState({ phase, epoch, showCycle }: PresenceState, input: PresenceInput): PresenceState {
  if (input.desired) return { desired: true, phase: shownPhase(input), epoch: epoch + 1, showCycle: showCycle + 1 }
  const exits = phase === 'present' && canMove(input, 'exit')
  return { desired: false, phase: exits ? 'exiting' : 'absent', epoch: epoch + 1, showCycle }
}

function shownPhase(input: PresenceInput): PresencePhase {
  return canMove(input, 'enter') ? 'entering' : 'present'
}

function canMove(input: PresenceInput, direction: 'enter' | 'exit'): boolean {
  return input.enabled && animationTotalMs(input[direction], direction) > 0 && !prefersReducedMotion()
}
