import type { StateOwner } from '@engine/base/per-engine'
import { isRecord } from '@engine/base/records'
import type { PerformanceCarry, PerformanceStatePatch, PerformanceStateSnapshot } from '@engine/types/performance'
import { isFilledText, presentMembers } from '../members'
import { optionalFlag } from '../optional-fields'
import { readOneOf, readRecord } from '../read'
import { getPortraitPerformanceRuntimeState, setPortraitPerformanceRuntimeState } from './runtime-state'
import { parseStagingCast } from './staging'

/** A copy that shares nothing with the carry and holds no absent member, so that it can go into a save. */
export function snapshotPerformanceCarry(carry: Readonly<Partial<PerformanceStateSnapshot>>): PerformanceStateSnapshot {
  return presentMembers({
    props: { ...carry.props },
    motion: carry.motion,
    crossfade: optionalFlag(carry.crossfade),
    cameraMode: carry.cameraMode ?? 'off',
    staging: carry.staging && { id: carry.staging.id, cast: { ...carry.staging.cast } },
  })
}

export function createPerformanceCarry(snapshot: Readonly<Partial<PerformanceStateSnapshot>> = {}): PerformanceCarry {
  const state = snapshotPerformanceCarry(snapshot)
  const touched =
    Object.keys(state.props).length > 0 ||
    state.cameraMode !== 'off' ||
    Boolean(state.motion || state.crossfade || state.staging)
  return { ...state, touched, nestedDiverged: false }
}

/** For a choice arm, a condition arm or an expanded fragment: what it changes does not outlast it. */
export function forkPerformanceCarry(carry: PerformanceCarry | undefined): PerformanceCarry | undefined {
  return carry && { ...carry, nestedDiverged: false, parent: carry }
}

/** Replaces `props` and `staging` and never writes into them: forks share both, and rules are cached by `props`. */
export function applyPerformanceStatePatch(carry: PerformanceCarry, patch: Readonly<PerformanceStatePatch>): void {
  carry.props = { ...carry.props, ...patch.props }
  if (patch.motion) carry.motion = patch.motion
  if (patch.crossfade !== undefined) carry.crossfade = patch.crossfade
  if (patch.camera) carry.cameraMode = patch.camera
  if (patch.staging === null) delete carry.staging
  else if (patch.staging) carry.staging = { id: patch.staging.id, cast: { ...patch.staging.cast } }
  carry.touched = true
  for (let ancestor = carry.parent; ancestor; ancestor = ancestor.parent) ancestor.nestedDiverged = true
}

/** Tolerant, because a snapshot may come back from a save of any age. */
export function normalizePerformanceSnapshot(value: unknown): PerformanceStateSnapshot | undefined {
  if (!isRecord(value)) return undefined
  const staging = readRecord(value.staging)
  return presentMembers({
    props: { ...readRecord(value.props) },
    motion: readOneOf(value.motion, ['project', 'block', 'off'], value.motionFromBlock === true ? 'block' : undefined),
    crossfade: optionalFlag(value.crossfade),
    cameraMode: readOneOf(value.cameraMode, ['spatial', 'real'], 'off'),
    staging: isFilledText(staging.id) ? { id: staging.id, cast: parseStagingCast(staging.cast) } : undefined,
  })
}

export function registerRuntimePerformanceState(
  engine: StateOwner | undefined,
  carry: Readonly<PerformanceStateSnapshot>,
): void {
  if (engine) setPortraitPerformanceRuntimeState(engine, snapshotPerformanceCarry(carry))
}

function readRuntimeSnapshot(engine: StateOwner | undefined): PerformanceStateSnapshot | undefined {
  return engine && normalizePerformanceSnapshot(getPortraitPerformanceRuntimeState(engine))
}

/** Lets a fragment compiled while the game runs go on in the state that the script has reached. */
export function createRuntimePerformanceCarry(engine: StateOwner | undefined): PerformanceCarry {
  return createPerformanceCarry(readRuntimeSnapshot(engine))
}
