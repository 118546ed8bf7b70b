import { QEVSoundSystem } from '@engine/application/sound/sound-system'
import { FakeAudio } from '@engine/testing/fakes/fake-audio'
import { fileOf, installFakeVideos } from '@engine/testing/fakes/fake-videos'
import { muteConsole } from '@engine/testing/probes/console'
import { createTestEngine } from '@engine/testing/test-engine'
import type { MixVideoOptions } from '@engine/types/effects'
import { QEVEngineSubSystem } from '@engine/types/engine'
import { expect, onTestFinished, test, vi } from 'vitest'
import { QEVEffectSystem } from '../effect-system'

const START_MS = 250

function showPage(isShown: boolean): void {
  vi.spyOn(document, 'hidden', 'get').mockReturnValue(!isShown)
  document.dispatchEvent(new Event('visibilitychange'))
}

const pass = (ms = START_MS) => vi.advanceTimersByTimeAsync(ms)
const elements = () => [...document.querySelectorAll('video')]
const files = () => elements().map(fileOf)
const seen = () => elements().flatMap((video) => (video.parentElement?.style.opacity === '1' ? fileOf(video) : []))

function element(file: string): HTMLVideoElement {
  const video = elements().find((other) => fileOf(other) === file)
  if (!video) throw new Error(`${file} is not in the page.`)
  return video
}

function setUp() {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  document.body.innerHTML = '<div id="game-view"><div class="layer-container scene"></div></div>'
  const media = installFakeVideos()
  const { engine } = createTestEngine({
    parts: {
      EffectSystem: (owner) => new QEVEffectSystem(owner),
      SoundSystem: (owner) => new QEVSoundSystem(owner, new FakeAudio()),
    },
  })
  const effects = engine.getSubSystem(QEVEngineSubSystem.EffectSystem)
  async function show(file: string, options: MixVideoOptions = {}, id = 'film') {
    const returned = vi.fn()
    void effects.createMixVideoEffect(id, file, options).then(returned)
    await pass()
    return returned
  }
  return { engine, effects, media, show, clock: engine.getPerformanceClock() }
}

test.each([
  ['background', 'layer-container scene', '', '', 'translate(5px, 0px) scale(2)'],
  ['foreground', '', '30', 'screen', 'translate(5px, 0px) scale(2)'],
  ['overlay', '', '70', 'screen', ''],
] as const)('a blended, camera-bound %s video stands in its place', async (layer, host, zIndex, blend, transform) => {
  const { effects, show } = setUp()
  effects.setVideoCameraTransform({ x: 5, y: 0, scale: 2 })
  await show('rain', { layer, cameraBound: true })
  const { parentElement: root, style } = element('rain')
  expect([root?.parentElement?.className, root?.style.zIndex, root?.style.mixBlendMode]).toEqual([host, zIndex, blend])
  expect(style.transform).toBe(transform)
  effects.setVideoCameraTransform({ x: 0, y: 0, scale: 1 })
  expect(style.transform).toBe('')
})

test('a second video of an id waits unseen and silent for its picture, then takes over above the first', async () => {
  const { effects, media, show } = setUp()
  const active = vi.fn()
  effects.onActiveVideoElementChanged((video) => active(video && fileOf(video)))
  await show('first', { mode: 'normal', muted: false })
  const start = media.delay('second')
  await show('second', { mode: 'normal', muted: false, fadeInDuration: 1000 })
  expect([seen(), element('first').muted, element('second').muted]).toEqual([['first'], false, true])

  start()
  await pass()
  expect([seen(), element('first').muted, element('second').muted]).toEqual([['first', 'second'], true, false])
  await pass(1000)
  expect(files()).toEqual(['second'])
  await effects.destroyEffect('film')
  expect(active.mock.calls.flat()).toEqual(['first', 'second', undefined])
})

test.each<[string, () => unknown]>([
  ['视频媒体中断', () => element('second').dispatchEvent(new Event('error'))],
  ['视频启动超时(15000ms)', () => pass(15_000)],
])('a successor that fails with "%s" leaves the first video playing, and the story goes on', async (message, fail) => {
  const { media, show } = setUp()
  const errors = muteConsole('error')
  await show('first')
  media.delay('second')
  const returned = await show('second', { loop: false, waitForFinished: true })
  await fail()
  await pass()
  expect([files(), element('first').paused]).toEqual([['first'], false])
  expect(returned).toHaveBeenCalled()
  expect(errors.mock.calls.map(([line]) => line)).toEqual([`[EffectSystem] ${message}: second`])
})

test.each(['its end', 'the end of the run', 'its removal'])('the wait for a film ends with %s', async (cause) => {
  const { effects, show } = setUp()
  const run = new AbortController()
  const returned = await show('opening', { loop: false, waitForFinished: true, signal: run.signal })
  expect(returned).not.toHaveBeenCalled()
  if (cause === 'its end') element('opening').dispatchEvent(new Event('ended'))
  else if (cause === 'its removal') await effects.destroyEffect('film', 5000)
  else run.abort()
  await pass(0)
  expect(returned).toHaveBeenCalled()
  expect(files()).toEqual(['opening'])
})

test.each(['removed', 'aborted', 'destroyed'])('a video %s while it starts leaves nothing behind', async (cause) => {
  const { effects, media, show } = setUp()
  const run = new AbortController()
  const start = media.delay('late')
  await show('late', { signal: run.signal })
  const video = element('late')
  if (cause === 'removed') await effects.destroyEffect('film', 500)
  else if (cause === 'aborted') run.abort()
  else effects.destroy()
  start()
  await pass(0)
  expect([files(), video.paused, video.hasAttribute('src'), vi.getTimerCount()]).toEqual([[], true, false, 0])
})

test('a blended video fades by its brightness, and removing all at once also takes those that are fading', async () => {
  const { effects, show } = setUp()
  await show('rain')
  await effects.destroyAllMixVideoEffects(800)
  await pass(700)
  expect(element('rain').style.filter).toBe('brightness(0)')
  await effects.destroyAllMixVideoEffects(0)
  expect([files(), vi.getTimerCount()]).toEqual([[], 0])
})

test('a video follows the volume and the mute of the player', async () => {
  const { engine, show } = setUp()
  const sound = engine.getSubSystem(QEVEngineSubSystem.SoundSystem)
  const heard = () => (element('opening').muted ? 0 : element('opening').volume)
  sound.setMasterVolume(0.5)
  await show('opening', { muted: false })
  expect(heard()).toBe(0.5)
  sound.muteAll(true)
  expect(element('opening').muted).toBe(true)
  sound.setMasterVolume(0.2)
  sound.muteAll(false)
  expect(heard()).toBe(0.2)
})

test.each([
  ['a loop that drifted goes to the time of the clock', true, 12_000, 1, 2],
  ['a drift within the tolerance is left', true, 2000, 2.04, 2.04],
  ['a film whose time is over is left', false, 12_000, 1, 1],
])('after a pause of the clock, %s', async (_, loop, playedMs, stoodAt, resumedAt) => {
  const { effects, clock } = setUp()
  const shown = effects.createMixVideoEffect('film', 'film', { loop, waitForPresentedFrame: true })
  void shown.then(() => setTimeout(() => clock.pause('menu'), playedMs))
  await pass(60_000)
  const video = element('film')
  expect(video.paused).toBe(true)
  video.currentTime = stoodAt
  clock.resume('menu')
  await pass(0)
  expect([video.paused, video.currentTime]).toEqual([false, resumedAt])
})

test('the clock resumes neither a video that it did not pause, nor any after a forced release', async () => {
  const { effects, show, clock } = setUp()
  await show('held', {}, 'held')
  expect(effects.pauseMixVideoEffect('held')).toBe(true)
  clock.pause('menu')
  await show('late', {}, 'late')
  const paused = () => elements().map((video) => video.paused)
  expect(paused()).toEqual([true, true])
  clock.resume('menu')
  expect(paused()).toEqual([true, false])
  clock.pause('performance')
  clock.forceRelease()
  expect(paused()).toEqual([true, true])
  expect(await effects.resumeMixVideoEffect('held')).toBe(true)
  expect(paused()).toEqual([false, true])
})

test('a film stands still while the page is hidden, and goes on with it unless a menu holds it', async () => {
  const { effects, show } = setUp()
  await show('film')
  const isPaused = () => element('film').paused
  showPage(false)
  expect(isPaused()).toBe(true)
  showPage(true)
  expect(isPaused()).toBe(false)

  showPage(false)
  expect(effects.pauseMixVideoEffect('film')).toBe(true)
  showPage(true)
  expect(isPaused()).toBe(true)
  showPage(false)
  expect(await effects.resumeMixVideoEffect('film')).toBe(true)
  expect(isPaused()).toBe(true)
  showPage(true)
  expect(isPaused()).toBe(false)
})

test('a film whose page is hidden while it loads begins when the page is shown, however late', async () => {
  const { show } = setUp()
  const refuse = async () => {
    showPage(false)
    throw new DOMException('paused to save power', 'AbortError')
  }
  vi.mocked(HTMLMediaElement.prototype.play)
    .mockImplementationOnce(() => {
      const refusal = refuse()
      showPage(true)
      return refusal
    })
    .mockImplementationOnce(refuse)
  const returned = await show('film', { loop: false, waitForFinished: true })
  await pass(60_000)
  expect([seen(), returned.mock.calls.length]).toEqual([[], 0])
  showPage(true)
  await pass()
  expect([seen(), element('film').paused, returned.mock.calls.length]).toEqual([['film'], false, 0])
})

test('the story goes on after a film that a hidden page stopped at its very end', async () => {
  const { show } = setUp()
  const returned = await show('film', { loop: false, waitForFinished: true })
  showPage(false)
  // No `ended` event follows.
  Object.defineProperty(element('film'), 'ended', { value: true })
  showPage(true)
  await pass()
  expect(returned).toHaveBeenCalled()
})

test('a seek starts only the last video of each id, in the order of recording, and waits for their pictures', async () => {
  const { effects, show } = setUp()
  await show('kept', {}, 'kept')
  await show('gone', {}, 'gone')
  effects.beginSeekVideoTransaction()
  effects.recordSeekVideoShow('a', 'a1', {})
  effects.recordSeekVideoShow('b', 'b1', {})
  effects.recordSeekVideoShow('a', 'a2', {})
  effects.recordSeekVideoDestroy('gone')
  expect(files()).toEqual(['kept', 'gone'])
  const seenAtEnd = effects.completeSeekVideoTransaction({ signal: new AbortController().signal }).then(seen)
  await pass(1000)
  expect(await seenAtEnd).toEqual(['kept', 'b1', 'a2'])
  expect(effects.recordSeekVideoDestroy()).toBe(false)
})

test('after a seek a video that cannot be played leaves the one before it, as in play', async () => {
  const { effects, media, show } = setUp()
  const errors = muteConsole('error')
  await show('kept', {}, 'kept')
  await show('gone', {}, 'gone')
  media.delay('lost')
  effects.beginSeekVideoTransaction()
  effects.recordSeekVideoShow('a', 'a1', {})
  effects.recordSeekVideoDestroy('gone')
  for (const id of ['a', 'kept', 'gone']) effects.recordSeekVideoShow(id, 'lost', {})
  void effects.completeSeekVideoTransaction({ signal: new AbortController().signal })
  for (let start = 0; start < 4; start++) {
    await pass()
    elements()
      .find((video) => fileOf(video) === 'lost')
      ?.dispatchEvent(new Event('error'))
  }
  expect([seen(), errors.mock.calls.length]).toEqual([['kept', 'a1'], 3])
})

test('a film that is skipped or sought past still ends the loop that had its id', async () => {
  const { effects, show } = setUp()
  for (const id of ['skipped', 'sought', 'kept']) await show(id, {}, id)
  effects.passOverMixVideo('skipped')
  expect(files()).toEqual(['sought', 'kept'])
  effects.beginSeekVideoTransaction()
  effects.recordSeekVideoShow('replayed', 'replayed', {})
  for (const id of ['sought', 'replayed']) effects.passOverMixVideo(id)
  expect(files()).toEqual(['sought', 'kept'])
  void effects.completeSeekVideoTransaction({ signal: new AbortController().signal })
  await pass(1000)
  expect(files()).toEqual(['kept'])
})
