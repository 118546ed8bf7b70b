/*
 * Checks that portrait settings of uncertain shape come out normalised. The cases cover empty
 * input, a second pass over a finished result, malformed values, and keys that a project or a
 * character may not set.
 */
import { hostileInputFaults } from '@engine/testing/probes/hostile-input'
import { expect, test } from 'vitest'
import {
  normalizeCharacterPortraitPerformance,
  normalizeProjectPortraitPerformance,
  projectPortraitRuleBlockProps,
} from './settings'

/**
 * Mixes usable settings with two that need correcting: a negative duration and one given as text.
 */
const authored = {
  rule: { speakingScale: 1.1 },
  expressionTransition: { durationMs: -5 },
  avatarTransition: { enabled: false, durationMs: '250' },
  cameraStagings: [{ id: 'duo' }],
  presets: [],
}

test('an empty record gives the defaults', () => {
  expect(normalizeProjectPortraitPerformance({})).toStrictEqual({ version: 1 })
  expect(normalizeCharacterPortraitPerformance({})).toBeUndefined()
})

test('normalising twice changes nothing', () => {
  const once = normalizeProjectPortraitPerformance(authored)
  // The -5 is raised to the minimum of 0, while the text '250' is not accepted as a number and
  // gives way to the default of 100.
  expect(once).toMatchObject({
    expressionTransition: { enabled: true, durationMs: 0 },
    avatarTransition: { enabled: false, durationMs: 100 },
  })
  expect(normalizeProjectPortraitPerformance(once)).toStrictEqual(once)
})

test('wrong types and hostile keys do no harm', () => {
  expect(hostileInputFaults(normalizeProjectPortraitPerformance, authored)).toEqual([])
})

test('project and character settings keep only what they may set', () => {
  // The focus motion key passes for a project but not for a character, and the entry motion key
  // passes for neither.
  const rule = { speakingScale: 1.1, focusMotionEnabled: true, entryMotionPreset: 'pop' }
  // With no rule and an empty preset list there is nothing to draw on, so no props are made.
  expect(projectPortraitRuleBlockProps({ portraitPerformance: { presets: [] } })).toBeUndefined()
  expect(projectPortraitRuleBlockProps({ portraitPerformance: { rule } })).toEqual({
    speakingScale: 1.1,
    focusMotionEnabled: true,
    enabled: true,
    portraitMotionSemanticsVersion: 2,
  })
  expect(normalizeCharacterPortraitPerformance({ speaking: rule })).toEqual({ speaking: { speakingScale: 1.1 } })
  expect(normalizeCharacterPortraitPerformance({ avatarTransition: 'fast' })).toBeUndefined()
})
