import { clipOf } from '@engine/testing/fixtures/clips'
import { muteConsole } from '@engine/testing/probes/console'
import { createClipStage } from '@engine/testing/rigs/clip-stage'
import { QEVEngineSubSystem } from '@engine/types/engine'
import { expect, test, vi } from 'vitest'

const FADES = { fadeInDuration: 10, fadeOutDuration: 20 }
const sound = (time: number, duration: number) => ({ type: 'audioCue', time, duration, uri: 'a.ogg', ...FADES })
const snow = (time: number, duration: number) => ({
  type: 'particleCue',
  time,
  duration,
  textureUri: 's.png',
  ...FADES,
})
const [PLAY, STOP] = ['play BGM clip:e0 10', 'stop BGM clip:e0 20']
const [CREATE, DESTROY] = ['create clip:particle:e0 10', 'destroy clip:particle:e0 20']

test.each([
  [
    'a cue runs once in each cycle',
    snow(250, 500),
    { loop: 1 },
    { 300: [CREATE], 800: [DESTROY], 1300: [CREATE], 2000: [DESTROY] },
  ],
  ['a cue inside one frame is stopped after its start', snow(100, 50), {}, { 500: [CREATE, DESTROY] }],
  [
    'a frame on the end of a cycle begins the next',
    sound(0, 100),
    { loop: 1 },
    { 200: [PLAY, STOP], 1000: [PLAY], 1050: [] },
  ],
  ['the end of the clip begins none', sound(0, 1000), {}, { 0: [PLAY], 1000: [STOP] }],
  [
    'a cue that lasts to the end ends despite rounding',
    sound(0.3, 1000),
    { loop: 2 },
    { 2500: [PLAY, PLAY], 3000: [STOP] },
  ],
  ['hidden time is not made up for', sound(100, 100), { loop: Infinity }, { 600000: [PLAY, STOP] }],
  [
    'the stop of one cycle spares the start of the next',
    sound(100, 500),
    { loop: 1 },
    { 1200: [PLAY, PLAY], 1700: [STOP] },
  ],
  ['a late start fires what lies exactly there', snow(400, 100), { startMs: 400 }, { 0: [CREATE] }],
  ['a late start joins a sound under way', sound(200, 500), { startMs: 400 }, { 0: ['play BGM clip:e0 0 from 200'] }],
  [
    'a prepared start has its particles',
    snow(400, 100),
    { startMs: 400, startStatePrepared: true },
    { 0: [], 100: [DESTROY] },
  ],
  ['a prepared start lacks its sounds', sound(400, 100), { startMs: 400, startStatePrepared: true }, { 0: [PLAY] }],
])('%s', async (_, cue, options, cuesByTime) => {
  const { play, frameAfter, takeCues } = await createClipStage()
  play(clipOf(cue), options)
  let nowMs = 0
  for (const [time, expected] of Object.entries(cuesByTime)) {
    await frameAfter(Number(time) - nowMs)
    nowMs = Number(time)
    expect(takeCues(), `at ${time} ms`).toEqual(expected)
  }
})

test('cancelling a loop in a later cycle takes its sound and particles away at once', async () => {
  const { play, frameAfter, takeCues, clips } = await createClipStage()
  play(clipOf({ ...sound(0, 1000), soundType: 'SE', soundId: 'bell' }, snow(0, 1000)), { loop: Infinity })
  await frameAfter(900)
  await frameAfter(200)
  takeCues()
  clips.cancelStageAnimationPlayback('clip')
  expect(takeCues()).toEqual(['stop SE bell 0', 'destroy clip:particle:e1 0'])
})

test('of two clips with a sound of one id, each ends its own when the types differ', async () => {
  const { play, frameAfter, takeCues } = await createClipStage()
  const storm = (soundType: string) => clipOf({ ...sound(0, 500), soundType, soundId: 'storm' })
  play(storm('BGM'), { id: 'music' })
  play(storm('SE'), { id: 'thunder' })
  await frameAfter(0)
  takeCues()
  await frameAfter(500)
  expect(takeCues()).toEqual(['stop BGM storm 20', 'stop SE storm 20'])
})

test('cues that fail or lack their file are logged, and the clip plays to its end', async () => {
  const { engine, play, frameAfter } = await createClipStage()
  const warn = muteConsole('warn')
  const failing = () => Promise.reject(new Error('lost'))
  vi.spyOn(engine.getSubSystem(QEVEngineSubSystem.SoundSystem), 'play').mockImplementation(failing)
  vi.spyOn(engine.getSubSystem(QEVEngineSubSystem.SceneSystem), 'changeScene').mockImplementation(failing)
  const effects = engine.getSubSystem(QEVEngineSubSystem.EffectSystem)
  Object.assign(effects, { createParticleEffect: failing, destroyEffect: failing })
  const street = { type: 'sceneCue', sceneId: 'street', layers: [{ uri: 'sky.png' }] }
  const playback = play(clipOf(sound(0, 10), snow(0, 10), street, { ...sound(0, 10), uri: '' }))
  await frameAfter(1000)
  expect(playback.hasEnded).toBe(true)
  const logged = warn.mock.calls.join()
  for (const text of ['e0 播放失败', 'e1 创建失败', 'e1 移除失败', '场景段切换失败', 'e3 缺少音频资源'])
    expect(logged).toContain(text)
})
