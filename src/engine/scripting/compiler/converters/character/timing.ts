// How long characters take to enter, change and leave on the timeline of a performance segment.
import { characterObjectKey } from '@engine/content/performance/object-keys'
import { PERFORMANCE_LEGACY_PORTRAIT_MOTION_MS } from '@engine/content/performance/segment-timing-defaults'
import { resolvePortraitMotionFromBlock } from '@engine/content/portrait/motion'
import { readNumeric } from '@engine/content/read'
import { normalizeCharacterPlacementTransition } from '@engine/content/stage/placement'
import type { ChapterBlock } from '@engine/types/chapter'
import type { CharacterTarget } from '@engine/types/character-record'
import type { PortraitMotion, PortraitMotionPhase } from '@engine/types/portrait-motion'
import {
  durationFieldSpec,
  type PerformanceBlockTiming,
  type PerformanceTimingOptions,
  POINT,
} from '../../performance/block-timing'
import { readDefaultOnFlag, readFlag } from '../read-props'
import { parseRemoveCharacterTargets, readCharacterTarget } from './lookup'

/**
 * Returns an empty string when neither the block nor the resolver yields an id, which
 * characterKeys turns into no claim at all.
 */
export function performanceBlockCharacterId({ props = {} }: ChapterBlock, options: PerformanceTimingOptions): string {
  return characterIdOf(readCharacterTarget(props), options)
}

/**
 * The resolver's answer wins. A missing resolver, or an answer of null or undefined, leaves the id
 * as written, while an empty string from the resolver is kept because ?? does not replace it.
 */
export function characterIdOf({ id, name }: CharacterTarget, { resolveCharacterId }: PerformanceTimingOptions): string {
  return resolveCharacterId?.(id, name) ?? id
}

export function characterKeys(id: string): string[] {
  return id ? [characterObjectKey(id)] : []
}

/**
 * The preset outranks the stored length: a motion of 'none' with 800 ms still counts as 0.
 */
export function motionDuration({ preset, durationMs }: PortraitMotion): number {
  return preset === 'none' ? 0 : durationMs
}

export function inheritedMotionDuration(
  characterIdOrName: string,
  phase: PortraitMotionPhase,
  { getInheritedPortraitMotionDuration }: PerformanceTimingOptions,
): number {
  const inherited = getInheritedPortraitMotionDuration?.(characterIdOrName, phase)
  // An inherited 300 stays 300 and -50 becomes 0, while undefined, NaN and infinities give the
  // legacy default. The inner ?? 0 merely satisfies the type checker, since Number.isFinite does
  // not narrow the type.
  return Number.isFinite(inherited) ? Math.max(0, inherited ?? 0) : PERFORMANCE_LEGACY_PORTRAIT_MOTION_MS
}

function ownMotionTiming(motion: PortraitMotion): PerformanceBlockTiming {
  // A motion of 'none' carries no field spec, so its timing is a bare zero duration.
  const field = motion.preset === 'none' ? {} : durationFieldSpec('motionDuration', 'number')
  return { duration: motionDuration(motion), advances: true, ...field }
}

export function showCharacterTiming(block: ChapterBlock, options: PerformanceTimingOptions): PerformanceBlockTiming {
  const { props = {} } = block
  const own = resolvePortraitMotionFromBlock(props, 'enter')
  if (own) return ownMotionTiming(own)
  // Reached when the block has no enter motion of its own. Both conditions must hold: bound to the
  // camera, and animation switched off.
  const appearsAtOnce = readFlag(props.cameraBound) && !readDefaultOnFlag(props.animated)
  const inherited = () => inheritedMotionDuration(performanceBlockCharacterId(block, options), 'enter', options)
  return { duration: appearsAtOnce ? 0 : inherited(), advances: true }
}

export function removeCharacterTiming(
  { props = {} }: ChapterBlock,
  options: PerformanceTimingOptions,
): PerformanceBlockTiming {
  const targets = parseRemoveCharacterTargets(props)
  // This return must come before the maximum below, because Math.max over an empty list gives
  // -Infinity.
  if (targets.length === 0) return POINT
  const own = resolvePortraitMotionFromBlock(props, 'exit')
  if (own) return ownMotionTiming(own)
  const exits = targets.map((target) => inheritedMotionDuration(characterIdOf(target, options), 'exit', options))
  // The targets leave together, so exits of 200 and 500 ms make a block of 500 ms.
  return { duration: Math.max(...exits), advances: true }
}

export function updateCharacterTiming({ props = {} }: ChapterBlock): PerformanceBlockTiming {
  const { enabled, durationMs } = normalizeCharacterPlacementTransition({
    enabled: readDefaultOnFlag(props.placementTransitionEnabled),
    durationMs: readNumeric(props.placementTransitionDuration),
  })
  // A disabled transition takes no time, whatever duration the block stores.
  if (!enabled) return POINT
  return { duration: durationMs, advances: true, ...durationFieldSpec('placementTransitionDuration', 'number') }
}
