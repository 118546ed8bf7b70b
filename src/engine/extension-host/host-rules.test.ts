/*
 * Checks three small rules of the extension host: who may run registration, what a failing
 * performance context reads as, and which screen class answers a requested id. The tests call
 * plain functions on hand-made objects; only the first needs engines.
 */
import { createTestEngine } from '@engine/testing/test-engine'
import type { QEVEngine } from '@engine/types/engine'
import { expect, test } from 'vitest'
import { isPerformanceSegmentRunning, snapshotPerformanceSegment } from './context/performance'
import { pickUIClass } from './screens/ui-class'
import { claimExtensionRegistration } from './wiring/registration'

function fail(): never {
  throw new Error('torn down')
}

test('registration is claimed once for each engine and extension', () => {
  const contextOf = (application: QEVEngine) => ({ getHost: () => ({ application }) })
  const [first, second] = [createTestEngine().engine, createTestEngine().engine]
  // Claims are kept per engine, so the repeated engine is refused while the second one accepts the
  // same id.
  const claims = [first, first, second].map((engine) => claimExtensionRegistration(contextOf(engine), 'town'))
  expect(claims).toEqual([true, false, true])
})

test('reading the performance state never fails', () => {
  expect(isPerformanceSegmentRunning({ isPerformanceInputLocked: fail, getActivePerformanceSegment: fail })).toBe(false)
  expect(snapshotPerformanceSegment({ id: 's', name: '', duration: -5, time: fail })).toStrictEqual({
    id: 's',
    time: 0,
    duration: 0,
    paused: false,
  })
})

// A class without a `uiId` is expected back with one made from its name, as `Day2Report` gives
// `day2-report`.
test.each([
  ['map', 'map'],
  ['town-map-screen', undefined],
  ['day2-report', 'day2-report'],
  [undefined, 'htmlview'],
])('the ui id %j finds %j', (requested, found) => {
  const classes = [{ name: 'TownMapScreen', uiId: 'map' }, { name: 'HTMLView' }, { name: 'Day2Report' }]
  expect(pickUIClass(classes, requested)?.uiId).toBe(found)
})
