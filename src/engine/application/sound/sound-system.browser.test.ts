/*
 * Runs a real `QEVSoundSystem` on the browser's own audio and judges it mainly by the loudness
 * that reaches the speakers, with generated tones as input. `setUp` builds a new system for a test
 * and returns its helpers: `cue` loads and plays a track while its events gather in `reports`, and
 * `hear` polls until the measured level fits. The Howler state and audio context underneath are
 * shared between tests, so the master volume and a suspended context have to be put back. The blip
 * tests at the end count oscillators under a fixed clock where loudness would say too little.
 */
import { sleep } from '@engine/base/signals'
import { fake } from '@engine/testing/fakes/fake'
import { listenToSpeakers, toneAddress } from '@engine/testing/probes/speakers'
import { createTestEngine } from '@engine/testing/test-engine'
import type { AuthorAudioBaseGains, DialogueVoiceBlipConfig, SoundPlayEvent, SoundTrack } from '@engine/types/sound'
import { expect, onTestFinished, test, vi } from 'vitest'
import { OpenHowler } from './library/howler-internals'
import { createHowlerLibrary } from './library/howler-library'
import { HowlerPlayer } from './library/howler-player'
import { QEVSoundSystem } from './sound-system'

/**
 * At this interval a fade of 2000 ms gets up to a hundred looks, which is how `hearBetween` can
 * catch it halfway.
 */
const PATIENCE = { timeout: 15_000, interval: 20 }

function setUp(authorAudioBaseGains: Partial<AuthorAudioBaseGains> = {}) {
  const speakers = listenToSpeakers()
  // `getURL` hands the address back unchanged, so the generated tones reach the player exactly as
  // the test wrote them.
  const { engine } = createTestEngine({
    config: { authorAudioBaseGains },
    parts: { AssetsServerSystem: () => fake({ getURL: (uri) => uri }) },
  })
  const sound = new QEVSoundSystem(engine, createHowlerLibrary())
  // The volume goes back to 1 while the system still works, because the library's volume is global
  // and would carry over into the next test.
  onTestFinished(() => {
    sound.setMasterVolume(1)
    sound.destroy()
  })
  const reports: SoundPlayEvent[] = []
  function cue(track: SoundTrack, fadeMs?: number): void {
    sound.loadTrack(track)
    // The promise can be dropped because `play` attaches its own catch; what a test wants to know
    // about the outcome it reads from `reports`.
    void sound.play(track.type, track.id, fadeMs, (event) => reports.push(event))
  }
  // A match within 0.015 at a single poll is enough, so this proves that a level was reached, not
  // that it lasts.
  const hear = (level: number) => expect.poll(() => Math.abs(speakers.level() - level), PATIENCE).toBeLessThan(0.015)
  const hearBetween = (low: number, high: number) =>
    expect.poll(speakers.level, PATIENCE).toSatisfy((level: number) => level > low && level < high)
  return { sound, speakers, reports, cue, hear, hearBetween }
}

/** Media elements that were told to play, which is the only way to reach them. */
function watchMediaElements() {
  // The spy's contexts are the `this` values of its calls, hence the elements themselves. The
  // returned function searches them anew at every call, so it follows a change from one element to
  // another.
  const play = vi.spyOn(HTMLMediaElement.prototype, 'play')
  return () =>
    play.mock.contexts
      .filter((element) => element instanceof HTMLMediaElement)
      .find(({ paused, src }) => src && !paused)
}

const music = (seconds: number, loop: boolean): SoundTrack => ({
  type: 'BGM',
  id: 'bgm',
  uri: toneAddress(seconds),
  loop,
})

test('looping music fades in, outlasts its file, pauses, resumes and fades out', async () => {
  const { sound, reports, cue, hear, hearBetween } = setUp()
  // The fade lasts four times as long as the file, so full volume can be reached only if the loop
  // carries on through several passes.
  cue(music(0.5, true), 2000)
  await hearBetween(0.1, 0.8)
  await hear(1)
  // Several passes have ended by now, yet the callback has been told of one end only.
  expect(reports).toEqual(['end'])
  await sound.pause('BGM', 'bgm')
  await hear(0)
  await sound.resume('BGM', 'bgm')
  await hear(1)
  sound.stop('BGM', 'bgm', 2000)
  await hearBetween(0.2, 0.9)
  await hear(0)
  await expect.poll(() => sound.isSoundPlaying('BGM', 'bgm'), PATIENCE).toBe(false)
  // There is no new `loadTrack` here: a track that was stopped must still be playable by its type
  // and id.
  await sound.play('BGM', 'bgm')
  await hear(1)
})

/** Spends most of every frame in script, as the drawing of a full stage does. */
function keepPageBusy(): void {
  let frame = requestAnimationFrame(function draw() {
    // Blocking for 15 ms leaves under 2 ms of a frame at 60 Hz, so a fade that depends on timers
    // in the page would advance in visible jumps.
    const until = performance.now() + 15
    while (performance.now() < until);
    frame = requestAnimationFrame(draw)
  })
  // `frame` is reassigned on every draw, so this cancels the request that is pending at the end
  // and not the first one.
  onTestFinished(() => cancelAnimationFrame(frame))
}

test('music falls evenly to silence while the page draws', async () => {
  const { sound, speakers, cue, hear } = setUp()
  cue(music(0.5, true))
  await hear(1)
  keepPageBusy()
  sound.stop('BGM', 'bgm', 2000)
  await expect.poll(() => sound.isSoundPlaying('BGM', 'bgm'), PATIENCE).toBe(false)
  const levels = speakers.recentLevels(OpenHowler.ctx)
  // `slice(1)` shifts the indexes by one, so `levels[index]` is the level just before `level`.
  // Levels of 0.50 and 0.49 give a step of 0.01.
  const steps = levels.slice(1).map((level, index) => Math.abs(level - (levels[index] ?? 0)))
  // The record has to begin while the fade is still audible; a record of pure silence would pass
  // the check on steps without proving anything.
  expect(levels[0]).toBeGreaterThan(0.1)
  expect(Math.max(...steps)).toBeLessThan(0.02)
})

test('music that already stands still stops with a fade also while the audio device sleeps', async () => {
  const { sound, cue, hear } = setUp()
  cue(music(0.5, true))
  await hear(1)
  sound.stop('BGM', 'bgm')
  // The clock of a suspended context stands still, so a fade that waits for audio time would never
  // finish. The stop must be reported all the same.
  await OpenHowler.ctx.suspend()
  onTestFinished(() => OpenHowler.ctx.resume())
  const stopped = vi.fn()
  // The listener is added after the first stop, so the call awaited below belongs to the stop with
  // a fade.
  sound.on('sound-track-play-stop', { callback: stopped })
  sound.stop('BGM', 'bgm', 50)
  await expect.poll(() => stopped.mock.calls.length, PATIENCE).toBe(1)
})

test('a loop that is paused while the page is too busy to notice the end of a pass resumes', async () => {
  const { sound, cue, hear } = setUp()
  cue(music(0.2, true))
  await hear(1)
  // 0.3 seconds outlast a pass of 0.2, so at least one pass ends while this loop keeps handlers
  // and timers from running. The pause then meets a position that the page has not caught up with.
  const busyUntil = OpenHowler.ctx.currentTime + 0.3
  while (OpenHowler.ctx.currentTime < busyUntil);
  await sound.pause('BGM', 'bgm')
  await hear(0)
  await sound.resume('BGM', 'bgm')
  await hear(1)
})

test.each([
  ['BGM', true],
  ['BGM', false],
  ['BGS', true],
  ['SE', false],
  ['VOCAL', false],
] as const)('five volumes make one loudness, and muting silences it: %s, loop %s', async (type, loop) => {
  const { sound, cue, hear } = setUp({ bgm: 2, se: 2, vocal: 2 })
  sound.adjustAllVolumnByType(type, 0.8)
  cue({ ...music(30, loop), type, volume: 0.75 })
  // The author gain of 2, the type volume of 0.8 and the track volume of 0.75 multiply to 1.2.
  // Halving the master and the story volume below makes it 0.3. The tone lasts 30 seconds, so a
  // track without a loop does not run out meanwhile.
  await hear(1.2)
  sound.setMasterVolume(0.5)
  sound.adjustStoryVolume({ scope: 'type', type, id: '', volume: 0.5 })
  await hear(0.3)
  sound.muteAll(true)
  await hear(0)
  sound.muteAll(false)
  await hear(0.3)
})

test('music that plays once streams, at the volume of its media element', async () => {
  const playingElement = watchMediaElements()
  const { sound, cue } = setUp({ bgm: 0.5 })
  sound.setMasterVolume(0.5)
  cue({ ...music(30, false), volume: 0.8 }, 200)
  // 0.5 from the author, 0.5 from the master and 0.8 from the track give 0.2, all of it carried by
  // the element's own volume.
  await expect.poll(() => playingElement()?.volume, PATIENCE).toBeCloseTo(0.2)
  sound.muteAll(true)
  expect(playingElement()?.muted).toBe(true)
  sound.muteAll(false)
  await sound.play('BGM', 'bgm', 0, undefined, { skipIfSame: true, startOffset: 20_000 })
  // Left alone, the tone would need 20 seconds to get here, longer than the poll waits, so the
  // position shows that the offset took effect although `skipIfSame` was set.
  await expect.poll(() => sound.getSoundPlayback('BGM', 'bgm')?.positionMs, PATIENCE).toBeGreaterThan(20_000)
  expect(playingElement()?.muted).toBe(false)
})

test('commands that overtake the start of a stream leave it sounding once, or not at all', async () => {
  const { sound, cue, hear } = setUp({ bgm: 1.5 })
  cue(music(30, false))
  await hear(1.5)
  // A media element starts asynchronously, so the commands that follow can arrive before the start
  // has settled. A second copy left sounding would disturb the level of 1.5 or the silence
  // expected below.
  await sound.play('BGM', 'bgm')
  await sound.pause('BGM', 'bgm')
  await hear(0)
  await sound.resume('BGM', 'bgm')
  await sound.pause('BGM', 'bgm')
  await sound.resume('BGM', 'bgm')
  await hear(1.5)
  await sound.play('BGM', 'bgm')
  sound.stop('BGM', 'bgm')
  await expect.poll(() => sound.isSoundPlaying('BGM', 'bgm'), PATIENCE).toBe(false)
  await hear(0)
})

test.each([
  ['its end', () => toneAddress(0.1), 'end'],
  ['a file that is no sound', () => 'data:audio/wav;base64,AAAA', 'loaderror'],
])('a voice reports %s', async (_, address, event) => {
  const { reports, cue } = setUp()
  cue({ type: 'VOCAL', id: 'line', uri: address() })
  await expect.poll(() => reports, PATIENCE).toEqual([event])
})

test('looping music that the browser holds back sounds after the first press', async () => {
  const { speakers, cue, hear } = setUp()
  const context = createHowlerLibrary().getContext()
  if (!context) throw new Error('This browser has no audio context')
  await context.suspend()
  // Howler keeps its own note of the context's state, which has to agree with the real one for the
  // library to see the sound as blocked.
  OpenHowler.state = 'suspended'
  const resume = vi
    .spyOn(context, 'resume')
    .mockImplementation(
      () => new Promise((resolve) => context.addEventListener('statechange', () => resolve(), { once: true })),
    )
  cue(music(0.5, true), 100)
  await expect.poll(() => resume.mock.calls.length, PATIENCE).toBe(1)
  resume.mockRestore()
  // Twice the length of the fade goes by, so silence here means that the sound is held back and
  // not merely still quiet.
  await sleep(200)
  expect(speakers.level()).toBe(0)
  document.body.dispatchEvent(new PointerEvent('pointerdown'))
  await hear(1)
})

test('a stream that the browser refuses is started again at the first press', async () => {
  const refusal = vi
    .spyOn(HTMLMediaElement.prototype, 'play')
    .mockRejectedValue(new DOMException('', 'NotAllowedError'))
  const { reports, cue, hear } = setUp({ bgm: 1.5 })
  cue(music(30, false))
  await expect.poll(() => reports, PATIENCE).toEqual(['playerror'])
  refusal.mockRestore()
  document.body.dispatchEvent(new KeyboardEvent('keydown'))
  await hear(1.5)
})

test.each([true, false])('preloaded music plays without being loaded again: loop %s', async (loop) => {
  const { sound, speakers, cue, hear } = setUp({ bgm: 1.5 })
  const uri = toneAddress(30)
  const track = { ...music(0, loop), uri, volume: 0.5 }
  const session = new AbortController()
  await sound.preloadAudio(uri, session.signal, track)
  expect(speakers.level()).toBe(0)
  // The spy is set after the preload, so it counts just the loads that playing causes.
  const load = vi.spyOn(HowlerPlayer.prototype, 'load')
  cue(track)
  // Aborting the preload after the track was cued must not take the sound away from the player
  // that now uses it.
  session.abort()
  await hear(0.75)
  expect(load).not.toHaveBeenCalled()
})

test('an author gain raised above 1 amplifies the stream that is playing', async () => {
  const { sound, cue, hear } = setUp()
  cue(music(30, false))
  await expect.poll(() => sound.isSoundPlaying('BGM', 'bgm'), PATIENCE).toBe(true)
  // An element's volume cannot exceed 1, so 1.6 has to come from amplification that is added while
  // the stream runs.
  sound.setAuthorAudioBaseGains({ bgm: 1.6 })
  await hear(1.6)
  sound.setAuthorAudioBaseGains({ bgm: 0.4 })
  await hear(0.4)
})

/** Its peak is that of a test tone. */
const BLIP: DialogueVoiceBlipConfig = {
  preset: 'custom',
  custom: {
    waveform: 'sine',
    baseFrequencyHz: 800,
    pitchRangeSemitones: 0,
    durationMs: 120,
    volume: 71.4,
    minIntervalMs: 120,
  },
}

test('blips sound at the volumes of voices', async () => {
  const { sound, speakers } = setUp()
  let glyphIndex = 0
  async function hearBlips(level: number): Promise<void> {
    // A blip is short and its level varies, so the peak over many polls is compared. Most polls
    // fall within the 120 ms interval and add no blip.
    let loudest = 0
    await expect
      .poll(() => {
        sound.playDialogueVoiceBlip(BLIP, { glyph: '海', glyphIndex: glyphIndex++, lineId: 'line' })
        loudest = Math.max(loudest, speakers.level())
        return loudest
      }, PATIENCE)
      .toBeGreaterThan(level * 0.9)
    expect(loudest).toBeLessThan(level * 1.02)
  }
  sound.setMasterVolume(0.5)
  sound.adjustAllVolumnByType('VOCAL', 0.8)
  sound.adjustStoryVolume({ scope: 'type', type: 'VOCAL', id: '', volume: 0.5 })
  // 0.5 × 0.8 × 0.5 gives 0.2, and the vocal gain of 2 then doubles it to 0.4.
  await hearBlips(0.2)
  sound.setAuthorVocalBaseGain(2)
  await hearBlips(0.4)
  sound.muteAll(true)
  await expect.poll(speakers.level, PATIENCE).toBe(0)
  // The new line id gets round the interval, so silence cannot be put down to a blip that was
  // skipped. The 30 ms wait ends well within the blip's 120 ms.
  sound.playDialogueVoiceBlip(BLIP, { glyph: '海', glyphIndex, lineId: 'muted' })
  await sleep(30)
  expect(speakers.level()).toBe(0)
})

/** Shows a glyph at a given time, and returns how many blips are on the graph. */
function setUpBlipCount() {
  const { sound } = setUp()
  const now = vi.spyOn(performance, 'now')
  const started = vi.spyOn(OscillatorNode.prototype, 'start')
  const removed = vi.spyOn(OscillatorNode.prototype, 'disconnect')
  function reveal(atMs: number, lineId = 'line'): number {
    // The clock stays at this time until the next call, which makes the interval exact to the
    // millisecond.
    now.mockReturnValue(atMs)
    sound.playDialogueVoiceBlip(BLIP, { glyph: '海', glyphIndex: atMs, lineId })
    return started.mock.calls.length - removed.mock.calls.length
  }
  return { sound, reveal }
}

test('blips keep their interval, but a new line and a stop start afresh', () => {
  vi.spyOn(BaseAudioContext.prototype, 'state', 'get').mockReturnValue('running')
  const { sound, reveal } = setUpBlipCount()
  // 119 ms is one short of the interval and adds nothing, 120 is enough, and the new line at 121
  // does not wait.
  expect([reveal(0), reveal(119), reveal(120), reveal(121, 'next')]).toEqual([1, 1, 2, 3])
  sound.stopAllSoundsByType('VOCAL')
  // One means that the stop removed the three earlier blips and also forgot the interval, since
  // only a millisecond has passed on the same line.
  expect(reveal(122, 'next')).toBe(1)
})

test('blips do not pile up while the browser holds sound back', () => {
  vi.spyOn(BaseAudioContext.prototype, 'state', 'get').mockReturnValue('suspended')
  const { reveal } = setUpBlipCount()
  // The calls lie 200 ms apart, beyond the interval, so it is the suspended state that keeps the
  // count at one.
  expect([reveal(0), reveal(200), reveal(400)]).toEqual([1, 1, 1])
})
