import { fake } from '@engine/testing/fakes/fake'
import { hostileInputFaults } from '@engine/testing/probes/hostile-input'
import type { QEVEngine } from '@engine/types/engine'
import type { PerformanceProps } from '@engine/types/performance'
import type { ProjectRuleProps } from '@engine/types/speaking-rule'
import { expect, test } from 'vitest'
import {
  applyPerformanceStatePatch,
  createPerformanceCarry,
  createRuntimePerformanceCarry,
  forkPerformanceCarry,
  normalizePerformanceSnapshot,
  registerRuntimePerformanceState,
} from './carry'
import { performanceStatePatch } from './state-patch'

const project: ProjectRuleProps = {
  speakingStateEnabled: false,
  speakingScale: 1.3,
  focusMotionStrength: 0.5,
  expressionTransitionMode: 'custom',
  performancePresets: [{ id: 'close', name: 'Close', section: 'camera', props: { focusMotionStrength: 0.9 } }],
}
const patchOf = (props: PerformanceProps) => performanceStatePatch({ performanceStateVersion: 1, ...props }, project)

const authored = {
  props: { speakingScale: 2 },
  motionFromBlock: true,
  crossfade: true,
  cameraMode: 'real',
  staging: { id: 'duo', cast: { left: ' ann ' } },
}

test('an empty record gives the defaults', () => {
  expect(normalizePerformanceSnapshot({})).toStrictEqual({ props: {}, cameraMode: 'off' })
})

test('normalising twice changes nothing', () => {
  const once = normalizePerformanceSnapshot(authored)
  expect(once).toBeDefined()
  expect(normalizePerformanceSnapshot(once)).toStrictEqual(once)
})

test('wrong types and hostile keys do no harm', () => {
  expect(hostileInputFaults(normalizePerformanceSnapshot, authored)).toEqual([])
})

test.each([{}, { stateMotion: 'off', enabled: false }, { stateMotion: 'off', performanceStateVersion: 0 }])(
  '%j changes nothing',
  (props) => expect(patchOf(props)).toBeUndefined(),
)

test.each([
  [{ stateSpeaking: 'set', speakingScale: 2 }, { props: { speakingStateEnabled: true, speakingScale: 1.3 } }],
  [{ stateSpeaking: 'custom', speakingBlur: 2 }, { props: { speakingBlur: 2, speakingScale: 1.04 } }],
  [{ stateMotion: 'off' }, { motion: 'off', props: { entryMotionEnabled: false, exitMotionFadeEnabled: false } }],
  [{ stateCrossfade: 'set' }, { crossfade: true, props: { expressionTransitionMode: 'inherit' } }],
  [{ stateCamera: 'spatial', performancePresetRefs: '{"camera":"close"}' }, { props: { focusMotionStrength: 0.9 } }],
  [{ stateCamera: 'real', performancePresetRefs: '{"camera":"close"}' }, { props: { focusMotionStrength: 0.5 } }],
])('the patch of %j', (props, expected) => expect(patchOf(props)).toMatchObject(expected))

test.each([
  ['spatial', 'duo', undefined],
  ['spatial', 'none', undefined],
  ['off', 'duo', undefined],
  ['off', 'none', null],
  ['keep', ' duo ', { id: 'duo', cast: { left: 'ann' } }],
])('camera %s with staging %j', (stateCamera, stateStaging, expected) => {
  expect(patchOf({ stateCamera, stateStaging, stateStagingCast: '{"left":"ann"}' })?.staging).toEqual(expected)
})

test('a patched fork keeps its state to itself and marks every ancestor', () => {
  const root = createPerformanceCarry()
  const arm = forkPerformanceCarry(root)
  const inner = forkPerformanceCarry(arm)
  if (inner) applyPerformanceStatePatch(inner, { props: { speakingScale: 2 }, camera: 'real' })
  expect(root).toEqual({ props: {}, cameraMode: 'off', touched: false, nestedDiverged: true })
  expect([arm?.nestedDiverged, inner?.nestedDiverged, inner?.touched]).toEqual([true, false, true])
})

test("a fragment compiled at run time starts from its own engine's state as it was registered", () => {
  const [engine, other] = [fake<QEVEngine>(), fake<QEVEngine>()]
  const state = {
    props: { speakingScale: 2 },
    cameraMode: 'real',
    staging: { id: 'duo', cast: { left: 'ann' } },
  } as const
  const carry = createPerformanceCarry(state)
  registerRuntimePerformanceState(engine, carry)
  applyPerformanceStatePatch(carry, { props: { speakingScale: 3 }, staging: null })
  expect(createRuntimePerformanceCarry(engine)).toEqual({ ...state, touched: true, nestedDiverged: false })
  expect(createRuntimePerformanceCarry(other).touched).toBe(false)
})

test('an old snapshot is read tolerantly', () => {
  const old = { cameraMode: 'flat', motionFromBlock: true, crossfade: 'yes', props: 4, staging: { id: '' } }
  expect(normalizePerformanceSnapshot(old)).toEqual({ props: {}, cameraMode: 'off', motion: 'block' })
})
