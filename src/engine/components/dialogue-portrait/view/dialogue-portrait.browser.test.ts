/*
 * Plays a short dialogue through the whole dialogue box and checks what the portrait frame shows
 * on each line. The speakers alternate between live models and still pictures, and end with a
 * picture that cannot be loaded. The model loader is replaced, so one model is ready at once and
 * another stays pending until the test finishes it. Two probes, the colour of the model canvas and
 * the number of current pictures, show whether a face from an earlier line is still visible.
 */
import { getScreenshotCanvasProvider } from '@engine/application/render/screenshot-providers'
import { createDeferred } from '@engine/base/deferred'
import { portraitRuntimes } from '@engine/portraits/runtimes'
import { fakeDisplay } from '@engine/testing/fakes/fake-display'
import { muteConsole } from '@engine/testing/probes/console'
import { paint } from '@engine/testing/probes/pictures'
import { playDialogue, quickLine } from '@engine/testing/rigs/dialogue-game'
import type { DialogueSpeakerPortrait } from '@engine/types/dialogue'
import type { PortraitDisplay } from '@engine/types/portrait-display'
import { Sprite, Texture } from 'pixi.js'
import { expect, test, vi } from 'vitest'
import { userEvent } from 'vitest/browser'

const element = (type: string, x: number) => ({
  id: type,
  type,
  rect: { x, y: 800, w: 200, h: 200 },
  props: { runtimeOverride: true },
})
const STYLE = {
  version: 2,
  name: 'test',
  canvas: { width: 1920, height: 1080 },
  elements: [element('dialogue-frame', 300), element('dialogue-text', 340), element('dialogue-portrait', 40)],
}

const still = (characterId: string, uri: string): DialogueSpeakerPortrait => ({ characterId, uri, expression: '' })
/**
 * The empty `uri` leaves no still picture to fall back on, and the character's id doubles as the
 * model path, by which the replaced loader tells the models apart.
 */
const living = (characterId: string): DialogueSpeakerPortrait => ({
  ...still(characterId, ''),
  live2d: { coreAssetPath: 'core', modelAssetPath: characterId, fileAssetPaths: {}, loop: true },
})
/**
 * A data URL made on the spot, so the picture needs no server.
 */
const PICTURE = paint(4, 4, (pen) => pen.fillRect(0, 0, 4, 4)).toDataURL()

test('each line shows the face of its own speaker or none, while models load and when a picture is missing', async () => {
  muteConsole('warn')
  const { promise: modelOfBen, resolve: finishBen } = createDeferred<PortraitDisplay>()
  const face = (tint: number) =>
    fakeDisplay({
      displayObject: new Sprite({ texture: Texture.WHITE, tint }),
      bounds: { x: 0, y: 0, width: 1, height: 1 },
    })
  // Ann's model resolves at once. Any other path waits on `modelOfBen`, which holds the third line
  // in its loading state.
  vi.spyOn(portraitRuntimes, 'live2d').mockResolvedValue({
    loadLive2DPortraitDisplay: async ({ modelAssetPath }) => (modelAssetPath === 'ann' ? face(0xff0000) : modelOfBen),
  })
  const speakers = [living('ann'), still('mio', PICTURE), living('ben'), still('mio', PICTURE), still('tang', 'gone')]
  const game = await playDialogue(
    speakers.map((speakerPortrait, index) => quickLine(`line ${index}`, { name: 'Someone', speakerPortrait })),
    STYLE,
  )
  // The canvas can stay in the page behind a still picture, so finding it is not enough: it must
  // also be visible. One pixel is enough because each face is a single flat colour.
  const modelColour = () => {
    const canvas = game.holder.querySelector<HTMLCanvasElement>('[data-testid="dialogue-dynamic-speaker-portrait"]')
    const copy = canvas?.checkVisibility() && getScreenshotCanvasProvider(canvas)?.({ width: 1, height: 1 })
    return copy ? [...(copy.getContext('2d')?.getImageData(0, 0, 1, 1).data ?? [])] : 'hidden'
  }
  const pictures = () => game.holder.querySelectorAll('[data-portrait-buffer="current"]').length
  const readOn = async (line: string) => {
    await userEvent.keyboard('{Enter}')
    await game.reaches(line)
  }

  await expect.poll(modelColour).toEqual([255, 0, 0, 255])
  await readOn('line 1 complete')
  await expect.poll(() => [modelColour(), pictures()]).toEqual(['hidden', 1])
  await readOn('line 2 complete')
  // The canvas is on show again but fully transparent: Ann's red must not appear under Ben's line
  // while his model loads, nor may Mio's picture remain.
  await expect.poll(() => [modelColour(), pictures()]).toEqual([[0, 0, 0, 0], 0])
  finishBen(face(0x0000ff))
  await expect.poll(modelColour).toEqual([0, 0, 255, 255])
  await readOn('line 3 complete')
  await expect.poll(pictures).toBe(1)
  await readOn('line 4 complete')
  // The missing picture leaves the frame empty instead of keeping the face of the line before.
  await expect.poll(() => [modelColour(), pictures()]).toEqual(['hidden', 0])
})
