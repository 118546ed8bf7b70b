/*
 * Puts one block at a time before three questions: why a segment refuses it, why a background
 * segment refuses it, and whether it yields an instruction. Null stands for allowed. The two
 * refusals are answered separately, so a block may fail one and pass the other.
 */
import { producesPerformanceSegmentInstruction } from '@engine/content/performance/segment-migration'
import { block } from '@engine/testing/fixtures/blocks'
import { expect, test } from 'vitest'
import { performanceBackgroundDisallowedReason, performanceSegmentDisallowedReason } from './segment-rules'

// A type named "constructor" must get the default part, not something inherited from an object
// prototype. For waitForInput the boolean true gives "player-action", but the text "true" only
// "wait".
test.each([
  ['showExtensionUI', { modal: 'true' }, 'modal-ui', 'side-effect', true],
  ['showExtensionUI', { modal: 'false' }, null, 'side-effect', true],
  ['wait', { waitForInput: true }, 'player-action', 'other', true],
  ['wait', { waitForInput: 'true' }, 'wait', 'other', true],
  ['sound', { soundType: 'SE' }, null, null, true],
  ['sound', {}, null, 'sound-channel', true],
  ['animateSprite', { targetType: 'sceneLayer' }, null, null, true],
  ['animateSprite', {}, null, 'character', true],
  ['dialogue', {}, null, 'text', true],
  ['dialogue', { disabled: true }, null, 'text', false],
  ['narration', {}, null, 'text', false],
  ['stageMask', { disabled: true }, null, null, true],
  ['callExtensionFunction', { target: 'bare' }, null, 'side-effect', false],
  ['cmdDraft', {}, null, null, false],
  ['constructor', {}, null, 'other', true],
])('the rules for %s %j', (type, props, inSegment, inBackground, isInstruction) => {
  expect(performanceSegmentDisallowedReason(block(type, props))).toBe(inSegment)
  expect(performanceBackgroundDisallowedReason(block(type, props))).toBe(inBackground)
  expect(producesPerformanceSegmentInstruction(block(type, props))).toBe(isInstruction)
})
