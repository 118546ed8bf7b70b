/*
 * Runs real engines in a browser and checks scene previews by the pixels they draw and the traces
 * they leave behind. openGallery builds a game and an element beside it, mount draws into that
 * element, and colorAt samples the picture. Whether a preview has gone is read from the number of
 * WebGL contexts, compared with the number before mount because the game is counted too, and from
 * the children left in the element.
 */
import { WebGLContextManager } from '@engine/application/render/webgl-context-manager'
import { createEngine } from '@engine/create-engine'
import { paint } from '@engine/testing/probes/pictures'
import { Howler } from 'howler'
import { expect, onTestFinished, test, vi } from 'vitest'
import { captureCGAlbumFrame } from '../ui/visual-ui/widgets/cg-album/transition/frame-capture'
import { createSceneRenderAPI } from './scene-preview'

const contexts = WebGLContextManager.getInstance()

function picture(color: string, x = 0, width = 64): string {
  return paint(64, 36, (pen) => {
    pen.fillStyle = color
    pen.fillRect(x, 0, width, 36)
  }).toDataURL()
}

const SKY = { assetPath: picture('#0000ff') }
/**
 * A red stripe over columns 24 to 39 of 64, around the middle. A sample at 80 of 160 hits it,
 * while 2 and 157 see the sky behind.
 */
const TOWER = { assetPath: picture('#ff0000', 24, 16), distance: 2 }

async function openGallery() {
  const holder = document.body.appendChild(document.createElement('div'))
  holder.id = 'preview-test-game'
  const config = { title: 'The game', gameId: 'preview-test', width: 320, height: 180 }
  const game = createEngine({ holderSelector: '#preview-test-game', config })
  const container = document.body.appendChild(document.createElement('div'))
  // Half the design size of 320 by 180 in both directions, so the scene fills the element without
  // being cut off.
  container.style.cssText = 'position: relative; overflow: hidden; width: 160px; height: 90px'
  // Registered before the wait for the game, so that a game that fails to start is cleaned up as
  // well.
  onTestFinished(() => {
    game.destroy()
    holder.remove()
    container.remove()
  })
  await game.whenReady()
  return { container, sceneRender: createSceneRenderAPI(game, createEngine) }
}

function colorAt(container: HTMLElement, x: number): number[] {
  const pen = captureCGAlbumFrame(container, 160, 90).getContext('2d')
  // One pixel of the middle row, as red, green, blue and alpha from 0 to 255.
  return [...(pen?.getImageData(x, 45, 1, 1).data ?? [])]
}

test('a scene is drawn over the whole element, and the game beside it stays as it was', async () => {
  const { container, sceneRender } = await openGallery()
  // The volume belongs to the whole page. A value other than 1 shows up a preview that resets it.
  Howler.volume(0.4)
  onTestFinished(() => void Howler.volume(1))
  const traits = () => [Howler.volume(), document.title, Reflect.get(globalThis, 'qev'), document.activeElement]
  const before = traits()
  // Taken once the game is ready, so that the difference counts the preview alone.
  const count = contexts.getContextCount()

  const preview = await sceneRender.mount(container, [SKY, TOWER])
  expect([2, 80, 157].map((x) => colorAt(container, x))).toEqual([
    [0, 0, 255, 255],
    [255, 0, 0, 255],
    [0, 0, 255, 255],
  ])
  expect([contexts.getContextCount() - count, traits()]).toEqual([1, before])
  preview.dispose()
  // A second dispose must change nothing, neither throw nor take down a context of the game.
  preview.dispose()
  expect([contexts.getContextCount() - count, container.childElementCount, traits()]).toEqual([0, 0, before])
})

test('a scene with weather and light opens too', async () => {
  const { container, sceneRender } = await openGallery()
  const snow = { assetPath: picture('#ffffff'), kind: 'particle', particle: { preset: 'snow', optionsJson: '' } }
  const lighting = { enabled: true, ambient: 0.5, intensity: 0, color: '#ffffff', position: [0.5, 0.5, 0.5] }
  const preview = await sceneRender.mount(container, [{ ...SKY, normalMapPath: picture('#8080ff') }, snow], {
    lighting,
  })
  // The sky is pure blue, so a blue value under 255 shows that the lighting was applied.
  expect(colorAt(container, 2)[2]).toBeLessThan(255)
  preview.dispose()
})

// The third column is a part of the expected message. In the second case the index is 2 because
// two good layers come first.
test.each([
  ['no layers', [], 'layers 不能为空'],
  ['a layer without a picture', [SKY, TOWER, { assetPath: ' ' }], 'layers[2].assetPath'],
  ['a picture that is missing', [{ assetPath: 'data:image/png;base64,AAAA' }], '场景纹理加载失败'],
])('%s fails and leaves nothing', async (_, layers, message) => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const { container, sceneRender } = await openGallery()
  const count = contexts.getContextCount()
  await expect(sceneRender.mount(container, layers)).rejects.toThrow(message)
  expect([contexts.getContextCount(), container.childElementCount]).toEqual([count, 0])
})

test('closing the gallery while a scene opens, or later, takes the scene away', async () => {
  const { container, sceneRender } = await openGallery()
  const closing = new AbortController()
  // Not awaited: mount has already run up to its first wait when the abort comes, so there is a
  // half-open scene to take away.
  const opening = sceneRender.mount(container, [SKY], { signal: closing.signal })
  closing.abort(new Error('closed'))
  await expect(opening).rejects.toThrow('closed')
  expect(container.childElementCount).toBe(0)

  const later = new AbortController()
  await sceneRender.mount(container, [SKY], { signal: later.signal })
  // The opening has long succeeded here, so this abort has to act as a dispose. The same signal
  // then makes the next mount fail from the start.
  later.abort()
  expect(container.childElementCount).toBe(0)
  await expect(sceneRender.mount(container, [SKY], { signal: later.signal })).rejects.toThrow()
})
