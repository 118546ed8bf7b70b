/*
 * Runs the lip sync driver on a simulated clock and checks which parameters it moved. `setUp`
 * returns a function that holds one mouth sample for a given time in frames of 20 ms, and the
 * clock runs on from one call to the next. Each frame first writes the motion's value again,
 * because the driver blends with the value it finds.
 */
import type { Live2DLipSyncConfig } from '@engine/types/portrait'
import type { LipSyncSample } from '@engine/types/portrait-display'
import { expect, test } from 'vitest'
import { createLive2DLipSyncDriver } from './lip-sync'

/**
 * Both default open ids are here, so the first case also shows that the driver takes just one of
 * them.
 */
const IDS = ['ParamMouthOpenY', 'PARAM_MOUTH_OPEN_Y', 'ParamMouthForm', 'Jaw', 'Lips']
/** What the motion writes into every parameter on every frame. */
const MOTION_VALUE = 1

function setUp(config?: Live2DLipSyncConfig, declared?: string[]) {
  const parameters = new Map(IDS.map((id) => [id, { min: -10, max: 10, defaultValue: 2, value: MOTION_VALUE }]))
  const driver = createLive2DLipSyncDriver(parameters, {
    Groups: [{ Target: 'Parameter', Name: 'LipSync', Ids: declared }],
  })
  driver.setConfig(config)
  let nowMs = 0
  /** Returns the parameters that the last frame changed. */
  return (sample: LipSyncSample, ms: number) => {
    driver.setSource(() => sample)
    for (const endMs = nowMs + ms; nowMs < endMs; nowMs += 20) {
      for (const parameter of parameters.values()) parameter.value = MOTION_VALUE
      driver.apply(nowMs)
    }
    const changed = [...parameters].filter(([, { value }]) => Math.abs(value - MOTION_VALUE) > 1e-9)
    return Object.fromEntries(changed.map(([id, { value }]) => [id, Number(value.toFixed(1))]))
  }
}

const I: LipSyncSample = { shape: 'i', openness: 1 }

// An opening runs from min to max, so -3 is 35% of the way from -10 to 10. A form starts at the
// default value: -0.5 goes half way from 2 to -10, which gives -4.
test.each<[string, Live2DLipSyncConfig, string[], object]>([
  ['the first default ids', {}, ['Unknown'], { ParamMouthOpenY: -3, ParamMouthForm: 10 }],
  ["the model's group", {}, ['Jaw', 'Lips'], { Jaw: -3, Lips: -3, ParamMouthForm: 10 }],
  ["the author's ids", { openParameterIds: ['Lips'], formParameterId: 'Jaw' }, ['Jaw'], { Lips: -3, Jaw: 10 }],
  ['no form for an empty id', { formParameterId: '' }, [], { ParamMouthOpenY: -3 }],
  ['no form on an open parameter', { openParameterIds: ['ParamMouthForm'] }, [], { ParamMouthForm: -3 }],
  ["the author's shape", { shapes: { i: { open: 1, form: -0.5 } } }, [], { ParamMouthOpenY: 10, ParamMouthForm: -4 }],
  ['nothing when it is off', { enabled: false }, [], {}],
])('a held vowel drives %s', (_, config, declared, expected) => {
  expect(setUp(config, declared)(I, 1000)).toEqual(expected)
})

test('the mouth goes back to the motion softly, within 120 ms of silence', () => {
  const speak = setUp()
  speak(I, 1000)
  // Three frames take 60/120 off the weight, which leaves the value half way between the motion's
  // 1 and the form's 10.
  expect(speak(null, 60).ParamMouthForm).toBe(5.5)
  expect(speak(null, 60)).toEqual({})
})

test('a voice of unknown loudness opens and shuts the mouth in turns, and leaves its form alone', () => {
  const speak = setUp()
  speak('speaking', 240)
  // The first call covers 240 to 340 ms, a closed turn, and the second 360 to 460 ms, an open one.
  expect([speak('speaking', 120), speak('speaking', 120)]).toEqual([
    { ParamMouthOpenY: expect.closeTo(-9.6, 0) },
    { ParamMouthOpenY: expect.closeTo(3.6, 0) },
  ])
})
