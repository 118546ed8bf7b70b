import type { EngineSDKContext } from '@qev-studio/sdk'
import { type CSSProperties, useCallback, useEffect, useState } from 'react'
import { designTokens } from './design-tokens'

const { durBase, durFast, durSlow, easeIn, easeOut } = designTokens

/** False until this long after mounting. */
export function useElapsed(delayMs: number): boolean {
  const [hasElapsed, setElapsed] = useState(false)
  useEffect(() => {
    const timer = setTimeout(() => setElapsed(true), delayMs)
    return () => clearTimeout(timer)
  }, [delayMs])
  return hasElapsed
}

/** False until the first animation frame after mounting, so that a transition has a state to start from. */
export function useMounted(): boolean {
  const [mounted, setMounted] = useState(false)
  useEffect(() => {
    const frame = requestAnimationFrame(() => setMounted(true))
    return () => cancelAnimationFrame(frame)
  }, [])
  return mounted
}

/** Times are milliseconds. */
export interface EntranceMotion {
  hidden: CSSProperties
  delay?: number
  duration?: number
}

/** The style sets `transform`, so an element that also moves on hover needs a wrapper for its entrance. */
export function useEntranceMotion({ hidden, delay = 0, duration = durSlow }: EntranceMotion): CSSProperties {
  if (!useElapsed(delay)) return { ...hidden, transition: 'none' }
  const transition = ['opacity', 'transform', 'filter'].map((name) => `${name} ${duration}ms ${easeOut}`).join(', ')
  return { opacity: 1, transform: 'none', filter: 'none', transition }
}

/** The `hidden` style of an entrance that fades in from this transform. */
export const hiddenAt = (transform: string): CSSProperties => ({ opacity: 0, transform })

export type ClosePhase = 'shown' | 'exit'

/** Changes opacity alone: animating a backdrop blur would repaint the whole game on every frame. */
export function useFadePhase(phase: ClosePhase): CSSProperties {
  const mounted = useElapsed(0)
  if (phase === 'exit') return { opacity: 0, transition: `opacity ${durFast}ms ${easeIn}` }
  return mounted ? { opacity: 1, transition: `opacity ${durBase}ms ${easeOut}` } : { opacity: 0, transition: 'none' }
}

/** Hides the screen `delayMs` after the first request, which leaves time for its exit to play. */
export function useClosePhase(
  { ui }: EngineSDKContext,
  uiId: string,
  delayMs: number = durFast,
): { phase: ClosePhase; requestClose(): void } {
  const [phase, setPhase] = useState<ClosePhase>('shown')
  useEffect(() => {
    if (phase !== 'exit') return
    const hide = () => ui.hide(uiId).catch((error: unknown) => console.error(`[${uiId}] hide failed`, error))
    // The timer ends with the view, or it could hide the screen's next opening.
    const timer = setTimeout(hide, delayMs)
    return () => clearTimeout(timer)
  }, [phase, ui, uiId, delayMs])
  return { phase, requestClose: useCallback(() => setPhase('exit'), []) }
}
