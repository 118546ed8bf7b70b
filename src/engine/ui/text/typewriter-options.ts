import { positiveOr } from '@engine/base/numbers'
import type { PerformanceClock } from '@engine/base/performance-clock'
import {
  DEFAULT_DIALOGUE_REVEAL_EFFECT,
  type DialogueRevealEffect,
  type DialogueRevealParameters,
  type ExpressionChangeHandler,
  type TypewriterCamera,
} from '@engine/types/text-reveal'

export interface DialogueTypewriterOptions {
  /** Authored markup. */
  text?: string
  /** Milliseconds between glyphs; without a positive one the text shows at once. */
  speed?: number
  /** Milliseconds that one glyph takes to fade in. */
  fadeInDuration?: number
  revealEffect?: DialogueRevealEffect
  revealParameters?: Partial<DialogueRevealParameters>
  /** The effect layer of painted text, kept in step with the host. */
  mirrorElement?: HTMLElement | null
  clock?: PerformanceClock
  camera?: TypewriterCamera

  /** Only for glyphs revealed one by one. */
  onGlyphReveal?: (text: string, index: number) => void
  onExpressionChange?: ExpressionChangeHandler
  /** `waitTime` is `UNTIMED_WAIT` for a wait that lasts until `continue`; `segment` is the text before the wait. */
  onTypeWait?: (wait: { waitTime: number; segment: HTMLElement | null }) => void
  /** A timed wait has run out and typing goes on. Not called for `continue`, whose caller knows. */
  onTypeResume?: () => void
  onTypeFinished?: () => void
}

export function revealEffectOf({ revealEffect }: DialogueTypewriterOptions): DialogueRevealEffect {
  return revealEffect ?? DEFAULT_DIALOGUE_REVEAL_EFFECT
}

export function characterInterval({ speed }: DialogueTypewriterOptions): number {
  return positiveOr(speed, 0)
}

export function fadeDuration({ revealEffect, fadeInDuration }: DialogueTypewriterOptions): number {
  return revealEffect === 'instant' ? 0 : positiveOr(fadeInDuration, 0)
}
