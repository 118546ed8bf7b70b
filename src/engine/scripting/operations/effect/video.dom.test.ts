import { QEVEffectSystem } from '@engine/stage/effect/effect-system'
import { fake } from '@engine/testing/fakes/fake'
import { installFakeVideos } from '@engine/testing/fakes/fake-videos'
import { createTestEngine } from '@engine/testing/test-engine'
import { expect, onTestFinished, test, vi } from 'vitest'
import { OPAddVideo } from './video'

const pass = () => vi.advanceTimersByTimeAsync(1000)

function setUp() {
  vi.useFakeTimers()
  // Registered at once, so that the real clock comes back even when the test fails.
  onTestFinished(() => void vi.useRealTimers())
  document.body.innerHTML = '<div id="game-view"></div>'
  installFakeVideos()
  const menu = { isOpen: false, onChange: () => {} }
  const { engine } = createTestEngine({
    parts: {
      EffectSystem: (owner) => new QEVEffectSystem(owner),
      SoundSystem: () => fake({ getOutputLevel: () => 1 }),
      UISystem: () =>
        fake({
          hasInteractiveModal: () => menu.isOpen,
          watchContainers(listener) {
            menu.onChange = listener
            return () => {}
          },
        }),
    },
  })
  function setMenuOpen(isOpen: boolean): void {
    menu.isOpen = isOpen
    // The listener gets no argument, so the new state has to be in place before the call.
    menu.onChange()
  }
  // With no video element the comparison is undefined === false, so a missing film counts as not
  // playing.
  const isPlaying = () => document.querySelector('video')?.paused === false
  return { engine, setMenuOpen, isPlaying }
}

test.each([
  ['a film that the story waits for stands still behind a menu', { loop: false, waitForFinished: true }, false],
  ['a film beside the story plays on', { loop: false }, true],
  ['a loop plays on', { loop: true, waitForFinished: true }, true],
])('%s', async (_, timing, playsBehindMenu) => {
  const { engine, setMenuOpen, isPlaying } = setUp()
  void new OPAddVideo({ id: 'film', uri: 'film.webm', ...timing }).run(engine)
  await pass()
  expect(isPlaying()).toBe(true)
  setMenuOpen(true)
  expect(isPlaying()).toBe(playsBehindMenu)
  setMenuOpen(false)
  expect(isPlaying()).toBe(true)
})

test('a film that begins behind a menu plays once the menu is closed, and then the story goes on', async () => {
  const { engine, setMenuOpen, isPlaying } = setUp()
  const ended = vi.fn()
  // Opened before the film starts, so no change of the menu is announced until it closes, and the
  // film has to find the menu already there.
  setMenuOpen(true)
  void new OPAddVideo({ id: 'film', uri: 'film.webm', loop: false, waitForFinished: true }).run(engine)?.then(ended)
  await pass()
  expect(isPlaying()).toBe(false)
  setMenuOpen(false)
  expect(isPlaying()).toBe(true)
  // Ending the film by hand shows that the story was waiting for the film and not for the menu.
  document.querySelector('video')?.dispatchEvent(new Event('ended'))
  await pass()
  expect(ended).toHaveBeenCalledOnce()
})
