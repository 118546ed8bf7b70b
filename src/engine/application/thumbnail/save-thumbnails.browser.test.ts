import { VideoSurface } from '@engine/stage/effect/video/video-surface'
import { createTestEngine } from '@engine/testing/test-engine'
import type { ScreenshotAdapter } from '@engine/types/host'
import { ARCHIVE_SNAPSHOT_EXCLUDE_ATTRIBUTE } from '@engine/types/ui'
import { expect, onTestFinished, test, vi } from 'vitest'
import { WebScreenshotAdapter } from '../host/web-screenshot-adapter'
import { registerScreenshotCanvasProvider } from '../render/screenshot-providers'
import { SaveThumbnails } from './save-thumbnails'

function paint(width: number, height: number, color = 'blue'): HTMLCanvasElement {
  const canvas = Object.assign(document.createElement('canvas'), { width, height })
  const context = canvas.getContext('2d')
  if (context) context.fillStyle = color
  context?.fillRect(0, 0, width, height)
  return canvas
}

/** The kind and size of a picture, and its colours near the middle of each quarter of its width. */
async function look(dataUrl: string) {
  const image = Object.assign(new Image(), { src: dataUrl })
  await image.decode()
  const context = paint(image.width, image.height).getContext('2d')
  context?.drawImage(image, 0, 0)
  const colors = [1, 3, 5, 7].map((eighth) => {
    const pixel = context?.getImageData((image.width * eighth) / 8, image.height * 0.9, 1, 1).data ?? []
    return ['red', 'green', 'blue'].filter((_, channel) => (pixel[channel] ?? 0) > 200).join('+')
  })
  return { picture: `${dataUrl.slice(11, dataUrl.indexOf(';'))} ${image.width}x${image.height}`, colors }
}

function thumbnailsOver(Screenshot?: ScreenshotAdapter) {
  const config = { width: 800, height: 400 }
  return new SaveThumbnails(createTestEngine({ holderSelector: '#holder', config, adapters: { Screenshot } }).engine)
}

/** A stage fitted to half its size: a blue layer, an excluded screen, an animated element and a fading curtain. */
function mountStage() {
  const quarter = (index: number) => `position:absolute;top:0;left:${index * 200}px;width:200px;height:400px`
  const stage = document.createElement('div')
  stage.innerHTML = `
    <style>.card::before { content: "" }</style>
    <div id="holder" data-qev-player-stage style="position:absolute;left:20px;top:10px;transform:scale(.5);transform-origin:0 0">
      <div id="game-view" style="position:relative;width:800px;height:400px">
        <canvas width="800" height="400" style="position:absolute"></canvas>
        <div ${ARCHIVE_SNAPSHOT_EXCLUDE_ATTRIBUTE}="true" style="${quarter(1)};background:red"></div>
        <div data-game-ui-container-id='a"b'><div class="card" data-visual-ui-selector-id="card">
          <p style="${quarter(2)};margin:0;background:lime;opacity:0"></p>
        </div></div>
        <div data-qev-curtain-full-overlay style="${quarter(3)};background:red;opacity:0"></div>
      </div>
    </div>`
  document.body.append(stage)
  onTestFinished(() => stage.remove())
  for (const layer of stage.querySelectorAll('canvas')) {
    registerScreenshotCanvasProvider(layer, ({ width, height }) => paint(width, height))
  }
  for (const fading of stage.querySelectorAll('p, [data-qev-curtain-full-overlay]')) {
    fading.animate({ opacity: [1, 0] }, 1e9)
  }
}

test.each([
  ['the web adapter', new WebScreenshotAdapter(), {}, 'jpeg 400x200'],
  ['the fallback', undefined, {}, 'jpeg 720x360'],
  [
    'the fallback of a failing adapter',
    { captureGameView: () => Promise.reject() },
    { maxHeight: 100 },
    'jpeg 200x100',
  ],
  ['the fallback at full size', undefined, { useOptimizedCompression: false }, 'jpeg 800x400'],
])('%s draws the stage as it looks now', async (_, adapter, options, picture) => {
  mountStage()
  const thumbnail = await thumbnailsOver(adapter).prepareSnapshotForSave(options)
  expect(await look(thumbnail)).toEqual({ picture, colors: ['blue', 'blue', 'green', 'red'] })
})

test('a save screen may cover the game while the picture of the game is still being drawn', async () => {
  mountStage()
  const thumbnails = thumbnailsOver(new WebScreenshotAdapter())
  await thumbnails.ensureGameSnapshot()
  document.getElementById('game-view')?.replaceChildren()
  expect((await look(await thumbnails.prepareSnapshotForSave())).colors).toEqual(['blue', 'blue', 'green', 'red'])
})

test('the layers keep their order when a style sheet of the page cannot be fetched again', async () => {
  mountStage()
  const href = URL.createObjectURL(new Blob(['#game-view canvas { z-index: 1 }'], { type: 'text/css' }))
  const link = Object.assign(document.createElement('link'), { rel: 'stylesheet', href })
  onTestFinished(() => link.remove())
  await new Promise((loaded) => document.head.appendChild(link).addEventListener('load', loaded))
  URL.revokeObjectURL(href)
  expect((await look(await thumbnailsOver().prepareSnapshotForSave())).colors).toEqual(['blue', 'blue', 'blue', 'blue'])
})

test.each([
  [{ mode: 'mixed' }, 'red+blue'],
  [{ mode: 'normal', alpha: 0.1 }, 'blue'],
] as const)('a red video with %j lets the scene show through', async (options, color) => {
  mountStage()
  const surface = new VideoSurface('film', options, { width: 800, height: 400 })
  surface.mount(document.getElementById('game-view') ?? document.body)
  const film = paint(80, 40, 'red')
  const playing = Object.assign(surface.video, { srcObject: film.captureStream(), muted: true }).play()
  // A stream gets a frame only when its canvas is drawn on.
  const drawing = setInterval(() => film.getContext('2d')?.fillRect(0, 0, 80, 40), 20)
  onTestFinished(() => clearInterval(drawing))
  surface.reveal(0)
  surface.fadeTo(1, 0)
  await playing
  await new Promise((presented) => surface.video.requestVideoFrameCallback(presented))
  expect((await look(await thumbnailsOver().prepareSnapshotForSave())).colors[0]).toBe(color)
})

test("the page's scripts are not requested again for a thumbnail", async () => {
  mountStage()
  const preload = Object.assign(document.createElement('link'), { rel: 'modulepreload', href: import.meta.url })
  document.head.append(preload)
  const preloadsOfCopies: number[] = []
  const noteCopy = ({ target }: Event) => {
    if (!(target instanceof HTMLIFrameElement)) return
    preloadsOfCopies.push(target.contentDocument?.querySelectorAll('link[rel="modulepreload"]').length ?? 0)
  }
  document.addEventListener('load', noteCopy, true)
  onTestFinished(() => {
    preload.remove()
    document.removeEventListener('load', noteCopy, true)
  })
  await thumbnailsOver().prepareSnapshotForSave()
  expect(new Set(preloadsOfCopies)).toEqual(new Set([0]))
})

test('a hidden copy inside a vector drawing stays hidden', async () => {
  mountStage()
  document.getElementById('game-view')?.insertAdjacentHTML(
    'beforeend',
    `<svg width="800" height="400" style="position:absolute">
      <defs><rect id="part" width="200" height="400" fill="lime" /></defs>
      <use href="#part" style="visibility:hidden" /><use href="#part" x="200" />
    </svg>`,
  )
  expect((await look(await thumbnailsOver().prepareSnapshotForSave())).colors.slice(0, 2)).toEqual(['blue', 'green'])
})

test('a large capture is shrunk; a small JPEG and an unreadable one are kept as they came', async () => {
  const thumbnailOf = (capture: string) =>
    thumbnailsOver({ captureGameView: async () => capture }).prepareSnapshotForSave()
  expect((await look(await thumbnailOf(paint(1920, 1080).toDataURL()))).picture).toBe('jpeg 720x405')
  for (const capture of [paint(640, 360).toDataURL('image/jpeg'), 'data:image/png;base64,']) {
    expect(await thumbnailOf(capture)).toBe(capture)
  }
})

test('saves share the capture made before the save screen opened, until it is cleared', async () => {
  const colors = ['red', 'lime', 'blue']
  const captureGameView = vi.fn(async () => paint(8, 8, colors.shift()).toDataURL())
  const thumbnails = thumbnailsOver({ captureGameView })
  const savedColor = async () => (await look(await thumbnails.prepareSnapshotForSave())).colors[0]

  expect(await Promise.all([thumbnails.ensureGameSnapshot(), thumbnails.ensureGameSnapshot()])).toEqual([true, false])
  expect([await savedColor(), await savedColor()]).toEqual(['red', 'red'])

  const overtaken = thumbnails.cacheGameSnapshot()
  thumbnails.clearGameSnapshot()
  await overtaken
  expect(await savedColor()).toBe('blue')
})
