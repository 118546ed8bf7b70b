import { expect, onTestFinished, test, vi } from 'vitest'
import { OpenHowler } from './howler-internals'
import { createHowlerLibrary } from './howler-library'

test('the audio context is made for the first sound, and starts with the volume set before', () => {
  const setGain = vi.fn()
  const AudioContext = vi.fn(function context() {
    return { currentTime: 0, createGain: () => ({ gain: { setValueAtTime: setGain }, connect() {} }) }
  })
  vi.stubGlobal('AudioContext', AudioContext)
  const before = { ctx: OpenHowler.ctx, usingWebAudio: OpenHowler.usingWebAudio }
  onTestFinished(() => void Object.assign(OpenHowler, before, { _volume: 1 }))
  Object.assign(OpenHowler, { ctx: null, usingWebAudio: true })

  const library = createHowlerLibrary()
  library.setGlobalVolume(0.3)
  expect(AudioContext).not.toHaveBeenCalled()
  library.getContext()
  expect(setGain).toHaveBeenCalledExactlyOnceWith(0.3, 0)
})

test.each([
  ['a mouse', 0, ['pointerdown active', 'pointerup active', 'pointerdown active'], [true, false, false]],
  [
    'a finger, which counts when it lifts',
    0,
    ['pointerdown', 'pointerup active', 'pointerdown active'],
    [true, false, false],
  ],
  [
    'Escape, which never counts, then a mouse',
    0,
    ['keydown', 'pointerdown active', 'keydown active'],
    [true, true, false],
  ],
  ['a context that has run and is asleep', 40, ['pointerdown active', 'pointerup active'], [false, false]],
])('sound was blocked only before the first press that allows it: %s', (_, currentTime, events, expected) => {
  const page = new EventTarget()
  const userActivation = { hasBeenActive: false }
  vi.stubGlobal('window', page)
  vi.stubGlobal('navigator', { userActivation })
  const before = OpenHowler.ctx
  onTestFinished(() => void Object.assign(OpenHowler, { ctx: before }))
  Object.assign(OpenHowler, { ctx: { state: 'suspended', currentTime, resume: async () => {} } })

  const blocked: boolean[] = []
  createHowlerLibrary().unlockOnGestures((wasBlocked) => blocked.push(wasBlocked))
  for (const event of events) {
    const [type = '', activation] = event.split(' ')
    userActivation.hasBeenActive = activation !== undefined
    page.dispatchEvent(new Event(type))
  }
  expect(blocked).toEqual(expected)
})

test.each(['suspended', 'interrupted'])('a press wakes an audio context that is %s', (state) => {
  const page = new EventTarget()
  vi.stubGlobal('window', page)
  const before = OpenHowler.ctx
  onTestFinished(() => void Object.assign(OpenHowler, { ctx: before }))
  const resume = vi.fn(async () => {})
  Object.assign(OpenHowler, { ctx: { state, currentTime: 40, resume } })

  createHowlerLibrary().unlockOnGestures(() => {})
  page.dispatchEvent(new Event('pointerdown'))
  expect(resume).toHaveBeenCalled()
})
