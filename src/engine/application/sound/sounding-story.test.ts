/*
 * Plays one scripted story through QEVSoundSystem on a fake audio library and compares what is
 * heard at each line with a table. One test saves at each line of a running story and loads the
 * save into a second engine; the other seeks forward between pairs of lines. Both run on fake
 * timers, so fades and sound endings happen only when a test advances the clock.
 */
import { OPAdjustVolume } from '@engine/scripting/operations/sound/adjust-volume'
import { OPPlaySound } from '@engine/scripting/operations/sound/play-sound'
import { OPStopSound } from '@engine/scripting/operations/sound/stop-sound'
import { FAKE_DURATION_MS, FakeAudio } from '@engine/testing/fakes/fake-audio'
import { createStoryGame, line } from '@engine/testing/rigs/story-game'
import { DOOR, ENDING, RAIN, THEME } from '@engine/testing/rigs/test-sound'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { QEVSoundSystem } from './sound-system'

/** Longer than every fade of the story. */
const REST_MS = 1000

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const MUSIC = { type: 'BGM', id: 'bgm' } as const
/**
 * Built anew for each run. With the theme played at 0.8 and its type later set to 0.5, 0.8 × 0.5 =
 * 0.4 is what should be heard from "Indoors." on.
 */
const story = () => [
  line('Silence.'),
  new OPPlaySound({ ...THEME, volume: 0.8, fadeDuration: 300 }),
  new OPPlaySound(RAIN),
  line('Rain.'),
  new OPAdjustVolume({ ...MUSIC, scope: 'type', volume: 0.5, fadeDuration: 300 }),
  new OPAdjustVolume({ type: 'SE', id: 'rain', scope: 'track', volume: 0.3, fadeDuration: 300 }),
  line('Indoors.'),
  new OPStopSound({ ...MUSIC, action: 'pause' }),
  line('A hush.'),
  new OPStopSound({ ...MUSIC, action: 'resume' }),
  new OPStopSound({ type: 'SE', id: 'rain', fadeDuration: 300 }),
  line('It clears.'),
  new OPPlaySound(DOOR),
  new OPPlaySound({ ...ENDING, loop: true }),
  line('Farewell.'),
]

/** Each line's place in the story, and what lasts there. */
const PLACES: [number, Record<string, number>][] = [
  [0, {}],
  [3, { theme: 0.8, rain: 1 }],
  [6, { theme: 0.4, rain: 0.3 }],
  [8, { rain: 0.3 }],
  [11, { theme: 0.4 }],
  [14, { ending: 0.5 }],
]

async function launch() {
  const audio = new FakeAudio()
  const { engine, save } = createStoryGame({ SoundSystem: (owner) => new QEVSoundSystem(owner, audio) })
  // The action has already been started when its promise arrives here. It is not awaited, because
  // it may need the clock that only the next line moves.
  async function hearAfter(_action: unknown, ms = REST_MS) {
    await vi.advanceTimersByTimeAsync(ms)
    return audio.heard()
  }
  await hearAfter(engine.run(story()))
  return { engine, audio, save, hearAfter }
}

test('every save loads to the sounds that were heard there, each started once, and plays on as before', async () => {
  const played = await launch()
  const loading = await launch()
  const outlastingEffects = FAKE_DURATION_MS + REST_MS
  for (const [place, [, heard]] of PLACES.entries()) {
    expect(played.audio.heard()).toEqual(heard)
    // Players made before this load are cut off below, so a sound that was started twice, or one
    // started needlessly, shows up in the list.
    const earlierPlayers = loading.audio.players.length
    expect(await loading.hearAfter(loading.engine.reloadFromArchive(await played.save()))).toEqual(heard)
    expect(loading.audio.players.slice(earlierPlayers).map(({ starts }) => starts)).toEqual(
      Object.keys(heard).map(() => 1),
    )
    const next = PLACES[place + 1]?.[1]
    if (!next) break
    void played.engine.continue()
    // The clock is shared, so this one advance also carries the `played` engine to its next line.
    expect(await loading.hearAfter(loading.engine.continue(), outlastingEffects)).toEqual(next)
  }
})

test('a forward seek from any line to any later one lands on its sounds', async () => {
  for (const [from] of PLACES) {
    for (const [to, heard] of PLACES.filter(([index]) => index > from)) {
      const { engine, hearAfter } = await launch()
      if (from > 0) await hearAfter(engine.seekTo(from))
      expect(await hearAfter(engine.seekTo(to)), `from ${from} to ${to}`).toEqual(heard)
    }
  }
})
