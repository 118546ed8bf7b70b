// Inline styles that play the keyframes of motion.css. They take their values from `visualUIMotionFrames`, as the
// dialogue box does, so that one authored motion looks the same in both.
import type { VisualUIAnimationPhase, VisualUIPageTransitionPhase } from '@engine/types/visual-ui'
import type { InlineStyle } from '../../text/paint/css-values'
import {
  type MotionDirection,
  type MotionFrame,
  type VisualUIMotion,
  visualUIMotionFrames,
  visualUIMotionTiming,
} from '../motion'
import type { ExitMotionSnapshot } from '../presence/template-motion'
import './motion.css'

interface Playback {
  direction: MotionDirection
  scale: number
  /** Fades a custom property in place of the opacity. See `splitChoiceNeedsLayeredMotion`. */
  layered: boolean
}

/** An exit has keyframes of its own, because a CSS animation restarts only under another name. */
function motionKeyframes(part: string, direction: MotionDirection): string {
  return `vui-${direction}-${part}`
}

/** Every motion plays these keyframes, so their end is the motion's end. */
export function completionKeyframes(direction: MotionDirection): string {
  return motionKeyframes('move', direction)
}

export function elementMotionStyle(
  phase: VisualUIAnimationPhase,
  playback: Playback,
  snapshot?: ExitMotionSnapshot,
): InlineStyle {
  const frames = visualUIMotionFrames(phase, playback.direction, playback.scale)
  const from = snapshot ? resumedFrame(snapshot, playback.layered) : frames.from
  const style = playingStyle(phase, { ...frames, from }, playback, 'choice-fade')
  return { ...style, animationFillMode: 'both' }
}

/** Where an element waits when an exit has cut its enter motion short and it has no exit motion of its own. */
export function hiddenElementStyle(enter: VisualUIAnimationPhase, scale: number, layered: boolean): InlineStyle {
  const { opacity, transform } = visualUIMotionFrames(enter, 'enter', scale).from
  return layered ? { transform, '--vui-choice-presence': 0 } : { transform, opacity }
}

export function pageMotionStyle(
  phase: VisualUIPageTransitionPhase,
  playback: Playback,
  interruptedAt?: MotionFrame,
): InlineStyle {
  const frames = visualUIMotionFrames(phase, playback.direction, playback.scale, true)
  const style = playingStyle(phase, { ...frames, from: interruptedAt ?? frames.from }, playback, 'choice-page-fade')
  // Even a finished fade would cut off the page's backdrop blurs from the stage behind it.
  const isPlainEnter = playback.direction === 'enter' && !phase.motion
  return { ...style, animationFillMode: isPlainEnter ? 'backwards' : 'both' }
}

function resumedFrame({ opacity, transform, choicePresence = 1 }: ExitMotionSnapshot, layered: boolean): MotionFrame {
  return { opacity: String(layered ? choicePresence : opacity), transform, filter: 'none' }
}

function playingStyle(
  phase: VisualUIMotion,
  { from, to, easing }: { from: MotionFrame; to: MotionFrame; easing: string },
  playback: Playback,
  layeredFade: string,
): InlineStyle {
  const { durationMs, delayMs } = visualUIMotionTiming(phase, playback.direction)
  const blurs = from.filter !== 'none' || to.filter !== 'none'
  const parts = ['move', playback.layered ? layeredFade : 'fade', ...(blurs ? ['blur'] : [])]
  return {
    animationName: parts.map((part) => motionKeyframes(part, playback.direction)).join(', '),
    animationDuration: `${durationMs}ms`,
    animationDelay: `${delayMs}ms`,
    animationTimingFunction: easing,
    '--vui-from-opacity': from.opacity,
    '--vui-from-transform': from.transform,
    '--vui-from-filter': from.filter,
    '--vui-to-opacity': to.opacity,
    '--vui-to-transform': to.transform,
    '--vui-to-filter': to.filter,
  }
}
