import { QEVSoundSystem } from '@engine/application/sound/sound-system'
import type { SoundPlayCallback, SoundPlayOptions, SoundTrack } from '@engine/types/sound'
import { onTestFinished, vi } from 'vitest'
import { FAKE_LOAD_MS, FakeAudio } from '../fakes/fake-audio'
import { createTestEngine, type TestEngineOptions } from '../test-engine'

export const THEME: SoundTrack = { type: 'BGM', id: 'bgm', uri: 'theme', loop: true }
export const ENDING: SoundTrack = { type: 'BGM', id: 'bgm', uri: 'ending' }
export const RAIN: SoundTrack = { type: 'SE', id: 'rain', uri: 'rain', loop: true }
export const DOOR: SoundTrack = { type: 'SE', id: 'door', uri: 'door' }
export const LINE: SoundTrack = { type: 'VOCAL', id: 'line', uri: 'line' }

interface Cue extends SoundPlayOptions {
  fadeMs?: number
  callback?: SoundPlayCallback
}

/** The real sound system over the fake library, on a clock that only `pass` moves. */
export function createTestSound(options?: TestEngineOptions) {
  vi.useFakeTimers()
  const audio = new FakeAudio()
  const { engine } = createTestEngine(options)
  const sound = new QEVSoundSystem(engine, audio)
  onTestFinished(() => {
    sound.destroy()
    vi.useRealTimers()
  })

  async function pass(ms = 0): Promise<void> {
    await vi.advanceTimersByTimeAsync(ms)
  }

  /** Registers and plays without waiting, as the story does. */
  function cue(track: SoundTrack, { fadeMs, callback, ...playOptions }: Cue = {}): void {
    sound.loadTrack(track)
    void sound.play(track.type, track.id, fadeMs, callback, playOptions)
  }

  /** Returns at the moment a file that was not loaded yet begins to sound. */
  async function start(track: SoundTrack, details?: Cue): Promise<void> {
    cue(track, details)
    await pass(FAKE_LOAD_MS)
  }

  return { engine, sound, audio, pass, cue, start }
}
