import { QEVEventEmitter } from '@engine/base/event-emitter'
import { PerformanceClock } from '@engine/base/performance-clock'
import type { ScriptingEvents } from '@engine/types/scripting'
import { expect, test } from 'vitest'
import { PerformancePauseController } from './pause-controller'

test('the clock runs only while no menu is open, the page is seen and the host has not suspended the game', () => {
  const clock = new PerformanceClock()
  const state = { modal: true, hidden: false, suspended: false }
  const events = new QEVEventEmitter<ScriptingEvents>()
  class Page extends EventTarget {
    get hidden() {
      return state.hidden
    }
  }
  const page = new Page()
  let onContainers = () => {}
  const controller = new PerformancePauseController({
    clock,
    page,
    screens: {
      hasInteractiveModal: () => state.modal,
      watchContainers(listener) {
        onContainers = listener
        return () => {}
      },
    },
    scripting: Object.assign(events, { isExternalPlaybackSuspended: () => state.suspended }),
  })
  const change = (patch: Partial<typeof state>) => {
    Object.assign(state, patch)
    onContainers()
    page.dispatchEvent(new Event('visibilitychange'))
    events.emit('external-playback-suspended', state.suspended)
    return clock.isPaused()
  }

  controller.activate()
  expect(clock.isPaused()).toBe(true)
  expect(
    [{ hidden: true }, { modal: false }, { hidden: false }, { suspended: true }, { suspended: false }].map(change),
  ).toEqual([true, true, false, true, false])
  change({ suspended: true })
  clock.pause('somebody else')
  controller.deactivate()
  expect(clock.getPauseReasons()).toEqual(['somebody else'])
  expect(change({ modal: true })).toBe(true)
  expect(clock.getPauseReasons()).toEqual(['somebody else'])
})
