/*
 * Draws portraits in a browser and reads back which buffers are on the page, and in what order.
 * Each picture has its own side length, which serves as its name: "current image 3" is the picture
 * 3 pixels wide. Direct checks look at the state right after a draw; polled ones wait for loads,
 * fades and timers.
 */
import { dialogueSpeakerPortraitRenderKey } from '@engine/content/portrait/speaker-portrait'
import { paint } from '@engine/testing/probes/pictures'
import { mount } from '@engine/testing/rigs/mount'
import type { DialogueSpeakerPortrait } from '@engine/types/dialogue'
import { expect, test } from 'vitest'
import { DialogueSpeakerPortraitImage } from './speaker-portrait-image'

const square = (side: number) => paint(side, side, (pen) => pen.fillRect(0, 0, side, side))
const picture = (side: number) => square(side).toDataURL()

function view(url: string, more?: Partial<DialogueSpeakerPortrait>, source?: HTMLCanvasElement) {
  const portrait = { uri: url, expression: '', ...more }
  // The key comes from the same portrait and address, because the component ignores a surface
  // whose key does not match.
  const key = dialogueSpeakerPortraitRenderKey(portrait, url)
  const surface = source ? { key, url, source, cropBaked: false } : null
  return (
    <DialogueSpeakerPortraitImage
      portrait={portrait}
      url={url}
      appearance={{ objectFit: 'cover' }}
      preparedSurface={surface}
    />
  )
}

/** Back to front, each picture known by its width. */
const buffersOf = (host: HTMLElement) => () =>
  [...host.querySelectorAll<HTMLElement>('[data-portrait-buffer]')].map((element) => {
    // `naturalWidth` is 0 until an image has loaded, so a fresh pending picture reads "image 0".
    const name =
      element instanceof HTMLImageElement ? `image ${element.naturalWidth}` : `canvas ${element.getAttribute('width')}`
    return `${element.dataset.portraitBuffer} ${name}`
  })

test('a prepared portrait shows at once, and fades in over the one before it', async () => {
  const { host, draw, find } = mount(view('a', {}, square(1)))
  expect(buffersOf(host)()).toEqual(['current canvas 1'])
  draw(view('b', { transitionMs: 100 }, square(2)))
  expect(buffersOf(host)()).toEqual(['outgoing canvas 1', 'current canvas 2'])
  expect(find('[data-portrait-buffer="current"]').getAnimations()).toHaveLength(1)
  // The old canvas is dropped after the fade of 100 ms and a grace of 32 ms.
  await expect.poll(buffersOf(host)).toEqual(['current canvas 2'])
})

test('a picture that fails, or is overtaken, never replaces the one on show', async () => {
  const { host, draw } = mount(view(picture(1)))
  await expect.poll(buffersOf(host)).toEqual(['current image 1'])
  // These bytes are no PNG, so the load fails. Neither portrait names a character, so the old
  // picture counts as the same one's and stays.
  draw(view('data:image/png;base64,AAAA'))
  expect(buffersOf(host)()).toEqual(['current image 1', 'pending image 0'])
  await expect.poll(buffersOf(host)).toEqual(['current image 1'])
  draw(view(picture(2)))
  // This request follows before the one above can load, and only the newest may be promoted.
  draw(view(picture(3)))
  await expect.poll(buffersOf(host)).toEqual(['current image 3'])
})

test("another character's face stays while the next picture loads, and goes when that one fails", async () => {
  const { host, draw } = mount(view(picture(1), { characterId: 'ann' }))
  await expect.poll(buffersOf(host)).toEqual(['current image 1'])
  draw(view('data:image/png;base64,AAAA', { characterId: 'ben' }))
  expect(buffersOf(host)()).toEqual(['current image 1', 'pending image 0'])
  // The failure cuts the wait of 1000 ms for another character's face to 0, so nothing is left on
  // show.
  await expect.poll(buffersOf(host)).toEqual([])
  draw(view(picture(2), { characterId: 'ben' }))
  await expect.poll(buffersOf(host)).toEqual(['current image 2'])
})

test('a surface that cannot be drawn gives way to the image, which is cropped', async () => {
  // `drawImage` throws for a source canvas of zero width, which makes the surface fail.
  const empty = Object.assign(document.createElement('canvas'), { width: 0 })
  const { host, find } = mount(view(picture(4), { crop: { x: 0.25, y: 0, w: 0.5, h: 0.5 } }, empty))
  await expect.poll(buffersOf(host)).toEqual(['current image 4'])
  const { width, height, left, top } = find('img').style
  // Width and height are 1 / 0.5 = 200%, left is -0.25 / 0.5 = -50%, and top is 0.
  expect([width, height, left, top]).toEqual(['200%', '200%', '-50%', '0%'])
})
