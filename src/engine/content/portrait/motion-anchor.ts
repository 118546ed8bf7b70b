import { isFiniteNumber } from '@engine/base/numbers'
import type { UnknownRecord } from '@engine/base/records'
import type { PortraitMotionPhase, PortraitRestPose } from '@engine/types/portrait-motion'

const PORTRAIT_MOTION_REFERENCE_FIELDS = ['x', 'y', 'scaleX', 'scaleY', 'alpha'] as const

const SAME_VALUE_EPSILON = 0.000001

/** A portrait tween, or a game's own slot data, whose frames may hold further fields. */
interface AnchorableTween {
  duration?: number
  revealEffect?: unknown
  start?: object
  end?: object
}

/** Pins the resting side of a tween, its end on entering and its start on leaving, to the pose the sprite has now. */
export function anchorPortraitMotionTween<Tween extends AnchorableTween>(input: {
  phase: PortraitMotionPhase
  reference: PortraitRestPose
  tween: Tween
}): Tween {
  const { phase, reference, tween } = input
  const start: UnknownRecord = { ...tween.start }
  const end: UnknownRecord = { ...tween.end }
  const [moving, resting] = phase === 'enter' ? [start, end] : [end, start]

  for (const field of PORTRAIT_MOTION_REFERENCE_FIELDS) {
    const given = moving[field]
    if (given === undefined && resting[field] === undefined) continue
    const value = isFiniteNumber(given) ? given : reference[field]
    moving[field] = field === 'scaleX' || field === 'scaleY' ? withSignOf(reference[field], value) : value
    resting[field] = reference[field]
  }
  if (tween.revealEffect || start.revealProgress !== undefined || end.revealProgress !== undefined) {
    moving.revealProgress = 0
    resting.revealProgress = 1
  }

  const anchored = { ...tween, start, end }
  if (typeof tween.duration !== 'number') return anchored
  const takesTime = Number.isFinite(tween.duration) && tween.duration > 0 && framesDiffer(start, end)
  return takesTime ? anchored : { ...anchored, duration: 0 }
}

/** A mirrored portrait stays mirrored: its scale never crosses zero. */
function withSignOf(restScale: number, scale: number): number {
  if (restScale === 0 || !Number.isFinite(restScale)) return 1
  return scale === 0 ? restScale : Math.abs(scale) * Math.sign(restScale)
}

function framesDiffer(start: UnknownRecord, end: UnknownRecord): boolean {
  return Object.keys({ ...start, ...end }).some((field) => {
    const from = start[field]
    const to = end[field]
    return typeof from === 'number' && typeof to === 'number' ? Math.abs(from - to) > SAME_VALUE_EPSILON : from !== to
  })
}
