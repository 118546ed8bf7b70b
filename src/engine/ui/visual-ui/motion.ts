import type { Point } from '@engine/base/coordinates'
import { isFiniteNumber, nonNegativeNumberOr } from '@engine/base/numbers'
import { ownValue } from '@engine/base/records'
import { isOneOf } from '@engine/content/read'
import {
  VISUAL_UI_PAGE_EASINGS,
  type VisualUIAnimationPhase,
  type VisualUIElementEasing,
  type VisualUIEnterPreset,
  type VisualUIExitPreset,
  type VisualUIMotionTiming,
  type VisualUIPageTransitionPhase,
} from '@engine/types/visual-ui'
import { DEFAULT_VISUAL_UI_ENTER_TIMING, DEFAULT_VISUAL_UI_EXIT_TIMING } from './document/animation'

export type MotionDirection = 'enter' | 'exit'

/** CSS values. Only these three are ever animated, so that no motion costs a layout. */
export interface MotionFrame {
  opacity: string
  transform: string
  filter: string
}

/** Where an element is while it cannot be seen. */
interface MotionPreset {
  /** Design pixels. */
  offset?: Point
  transform?: string
}

const VISUAL_UI_ENTER_MOTION: Readonly<Record<VisualUIEnterPreset, MotionPreset>> = {
  fade: {},
  rise: { offset: { x: 0, y: 24 } },
  'slide-left': { offset: { x: -40, y: 0 } },
  scale: { transform: 'scale(0.92)' },
}

const VISUAL_UI_EXIT_MOTION: Readonly<Record<VisualUIExitPreset, MotionPreset>> = {
  fade: {},
  sink: { offset: { x: 0, y: 24 } },
  'slide-left': { offset: { x: -40, y: 0 } },
  shrink: { transform: 'scale(0.92)' },
}

const TIMING_FUNCTIONS: Readonly<Record<VisualUIElementEasing, string>> = {
  linear: 'linear',
  // With x at thirds, these two curves are the polynomials exactly.
  'ease-out-quad': 'cubic-bezier(0.3333, 0.6667, 0.6667, 1)',
  'ease-out-cubic': 'cubic-bezier(0.3333, 1, 0.6667, 1)',
  'ease-out-expo': 'cubic-bezier(0.16, 1, 0.3, 1)',
  ease: 'ease',
  'ease-in': 'ease-in',
  'ease-out': 'ease-out',
  'ease-in-out': 'ease-in-out',
}

const VISUAL_UI_ENTER_EASING = 'cubic-bezier(0.22, 1, 0.36, 1)'
const VISUAL_UI_EXIT_EASING = 'cubic-bezier(0.4, 0, 1, 1)'
const VISUAL_UI_PAGE_QUAD_EASING = TIMING_FUNCTIONS['ease-out-quad']

const DEFAULT_PAGE_HIDDEN_SCALE = 0.9
const DEFAULT_PAGE_HIDDEN_BLUR_PX = 30

const SHOWN_FRAME: Readonly<MotionFrame> = { opacity: '1', transform: 'none', filter: 'none' }

export function visualUIMotionPreset(name: string, direction: MotionDirection): MotionPreset | undefined {
  return ownValue<MotionPreset>(direction === 'enter' ? VISUAL_UI_ENTER_MOTION : VISUAL_UI_EXIT_MOTION, name)
}

/** Generated and patched documents never met the parser, so their times are checked here. */
export function visualUIMotionTiming(phase: VisualUIMotionTiming, direction: MotionDirection): VisualUIMotionTiming {
  const defaults = direction === 'enter' ? DEFAULT_VISUAL_UI_ENTER_TIMING : DEFAULT_VISUAL_UI_EXIT_TIMING
  return {
    durationMs: nonNegativeNumberOr(phase.durationMs, defaults.durationMs),
    delayMs: nonNegativeNumberOr(phase.delayMs, defaults.delayMs),
  }
}

/** Delay plus duration; 0 without a phase. */
export function animationTotalMs(phase: VisualUIMotionTiming | undefined, direction: MotionDirection): number {
  if (!phase) return 0
  const { delayMs, durationMs } = visualUIMotionTiming(phase, direction)
  return delayMs + durationMs
}

/** The preset's direction at the author's distance. */
function visualUIMotionOffsetWithDistance(offset: Point | undefined, distancePx?: number): Point | undefined {
  if (!offset || !isFiniteNumber(distancePx) || distancePx < 0) return offset
  return { x: Math.sign(offset.x) * distancePx, y: Math.sign(offset.y) * distancePx }
}

function visualUIMotionTranslate({ x, y }: Point, scale: number): string {
  return `translate(${x * scale}px, ${y * scale}px)`
}

function visualUIMotionEasing(name: string | undefined, fallback: string): string {
  return ownValue(TIMING_FUNCTIONS, name ?? '') ?? fallback
}

function visualUIPageMotionEasing(name: string | undefined, fallback: string): string {
  return isOneOf(name, VISUAL_UI_PAGE_EASINGS) ? TIMING_FUNCTIONS[name] : fallback
}

/** An element's animation or a page's transition. */
export type VisualUIMotion = VisualUIAnimationPhase &
  Pick<VisualUIPageTransitionPhase, 'motion' | 'hiddenScale' | 'hiddenBlur'>

export function visualUIMotionFrames(
  animation: VisualUIMotion,
  direction: MotionDirection,
  scale = 1,
  isRoot = false,
): { from: MotionFrame; to: MotionFrame; easing: string } {
  const { easing, ...changes } = (isRoot ? hiddenPage : hiddenElement)(animation, direction, scale)
  const hidden = { ...SHOWN_FRAME, opacity: '0', ...changes }
  return direction === 'enter' ? { from: hidden, to: SHOWN_FRAME, easing } : { from: SHOWN_FRAME, to: hidden, easing }
}

type HiddenState = Partial<MotionFrame> & { easing: string }

function hiddenPage(animation: VisualUIMotion, direction: MotionDirection, scale: number): HiddenState {
  const { hiddenScale = DEFAULT_PAGE_HIDDEN_SCALE, hiddenBlur = DEFAULT_PAGE_HIDDEN_BLUR_PX } = animation
  const zooms = animation.motion === 'zoom-blur'
  const fallback = zooms || direction === 'enter' ? VISUAL_UI_PAGE_QUAD_EASING : VISUAL_UI_EXIT_EASING
  const easing = visualUIPageMotionEasing(animation.easing, fallback)
  return zooms ? { transform: `scale(${hiddenScale})`, filter: `blur(${hiddenBlur * scale}px)`, easing } : { easing }
}

function hiddenElement(animation: VisualUIMotion, direction: MotionDirection, scale: number): HiddenState {
  const preset = visualUIMotionPreset(animation.preset, direction)
  const offset = visualUIMotionOffsetWithDistance(preset?.offset, animation.distancePx)
  return {
    opacity: animation.fade === false ? '1' : '0',
    transform: offset ? visualUIMotionTranslate(offset, scale) : (preset?.transform ?? 'none'),
    easing: visualUIMotionEasing(
      animation.easing,
      direction === 'enter' ? VISUAL_UI_ENTER_EASING : VISUAL_UI_EXIT_EASING,
    ),
  }
}
