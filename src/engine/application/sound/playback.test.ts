/*
 * Tests playback through the public sound system, on a fake audio backend and controlled time.
 * Most tests cue or start a track, let time pass, and compare what is heard, by file and volume,
 * with what the commands should have left. Others look at the players and files that remain,
 * because reusing a loaded player, replacing it and unloading it can sound the same. Many cases
 * send a command while an earlier one is still loading, starting, pausing or fading out.
 */
import { FAKE_DURATION_MS, FAKE_LOAD_MS, FakeAudioPlayer } from '@engine/testing/fakes/fake-audio'
import { muteConsole } from '@engine/testing/probes/console'
import { createTestSound, DOOR, ENDING, LINE, RAIN, THEME } from '@engine/testing/rigs/test-sound'
import { QEVEngineSubSystem } from '@engine/types/engine'
import { expect, test, vi } from 'vitest'
import { PLAYER_SETTLE_TIMEOUT_MS } from './settling'
import { MAX_IDLE_SE_PLAYERS } from './sounds'

test('music fades in, pauses where it is, fades out and restarts without loading again', async () => {
  const { sound, audio, pass, cue, start } = createTestSound()
  await start({ ...THEME, volume: 0.8 }, { fadeMs: 1000, fadeFrom: 0.5 })
  await pass(500)
  // The starting level is a share of the track's volume: the fade runs from 0.4 to 0.8 and is at
  // 0.6 halfway.
  expect(audio.heard()).toEqual({ theme: 0.6 })

  await sound.pause('BGM', 'bgm')
  await pass(3000)
  expect(audio.heard()).toEqual({})
  await sound.resume('BGM', 'bgm')
  // The 3000 ms spent paused do not count, so the position is still that of the 500 ms played
  // before.
  expect(sound.getSoundPlayback('BGM', 'bgm')).toEqual({ uri: 'theme', positionMs: 500 })

  sound.stop('BGM', 'bgm', 1000)
  await pass(250)
  sound.adjustAllVolumnByType('BGM', 1)
  await pass(250)
  // Halfway through the fade-out from 0.8. The volume change made in between must not lift a sound
  // that is on its way out.
  expect(audio.heard()).toEqual({ theme: 0.4 })
  await pass(500)
  expect(sound.isTypeOfSoundPlaying('BGM')).toBe(false)

  cue(THEME)
  await pass()
  expect(audio.heard()).toEqual({ theme: 1 })
  // The restart reuses the loaded player; a second entry here would mean that the file had been
  // loaded again.
  expect(audio.players).toHaveLength(1)
})

// The last column is the position right after the second play. The music has run for 2000 ms by
// then, which only plain skipIfSame keeps.
test.each([
  ['restarts', THEME, {}, 0],
  ['runs on with skipIfSame', THEME, { skipIfSame: true }, 2000],
  ['is moved to an offset of 0 with skipIfSame', THEME, { skipIfSame: true, startOffset: 0 }, 0],
  ['wraps an offset in a loop', THEME, { startOffset: FAKE_DURATION_MS + 300 }, 300],
])('the same file played during its fade-out %s', async (_, track, options, positionMs) => {
  const { sound, audio, pass, cue, start } = createTestSound()
  await start(track)
  await pass(1900)
  sound.stop('BGM', 'bgm', 500)
  await pass(100)
  cue({ ...track, volume: 0.5 }, options)
  // Longer than the 400 ms left of the fade-out, so a stop that was not cancelled would have
  // silenced the music by now.
  await pass(1000)
  expect(audio.heard()).toEqual({ theme: 0.5 })
  expect(audio.player('theme').positionMs).toBe(positionMs + 1000)
})

test.each(['fading out', 'starting'])('music kept by skipIfSame while %s is over at its end', async (moment) => {
  const { sound, audio, pass, cue, start } = createTestSound()
  audio.startDelayMs = moment === 'starting' ? 100 : 0
  await start(ENDING)
  if (moment === 'fading out') sound.stop('BGM', 'bgm', 500)
  cue(ENDING, { skipIfSame: true })
  await pass(1000)
  expect(audio.heard()).toEqual({ ending: 1 })
  await pass(FAKE_DURATION_MS)
  // Music whose end went unnoticed would still count as playing, and this pair of commands would
  // bring it back.
  await sound.pause('BGM', 'bgm')
  await sound.resume('BGM', 'bgm')
  await pass(1000)
  expect(audio.heard()).toEqual({})
})

test('skipIfSame resumes a paused file, and another file replaces it', async () => {
  const { sound, audio, pass, cue, start } = createTestSound()
  await start(THEME)
  await pass(700)
  await sound.pause('BGM', 'bgm')
  cue(THEME, { skipIfSame: true })
  await pass()
  expect(sound.getSoundPlayback('BGM', 'bgm')?.positionMs).toBe(700)
  await start(ENDING, { skipIfSame: true })
  // Both tracks share one sound id, so the second file takes the place of the first, which must be
  // unloaded.
  expect(audio.loadedFiles()).toEqual(['ending'])
  expect(audio.players.map(({ streaming }) => streaming)).toEqual([false, true])
})

test.each([
  ['music', 'play', { theme: 1 }, ['theme']],
  ['music', 'stop', {}, ['theme']],
  ['a voice', 'stop', {}, []],
  ['music', 'stop play', { theme: 1 }, ['theme']],
  ['music', 'pause', {}, ['theme']],
  ['music', 'pause resume', { theme: 1 }, ['theme']],
])('%s told to %s while it loads', async (kind, commands, heard, loaded) => {
  const { sound, audio, pass, cue } = createTestSound()
  const track = kind === 'music' ? THEME : LINE
  cue(track)
  // The commands are sent in this fixed order whatever the order of the words in the table, so a
  // row can only combine them this way round.
  for (const command of ['stop', 'pause', 'resume', 'play'] as const) {
    if (commands.includes(command)) void sound[command](track.type, track.id)
  }
  await pass(FAKE_LOAD_MS)
  expect(audio.heard()).toEqual(heard)
  expect(audio.loadedFiles()).toEqual(loaded)
  // Exactly one player exists in every row. It starts once if something is heard and not at all
  // otherwise, so a cancelled start does not even run silently.
  expect(audio.players.map(({ starts }) => starts)).toEqual([Object.keys(heard).length])
})

test('a slow start counts towards the fade-in; one that is stopped or replayed meanwhile is never heard', async () => {
  const { sound, audio, pass, cue, start } = createTestSound()
  audio.startDelayMs = 390
  await start(THEME, { fadeMs: 1000 })
  await pass(500)
  // The fade is timed from the command, not from the first sound: counting only the 110 ms after
  // the slow start would give about 0.11.
  expect(audio.heard()).toEqual({ theme: 0.5 })

  cue(THEME)
  await pass(100)
  sound.stop('BGM', 'bgm')
  await pass(295)
  // 395 ms after the cue the start of 390 ms has come through although it was stopped. It runs at
  // volume 0 until the player is stopped for good.
  expect(audio.heard()).toEqual({ theme: 0 })
  await pass(100)
  expect(audio.heard()).toEqual({})

  cue(THEME)
  await pass(100)
  cue(THEME, { startOffset: 5000 })
  await pass(1000)
  expect(audio.heard()).toEqual({ theme: 1 })
  // The exact position depends on when the first start is found to have settled, so only the
  // offset is checked as a lower bound.
  expect(audio.player('theme').positionMs).toBeGreaterThan(5000)
})

test('a start that hangs stops being polled, and has its full volume when it comes', async () => {
  const warn = muteConsole('warn')
  const { audio, pass, cue, start } = createTestSound()
  // The start takes three times as long as the wait for it, so the wait runs out well before any
  // sound comes.
  audio.startDelayMs = 3 * PLAYER_SETTLE_TIMEOUT_MS
  await start(THEME, { fadeMs: 1000 })
  cue(THEME)
  await pass(2 * PLAYER_SETTLE_TIMEOUT_MS)
  expect(warn).toHaveBeenCalledOnce()
  expect(vi.getTimerCount()).toBe(1)
  await pass(PLAYER_SETTLE_TIMEOUT_MS)
  // The second play gave up waiting, so the first start stands in for it. Its fade-in had left the
  // volume at 0, and the time-out has to restore it.
  expect(audio.heard()).toEqual({ theme: 1 })
})

test.each([
  ['ends', LINE, undefined, 'end'],
  ['loops', { ...LINE, loop: true }, undefined, 'end'],
  ['is stopped', LINE, 1000, 'stop'],
  ['is stopped while loading', LINE, 0, 'stop'],
  ['is missing', { ...LINE, uri: 'missing' }, undefined, 'loaderror'],
])('a voice that %s reports once', async (_, track, stopAfterMs, event) => {
  muteConsole('error')
  const { sound, audio, pass, cue } = createTestSound()
  const callback = vi.fn()
  cue(track, { callback })
  if (stopAfterMs !== undefined) setTimeout(() => sound.stop('VOCAL', 'line'), stopAfterMs)
  // Long enough for a looping voice to pass its end more than once, while the callback may still
  // be called only once.
  await pass(3 * FAKE_DURATION_MS)
  expect(callback.mock.calls).toEqual([[event, 'line']])
  expect(audio.loadedFiles()).toEqual(track.loop ? ['line'] : [])
  // This is about the registration, not the audio: it holds even in the rows where the file has
  // been unloaded.
  expect(sound.hasLoaded('VOCAL', 'line')).toBe(true)
})

test('the late stop of a replaced voice is not taken for the end of its successor', async () => {
  const { sound, start } = createTestSound()
  const callback = vi.fn()
  await start(LINE, { callback })
  sound.stop('VOCAL', 'line')
  await start(LINE, { callback })
  // Neither voice reports here: the first was replaced before its stop came through, and the
  // second is still playing.
  expect(callback).not.toHaveBeenCalled()
})

test('an unregistered track fails for those who wait and is only logged for those who do not', async () => {
  const error = muteConsole('error')
  const { sound, pass } = createTestSound()
  void sound.play('SE', 'ghost')
  await pass()
  expect(error.mock.calls).toEqual([['❌ [音频系统] 音轨 ghost 未找到']])
  // The same failure reaches a caller who awaits the play as a rejection, whereas the call above,
  // which nobody awaited, ended up in the log.
  await expect(sound.play('SE', 'ghost')).rejects.toThrow('音轨 ghost 未找到')
  expect(() => sound.loadTrack({ type: 'SE', id: '' })).toThrow('音轨ID为空')
})

test.each([
  ['starts at the first press', false, { ending: 1 }],
  ['stays off when the story stopped it before', true, {}],
])('music that the browser refused %s', async (_, stopped, heard) => {
  muteConsole('error')
  const { sound, audio, pass, start } = createTestSound()
  audio.refusesStreams = true
  await start(ENDING)
  await pass(10)
  if (stopped) sound.stop('BGM', 'bgm')
  audio.press()
  // The second press must neither start the music again nor revive music that was stopped.
  audio.press()
  await pass()
  expect(audio.heard()).toEqual(heard)
})

test('of the sounds that the browser has held back, the first press lets out all but the effects', async () => {
  const { audio, pass, cue, start } = createTestSound()
  audio.startDelayMs = 1000
  for (const track of [THEME, RAIN, LINE]) cue(track)
  await start(DOOR)
  audio.press()
  await pass(2000)
  // All four were held back, but the door is missing: an effect that comes out late would no
  // longer fit its moment.
  expect(audio.heard()).toEqual({ theme: 1, rain: 1, line: 1 })
})

test('an effect that a press has caused sounds, however many presses come while the audio device wakes', async () => {
  const { audio, pass, start } = createTestSound()
  audio.startDelayMs = 500
  // The press comes before the effect this time, so the effect counts as caused by it and the
  // later press must not discard it.
  audio.press()
  await start(DOOR)
  audio.press()
  await pass(500)
  expect(audio.heard()).toEqual({ door: 1 })
})

test.each([false, true])(
  'a stream that breaks off is loaded afresh by the next play: preloaded %s',
  async (preloaded) => {
    muteConsole('error')
    const { sound, audio, start } = createTestSound()
    if (preloaded) void sound.preloadAudio('ending', new AbortController().signal, ENDING)
    await start(ENDING)
    audio.player('ending').breakOff()
    await start(ENDING, { skipIfSame: true })
    // skipIfSame must not settle for the broken player: it stays silent and a second one is made
    // for the same file.
    expect(audio.players.map(({ playing }) => playing)).toEqual([false, true])
  },
)

test('only the newest ended effects stay loaded', async () => {
  const { audio, pass, start } = createTestSound()
  // Starts one effect more than may stay loaded, so exactly one has to go, and that is the first,
  // door0.
  for (let n = 0; n <= MAX_IDLE_SE_PLAYERS; n++) await start({ ...DOOR, id: `door${n}`, uri: `door${n}` })
  await pass(FAKE_DURATION_MS)
  expect(audio.loadedFiles()).toHaveLength(MAX_IDLE_SE_PLAYERS)
  expect(audio.loadedFiles()).not.toContain('door0')
})

test('unloading everything ends what was under way and keeps the settings', async () => {
  const { sound, audio, pass, cue, start } = createTestSound()
  sound.setMasterVolume(0.5)
  sound.adjustStoryVolume({ scope: 'type', type: 'BGM', id: '', volume: 0.1 })
  await start(THEME)
  sound.stop('BGM', 'bgm', 1000)
  sound.suspendSoundType('BGM')
  cue(DOOR)
  sound.stopAndUnloadAll()
  expect(sound.hasLoaded('SE', 'door')).toBe(false)
  await start(THEME)
  await pass(2000)
  // The master volume of 0.5 survives, while the story volume of 0.1 and the suspension are gone.
  // The 2000 ms also outlast the old fade-out, which must not stop the new play.
  expect(audio.heard()).toEqual({ theme: 0.5 })
})

test('stopping a type takes its paused sounds too and leaves the other types, as the inspection shows', async () => {
  const { sound, start } = createTestSound()
  await start({ ...THEME, volume: 0.5 })
  await start(DOOR)
  await start({ ...DOOR, id: 'paused' })
  await sound.pause('SE', 'paused')
  sound.stopAllSoundsByType('SE')
  // Must have no effect, since stopping the type has also removed the paused entry that a resume
  // would need.
  await sound.resume('SE', 'paused')
  const stopped = { ...DOOR, playing: false, loaded: false, loop: false, authorVolume: 1 }
  expect(sound.getInspectionSnapshot()).toEqual({
    muted: false,
    tracks: [
      { ...THEME, playing: true, loaded: true, authorVolume: 0.5, playerVolume: 0.5 },
      stopped,
      { ...stopped, id: 'paused' },
    ],
  })
})

test('skip mode loads no voice but that of the line on which it comes to rest', async () => {
  const { engine, sound, audio, pass, cue } = createTestSound()
  vi.spyOn(engine.getSubSystem(QEVEngineSubSystem.ScriptingSystem), 'isInSkipMode').mockReturnValue(true)
  const loads = vi.spyOn(FakeAudioPlayer.prototype, 'load')
  const ended = vi.fn()
  for (const id of ['first', 'second', 'third']) {
    sound.stopAllSoundsByType('VOCAL')
    cue({ ...LINE, id, uri: id }, { callback: (event) => ended(id, event) })
    // Each line gives way to the next after 50 ms, too soon for its voice to be loaded.
    await pass(50)
  }
  expect(ended.mock.calls).toEqual([
    ['first', 'stop'],
    ['second', 'stop'],
  ])
  // The skipped voices still reported their stop, so whoever waits for them is released without
  // any file being fetched.
  expect(loads).not.toHaveBeenCalled()
  await pass(1000)
  expect(audio.heard()).toEqual({ third: 1 })
  expect(loads).toHaveBeenCalledOnce()
})

test('what is fetched ahead waits no longer for a voice whose line is over', async () => {
  const { engine, sound, pass, cue } = createTestSound()
  const waits: string[] = []
  const assets = engine.getSubSystem(QEVEngineSubSystem.AssetsServerSystem)
  assets.giveWayTo = (voice) => void voice.then(() => waits.push('over'))
  // The voice never finishes loading, so only the stop can end the wait that is handed to the
  // assets system.
  vi.spyOn(FakeAudioPlayer.prototype, 'load').mockImplementation(() => {})
  cue(LINE)
  await pass(1000)
  expect(waits).toEqual([])
  sound.stop('VOCAL', 'line')
  await pass()
  expect(waits).toEqual(['over'])
})
