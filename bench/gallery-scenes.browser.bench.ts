/*
 * Measures galleries that show live scenes or play music, using the real engine. One game is
 * started for the whole file and its sound, asset and scene services are handed to each mounted
 * page. Because the tests share that game, they count WebGL contexts and loaded tracks against a
 * number taken beforehand. Commits of React are counted by a hook that must exist before React
 * loads.
 */
import { WebGLContextManager } from '@engine/application/render/webgl-context-manager'
import { sleep } from '@engine/base/signals'
import { createEngine } from '@engine/create-engine'
import { createSoundAPI } from '@engine/extension-host/context/sound'
import { createSceneRenderAPI } from '@engine/extension-host/scene-preview'
import { element, mountTestPage } from '@engine/testing/rigs/test-page'
import { QEVEngineSubSystem } from '@engine/types/engine'
import { QEVSoundType } from '@engine/types/kinds'
import { Howler } from 'howler'
import { beforeAll, expect, test, vi } from 'vitest'
import { elapsedMs, report } from './figures'

// React reports to its developer tools in a production build too, if they are there before it loads.
const onCommit = vi.hoisted(() => {
  // `vi.hoisted` lifts this above the imports. As a plain statement it would run after React had
  // loaded and would see no commits.
  const onCommitFiberRoot = vi.fn()
  Reflect.set(globalThis, '__REACT_DEVTOOLS_GLOBAL_HOOK__', { supportsFiber: true, inject: () => 1, onCommitFiberRoot })
  return onCommitFiberRoot
})

const ASSETS = new URL('../samples/demo/assets', import.meta.url).href
const OPENED_SCENES = 20
const REST_S = 10
/**
 * The short interval matters because the wait is part of the opening time: a scene is noticed
 * about 4 ms after it is ready at the latest.
 */
const WAIT = { timeout: 30_000, interval: 4 }

const contexts = WebGLContextManager.getInstance()
/**
 * Calls through to the real function. Only engines made for gallery scenes pass through here,
 * since the game itself is made with `createEngine` directly.
 */
const makeEngine = vi.fn(createEngine)
let game: ReturnType<typeof createEngine>

beforeAll(async () => {
  // The engine is given a selector, so the holder must be in the document with its id before the
  // engine is created.
  const holder = document.body.appendChild(document.createElement('div'))
  holder.id = 'game'
  const config = { title: 'Bench', gameId: 'bench', width: 1280, height: 720, assets_server: ASSETS }
  game = createEngine({ holderSelector: '#game', config })
  await game.whenReady()
})

function openPage(type: string, variable: string, entries: readonly object[], props = {}) {
  const sound = createSoundAPI(game)
  const resolveAssetUrl = (path: string) => game.getSubSystem(QEVEngineSubSystem.AssetsServerSystem).getURL(path)
  const { mount } = createSceneRenderAPI(game, makeEngine)
  const canvas = { width: 640, height: 360 }
  return mountTestPage([element('gallery', type, { rect: { x: 0, y: 0, w: 640, h: 360 }, props })], {
    variables: { [`qev.internal.default-shell.${variable}`]: entries },
    document: { canvas },
    size: canvas,
    services: {
      resolveAssetUrl,
      mountGalleryScene: mount,
      playSound: (url, id) => sound.play(url, { id, loop: false }),
      stopSound: (id) => sound.stop(id),
      suspendBackgroundMusic: () =>
        game.getSubSystem(QEVEngineSubSystem.SoundSystem).suspendSoundType(QEVSoundType.BGM),
    },
  })
}
type Page = ReturnType<typeof openPage>

/** What the gallery does by itself while play time changes a variable every second. */
async function commitsAtRest({ setVariable }: Page): Promise<number> {
  // Lets commits left over from opening the page pass before the count starts. Ten changes of the
  // variable follow, so a gallery that rendered on each of them would show about ten commits or
  // more.
  await sleep(500)
  onCommit.mockClear()
  for (let second = 0; second < REST_S; second++) {
    await sleep(1000)
    setVariable('playTime', second)
  }
  return onCommit.mock.calls.length
}

const scene = (sceneId: string, ...layers: string[]) => ({
  sceneId,
  layers: layers.map((layer) => ({ assetPath: `images/scenes/${layer}.webp` })),
})
/**
 * The order of the scenes gives the indexes 0, 1 and 2 that the album test waits for.
 */
const ALBUM = {
  entryId: 'album',
  title: 'Album',
  scenes: [
    scene('cliff', 'lighthouse-sky', 'lighthouse-beam', 'lighthouse-cliff', 'lighthouse-grass'),
    scene('platform', 'station-sky', 'station-platform', 'station-eaves'),
    scene('office', 'post-office-view', 'post-office-room', 'post-office-counter'),
  ],
}

test('scenes', async () => {
  const page = openPage('cg-gallery', 'unlockedShared', [ALBUM])
  const inPage = (selector: string) => page.container.querySelector(selector)
  const hasDrawn = () => inPage('[data-cg-frame="current"] [data-cg-scene-ready="true"]')
  // The game holds contexts of its own, so only what is added to this number belongs to the
  // scenes.
  const contextsOfGame = contexts.getContextCount()
  async function open(): Promise<void> {
    page.click(page.find('button'))
    await vi.waitUntil(hasDrawn, WAIT)
  }
  async function close(): Promise<void> {
    window.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }))
    // Waits until the scene has left the page, so that the next opening starts from a closed
    // gallery and not from one that is still fading.
    await vi.waitUntil(() => !inPage('[data-cg-scene]'), WAIT)
  }

  const openings: number[] = []
  for (let round = 0; round < OPENED_SCENES; round++) {
    openings.push(await elapsedMs(open))
    await close()
  }
  report('galleries: press on a card to its scene', 'ms', ...openings)
  report('galleries: WebGL contexts left by 20 scenes', 'contexts', contexts.getContextCount() - contextsOfGame)

  await open()
  // Cleared after the scene has opened, so the engine made for that opening is not counted.
  makeEngine.mockClear()
  report('galleries: commits in 10 s with a scene open', 'commits', await commitsAtRest(page))
  report('galleries: engines made in 10 s with a scene open', 'engines', makeEngine.mock.calls.length)

  await close()
  page.unmount()
})

test('a scene album that changes by a drawn transition', async () => {
  // Names the same variable that `openPage` fills, with the prefix `ext:`.
  const source = 'ext:qev.internal.default-shell.unlockedShared'
  const page = openPage('cg-album', 'unlockedShared', [ALBUM], { source, transition: 'page-turn' })
  const inPage = (selector: string) => page.container.querySelector(selector)
  await vi.waitUntil(() => inPage('[data-cg-scene-ready="true"]'), WAIT)
  // The first scene is already showing, and its one context is taken off so that it counts as the
  // album's. With 3 contexts now the base is 2, and a peak of 4 during a turn is reported as 2.
  const contextsOfGame = contexts.getContextCount() - 1
  let mostContexts = 0
  // The album starts at index 0, so three clicks lead to 1, to 2 and round to 0 again.
  for (const index of ['1', '2', '0']) {
    page.click(page.find('[data-visual-ui-cg-album]'))
    // The condition also does the measuring: each check records the peak, so contexts held only
    // while two scenes overlap are caught. It ends when the new scene is current and the previous
    // frame is gone.
    await vi.waitUntil(() => {
      mostContexts = Math.max(mostContexts, contexts.getContextCount() - contextsOfGame)
      return inPage(`[data-cg-index="${index}"]`) && !inPage('[data-cg-frame="previous"]')
    }, WAIT)
  }
  report('galleries: WebGL contexts of a scene album', 'contexts', mostContexts)
  page.unmount()
})

test('music', async () => {
  // The query makes five addresses out of one file, so the tracks count as different sounds.
  const tracks = Array.from({ length: 5 }, (_, index) => ({
    entryId: `track-${index}`,
    audioUri: `${ASSETS}/bgm/theme.wav?track=${index}`,
  }))
  // Howler keeps every sound that has not been unloaded in this internal list.
  const loaded = () => Reflect.get(Howler, '_howls').length
  const loadedBefore = loaded()
  const page = openPage('music-gallery', 'unlockedMusicShared', tracks)
  const sound = game.getSubSystem(QEVEngineSubSystem.SoundSystem)
  const isPlaying = () => sound.getInspectionSnapshot().tracks.some(({ playing }) => playing)
  for (const card of page.container.querySelectorAll<HTMLElement>('[data-visual-ui-music-list-card]')) {
    page.click(card)
    await vi.waitUntil(isPlaying, WAIT)
  }
  report('galleries: decoded tracks after five were played', 'tracks', loaded() - loadedBefore)

  const stopped = vi.fn()
  // Added after the five clicks, so the figure is about the ten seconds at rest and not about
  // changing tracks.
  sound.on('sound-track-play-stop', { callback: stopped })
  report('galleries: commits in 10 s with a track playing', 'commits', await commitsAtRest(page))
  report('galleries: tracks stopped in 10 s', 'tracks', stopped.mock.calls.length)
  // If the music had ended, the commits above would describe a silent gallery.
  expect(isPlaying()).toBe(true)
  page.unmount()
})
