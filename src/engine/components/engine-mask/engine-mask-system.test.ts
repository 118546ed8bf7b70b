/*
 * Drives `EngineMaskSystem` with seek events and a fake clock, then reads the state of its store.
 * The cases cover the delay before a seek's mask lifts, the seeks that are not covered, and how a
 * requested fade takes precedence over a pending lift.
 */
import { createTestEngine } from '@engine/testing/test-engine'
import { QEVEngineSubSystem } from '@engine/types/engine'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { EngineMaskSystem } from './engine-mask-system'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

async function setUp(autoShowSeekLoadingMask?: boolean) {
  const { engine, scripting } = createTestEngine({ parts: { MaskSystem: (engine) => new EngineMaskSystem(engine) } })
  // Has to be set before the subsystems start, since `initialize` reads it once. Undefined leaves
  // seeks covered; only `false` turns that off.
  engine.getConfig().autoShowSeekLoadingMask = autoShowSeekLoadingMask
  await engine.initSubSystems()
  const mask = engine.getSubSystem(QEVEngineSubSystem.MaskSystem)
  return { mask, scripting, events: scripting.events, state: () => mask.store.getState() }
}

test('seeks that follow each other stay under one mask, which lifts a while after the last', async () => {
  const { events, state } = await setUp()
  events.emit('seek-start', 5)
  events.emit('seek-end', 5)
  vi.advanceTimersByTime(300)
  // Comes 300 ms into the 600 ms delay and cancels the pending lift, so the mask survives the next
  // 1,000 ms. The second end starts a full delay of its own, hence 599 and then 1.
  events.emit('seek-start', 9)
  events.emit('progressChange', 40)
  vi.advanceTimersByTime(1000)
  events.emit('seek-end', 9)
  vi.advanceTimersByTime(599)
  expect(state()).toMatchObject({ isVisible: true, isInLoading: true, loadingProgress: 40 })
  vi.advanceTimersByTime(1)
  expect(state()).toMatchObject({ isVisible: false, isInLoading: false, fadeDuration: 500 })
})

test('an aborted seek lifts the mask at once, and the replay of a performance never shows it', async () => {
  const { events, scripting, state } = await setUp()
  events.emit('seek-start', 5)
  events.emit('seek-abort', 2)
  expect(state().isVisible).toBe(false)
  // The purpose is looked up as the event arrives, so replacing it after start-up takes effect.
  scripting.api.getActiveSeekPurpose = () => 'performance-terminal'
  events.emit('seek-start', 5)
  expect(state().isVisible).toBe(false)
})

test('where seeks are not covered, requested fades still work', async () => {
  const { mask, events, state } = await setUp(false)
  events.emit('seek-start', 5)
  events.emit('progressChange', 40)
  expect(state()).toMatchObject({ isVisible: false, loadingProgress: 0 })
  const shown = mask.showMask('white', 200)
  events.emit('seek-end', 5)
  // Moves past the 200 ms fade, without which `shown` would never resolve, and past the 600 ms
  // after which a covered seek would have lifted the mask.
  vi.advanceTimersByTime(1000)
  await shown
  expect(state()).toMatchObject({ isVisible: true, color: 'white', fadeDuration: 200 })
})

test('a mask that is asked for just after a seek stays', async () => {
  const { mask, events, state } = await setUp()
  events.emit('seek-start', 5)
  events.emit('seek-end', 5)
  // Not awaited, as the clock stands still. The call itself clears the lift scheduled by
  // `seek-end`, which would otherwise hide the white mask after 600 ms.
  void mask.showMask('white', 200)
  vi.advanceTimersByTime(1000)
  expect(state()).toMatchObject({ isVisible: true, color: 'white' })
})
