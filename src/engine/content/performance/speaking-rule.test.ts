/*
 * Pins how the flat props of a portrait rule block become a finished rule. Small records go
 * through `propsToRule` and are compared only on the members a case is about; further cases cover
 * the key counts of the preset sections, the crossfade settings and the shot of a camera block.
 * The expected numbers depend on the table of defaults and on the readers' limits, so a change to
 * either shows up here.
 */
import { hostileResolvingFaults } from '@engine/testing/probes/hostile-input'
import { expect, test } from 'vitest'
import { readRecord } from '../read'
import { readRealCameraShotBlock } from './real-camera-rule'
import { portraitCrossfadeConfig } from './settings'
import { DEFAULT_RULE, propsToRule } from './speaking-rule'
import { PORTRAIT_PRESET_SECTIONS, PORTRAIT_STYLE_RULE_DEFAULT_PROPS, portraitPresetKeys } from './style-rule-props'

test('an empty record gives the defaults, which the default rule holds switched off', () => {
  const rule = propsToRule({})
  expect(rule).toMatchObject({ enabled: true, styles: DEFAULT_RULE.styles, exitMotion: { waitForComplete: true } })
  expect(DEFAULT_RULE).toMatchObject({ enabled: false, speakingStateEnabled: false })
  expect(DEFAULT_RULE.focusMotion).toEqual({ ...rule.focusMotion, cameraCenterPosition: undefined })
  // The props hold 800 and the rule 0.8, because the real camera counts in seconds while the block
  // counts in milliseconds.
  expect(DEFAULT_RULE.focusMotion.real.motion).toEqual({ mode: 'smooth', duration: 0.8, arc: 0.1, roll: 1 })
})

test('wrong types and hostile keys do no harm', () => {
  // With the default mode `inherit` the expression crossfade would return before its other fields
  // are read, so `custom` brings them into the probe.
  const authored = { ...PORTRAIT_STYLE_RULE_DEFAULT_PROPS, expressionTransitionMode: 'custom' }
  expect(hostileResolvingFaults((props) => propsToRule(readRecord(props)), authored)).toEqual([])
})

test('every section takes its own fields and no others', () => {
  // A new prop changes one of these counts if its name matches a section's pattern. The camera's
  // 34 are 22 focus fields plus 12 of the real camera.
  expect(PORTRAIT_PRESET_SECTIONS.map((section) => portraitPresetKeys(section).length)).toEqual([34, 25, 22, 8, 6])
})

test.each([
  [{ speakingScale: '1.2' }, { styles: { speaking: { scale: 1.2, brightness: 1.08 } } }],
  [
    { othersState: 'asleep', transitionEasing: 7 },
    { othersState: 'inactive', transition: { easing: 'outQuad' } },
  ],
  [{ focusMotionStrength: 2, focusMotionDistance: -1 }, { focusMotion: { centerStrength: 1, focusDistance: 0.75 } }],
  [{ focusMotionCenterPositionId: 'left' }, { focusMotion: { cameraCenterPosition: '(25%,50%)' } }],
  [
    { focusMotionRealDuration: 1e6, focusMotionRealArc: -3, focusMotionRealSize: 0 },
    { focusMotion: { real: { motion: { duration: 600, arc: -0.9 }, shot: { size: 0.1 } } } },
  ],
  [
    { entryMotionEnabled: false, exitMotionDuration: 90 },
    { entryMotion: { preset: 'none', durationMs: 0 }, exitMotion: { preset: 'classic', durationMs: 90 } },
  ],
])('a rule from %j', (props, expected) => expect(propsToRule(props)).toMatchObject(expected))

// A mode other than `custom` leaves the setting out of the rule, whatever its duration; a custom
// duration of 0 is kept in the rule but yields no crossfade.
test.each([
  ['inherit', 250, undefined],
  ['custom', '', { durationMs: 100 }],
  ['custom', 0, undefined],
])('the crossfade of mode %s and duration %j', (expressionTransitionMode, expressionTransitionDuration, expected) => {
  const rule = propsToRule({ expressionTransitionMode, expressionTransitionDuration })
  expect(portraitCrossfadeConfig(rule.expressionTransition)).toEqual(expected)
})

test.each([
  [{ realShotSubject: 'ann' }, false, undefined],
  [{ realShot: 'true', realShotHold: 'line', realShotSize: 2 }, false, { source: 'manual', holdAutoShots: 1 }],
  [
    {
      realShot: true,
      realShotHold: 'line',
      realShotSubject: ' ann ',
      realShotSize: '2',
      realShotFraming: '',
      realShotDuration: 500,
    },
    true,
    { source: 'manual', shot: { subjectId: 'ann', size: 2 }, motion: { duration: 0.5 }, holdAutoShots: 0 },
  ],
])('the shot of the camera block %j', (props, inline, expected) => {
  expect(readRealCameraShotBlock(props, inline)?.shot).toEqual(expected)
})
