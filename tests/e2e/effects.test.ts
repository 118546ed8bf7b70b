/*
 * Plays short made-up stories with films, particles, masks and curtains, and checks what is heard,
 * drawn, loaded and restored. `play` puts the steps into the welcome chapter, starts the game and
 * returns the page with `seen`, a record that console and request events go on filling while the
 * test runs. The tests poll that record or the engine's own state, since effects begin and end
 * some time after the line that causes them.
 */
import { fileURLToPath } from 'node:url'
import type { ChapterBlock } from '@engine/types/chapter'
import { expect, test } from 'vitest'
import { launchOptions } from '../../scripts/chromium.mjs'
import { block, fragment, line, pause } from '../../scripts/sample/story/blocks.mjs'
import { changeFile, SLOW, setUpPlayer, systemsOf, waitForLine } from './player'

const SHOWCASE = fileURLToPath(new URL('../../samples/showcase', import.meta.url))

/**
 * The first test depends on a browser that withholds sound until the player has pressed something.
 */
const newPage = setUpPlayer(SHOWCASE, undefined, launchOptions({ autoplay: false }))

/**
 * `props` is spread last, so a caller can override the endless loop, as the rain below does with
 * `loop: 'false'`.
 */
const video = (name: string, props = {}) => block('video', { uri: `media/${name}.webm`, loop: 'true', ...props })

/** Asking the page anything counts as a press, so the page itself reports its videos. */
async function play(...steps: (string | ChapterBlock)[]) {
  const { page, url, errors } = await newPage()
  // The handlers below write into this object after `play` has returned, so callers must read its
  // members late, as in `() => seen.videos`, and not copy them at the start.
  const seen = { videos: '', files: [] as string[] }
  await changeFile(page, 'assets/chapters/welcome.json', { fragments: [fragment('welcome', 'Welcome', ...steps)] })
  page.on('request', (request) => seen.files.push(request.url()))
  page.on('console', (message) => {
    // Only the latest report is kept. A page without videos reports an empty list, which leaves
    // the empty string.
    if (message.text().startsWith('videos: ')) seen.videos = message.text().slice('videos: '.length)
  })
  // The script is sent to the page as text and runs there before the page's own, so it can't use
  // variables from this file.
  await page.addInitScript(() => {
    // Gives for example `opening.webm 1 silent`: file, opacity of the parent and state, where
    // paused is reported before muted. Several videos are joined by commas, so comparing with one
    // description also proves that no second video is left.
    const describe = ({ src, paused, muted, parentElement }: HTMLVideoElement) =>
      [src.split('/').at(-1), parentElement?.style.opacity, paused ? 'paused' : muted ? 'silent' : 'heard'].join(' ')
    setInterval(() => console.log(`videos: ${[...document.querySelectorAll('video')].map(describe)}`), 100)
  })
  await page.goto(url)
  return { page, seen, errors }
}

test.each([
  ['a film', []],
  ['a film that replaces another', [video('rain', { muted: 'true' }), pause(3000)]],
])('before the first press %s plays without its sound, which the press lets out', async (_, before) => {
  const { page, seen, errors } = await play(...before, video('opening'), 'One.', 'Two.')
  await expect.poll(() => seen.videos, SLOW).toBe('opening.webm 1 silent')
  await page.keyboard.press('Enter')
  await expect.poll(() => seen.videos, SLOW).toBe('opening.webm 1 heard')
  // Neither story has a particle block, so the particle code must not have been fetched for it.
  expect(seen.files.filter((file) => file.includes('particle'))).toEqual([])
  expect(errors).toEqual([])
})

test('when the snow and the film have gone, nothing draws and no video is left', async () => {
  const { page, seen, errors } = await play(
    block('particle', { effectId: 'snow', textureUri: 'media/flake.webp' }),
    video('rain', { loop: 'false', waitForFinished: 'true' }),
    block('particle', { mode: 'hide' }),
    block('stopVideo'),
    'Clear.',
  )
  await waitForLine(page, 'Clear.')
  // Two particle blocks, one that shows and one that hides, must lead to a single request.
  expect(seen.files.filter((file) => file.includes('particle'))).toHaveLength(1)
  await expect.poll(() => page.evaluate('qev.getRenderTicker().count'), SLOW).toBe(0)
  await expect.poll(() => seen.videos, SLOW).toBe('')
  expect(errors).toEqual([])
})

// The save is made at `Framed.`, before the masks are hidden and the second curtain begins to
// close. With a duration of 600,000 that curtain is still fading when the load interrupts it, so
// the load must undo an unfinished effect as well as bring back the old ones.
test('a load during a long curtain fade brings back the masks, the curtain and the text without an end', async () => {
  const { page, errors } = await play(
    block('scene', { sceneId: 'station', transitionMode: 'cut' }),
    block('stageMask', { maskId: 'clip', mode: 'clip', shape: 'image', image: 'media/leaf.webp' }),
    block('stageMask', { maskId: 'sheet', color: 'teal', shape: 'ellipse', width: 80, height: 80 }),
    block('curtain', { op: 'close', mode: 'letterbox', color: '#5a1426', duration: 100 }),
    line('floatingText', 'Day three', { infinite: 'true', position: '(50%,95%)' }),
    'Framed.',
    block('hideStageMask'),
    block('curtain', { op: 'close', duration: 600_000 }),
  )
  // Only the upper 150 pixels are taken, which keeps changes further down out of the comparison.
  // The pictures are compared as encoded strings, so a single differing pixel counts.
  const aboveTheBox = async () =>
    (await page.screenshot({ clip: { x: 0, y: 0, width: 480, height: 150 } })).toString('base64')
  const systems = await systemsOf(page)
  await waitForLine(page, 'Framed.')
  await waitForLine(page, 'Day three')
  const played = await aboveTheBox()
  await systems.evaluate(({ archive }) => archive.quickSave())
  // One press need not carry the story past the line on show, so Enter is pressed at every look
  // until the new curtain has taken over.
  await expect
    .poll(async () => {
      await page.keyboard.press('Enter')
      return page.evaluate("qev.getRenderLayer('Curtain').getCurtainMode()")
    }, SLOW)
    .toBe('full-screen')
  await systems.evaluate(({ archive }) => archive.quickLoad())
  await expect.poll(async () => (await aboveTheBox()) === played, SLOW).toBe(true)
  // Exactly one floating text: the load must neither lose it nor put a second one beside the
  // first.
  expect([await page.locator('.floating-text').count(), errors]).toEqual([1, []])
})
