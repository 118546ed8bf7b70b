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
