/*
 * Checks when the Spine runtimes are fetched and whether changes of expression leave textures
 * behind. A story built here replaces the welcome chapter, and watch is set up before the page
 * loads, so that it sees the first texture and the first request. The test then compares the
 * number of live textures at two lines of that story.
 */
import { fileURLToPath } from 'node:url'
import type { Page } from 'playwright'
import { expect, test } from 'vitest'
import { block, fragment } from '../../scripts/sample/story/blocks.mjs'
import { changeFile, readOnTo, setUpPlayer, waitForLine } from './player'

const newPage = setUpPlayer(fileURLToPath(new URL('../../samples/showcase', import.meta.url)))

const show = (characterId: string, expression: string, position: string) =>
  block('showCharacter', { characterId, expression, position, motionPreset: 'none' })

/** Counts the live textures of all contexts in `liveTextures`, and lists the Spine scripts that the page fetches. */
async function watch(page: Page): Promise<string[]> {
  // An init script runs before the scripts of the page, so each texture is made through the
  // patched methods. The patch is on the prototype and therefore covers every WebGL2 context.
  await page.addInitScript(() => {
    const live = new Set<WebGLTexture | null>()
    const { prototype } = WebGL2RenderingContext
    const { createTexture, deleteTexture } = prototype
    prototype.createTexture = function () {
      const texture = createTexture.call(this)
      live.add(texture)
      return texture
    }
    prototype.deleteTexture = function (texture) {
      live.delete(texture)
      deleteTexture.call(this, texture)
    }
    Reflect.set(globalThis, 'liveTextures', live)
  })
  // The list is returned empty and grows as requests come in. A match adds the matched name, with
  // its suffix if it has one; other addresses add nothing.
  const scripts: string[] = []
  page.on('request', (request) => scripts.push(...(/spine-portrait-runtime(?:-3-8)?/.exec(request.url()) ?? [])))
  return scripts
}

test('the runtimes are fetched when needed and draw on the running stage; expressions leave no textures', async () => {
  const { page, url, errors } = await newPage()
  // An even count ends on 'wave'. Both 2 and 18 do, so the textures are counted with the same
  // expressions showing.
  const changes = (count: number) =>
    Array.from({ length: count }, (_, index) => (index % 2 === 0 ? 'changed' : 'wave')).flatMap((expression) => [
      show('stamp', expression, 'left'),
      show('postmark', expression, 'right'),
      block('wait', { duration: 50 }),
    ])
  const story = fragment(
    'welcome',
    'Welcome',
    'Plain.',
    Array.from({ length: 40 }, () => block('camera', { zoom: 1 })),
    changes(2),
    'After two.',
    changes(18),
    'After twenty.',
  )
  await changeFile(page, 'assets/chapters/welcome.json', { fragments: [story] })
  const scripts = await watch(page)
  const complaints: string[] = []
  page.on('console', (message) => /渲染层|Spine/.test(message.text()) && complaints.push(message.text()))

  await page.goto(url)
  await waitForLine(page, 'Plain.')
  expect(scripts).toEqual([])
  await readOnTo(page, 'After two.')
  expect(scripts).toEqual(['spine-portrait-runtime', 'spine-portrait-runtime-3-8'])
  // Both expressions have been shown by now, so the eighteen changes that follow only repeat them
  // and must not raise the number.
  const texturesAfterTwo = await page.evaluate<number>('liveTextures.size')
  await readOnTo(page, 'After twenty.')
  expect(await page.evaluate<number>('liveTextures.size')).toBeLessThanOrEqual(texturesAfterTwo)
  expect([...errors, ...complaints]).toEqual([])
})
