/*
 * Plays the showcase's chapters on cameras and speakers in skip mode and checks the stage they
 * leave behind. The chapters' fragments are joined into one replaced welcome chapter, which calls
 * them in turn and ends on a question. Strings evaluated in the page switch skip mode on, read the
 * stage director's snapshot and count requested frames.
 */
import { fileURLToPath } from 'node:url'
import { QEVEngineSubSystem } from '@engine/types/engine'
import type { Page } from 'playwright'
import { expect, test } from 'vitest'
import cameras from '../../samples/showcase/assets/chapters/cameras.json'
import speakers from '../../samples/showcase/assets/chapters/speakers.json'
import followed from '../../samples/showcase/assets/chapters/speakers-followed.json'
import { block, fragment, scene } from '../../scripts/sample/story/blocks.mjs'
import { changeFile, SLOW, setUpPlayer, systemInPage, waitForLine } from './player'

const SCRIPT = systemInPage('ScriptingSystem')
const SNAPSHOT = `qev.getSubSystem(${QEVEngineSubSystem.StageDirector}).getSnapshot()`
/**
 * Counts the calls of `requestAnimationFrame` during five frames. The waits use the saved
 * `request`, so they aren't counted themselves, and the original is put back at the end. A loop
 * that asks again on each frame gives about 5, an idle page 0.
 */
const FRAMES_ASKED_FOR = `(async () => {
  const request = requestAnimationFrame
  let count = 0
  requestAnimationFrame = (onFrame) => (count++, request(onFrame))
  for (let frame = 0; frame < 5; frame++) await new Promise(request)
  requestAnimationFrame = request
  return count
})()`

const newPage = setUpPlayer(fileURLToPath(new URL('../../samples/showcase', import.meta.url)))

/** Skip mode ends by itself, as at a question, so it is switched on again at every look. */
async function skipTo(page: Page, text: string): Promise<void> {
  const skipAndRead = async () => {
    await page.evaluate(`${SCRIPT}.directlySetSkipMode(true, 10)`)
    return page.locator('#app').textContent()
  }
  await expect.poll(skipAndRead, { timeout: 60_000 }).toContain(text)
}

test('the chapters on cameras and speakers can be skipped through, and leave a stage that asks for no frames', async () => {
  const { page, url, errors } = await newPage()
  const directed = [cameras, speakers, followed].flatMap<object>(({ fragments }) => fragments)
  // The fragments are called by the ids of their chapters, so each chapter needs a fragment of the
  // same id. Their fragments are put into the welcome chapter below, beside the story that calls
  // them.
  const calls = [cameras, speakers, followed].map(({ id }) => block('callFragment', { fragmentId: id }))
  const question = ['choiceStart', 'choiceOption', 'choiceEnd'].map((type) => block(type, { text: 'The end.' }))
  const story = fragment('welcome', 'Welcome', scene('station', 'cut', 0), 'The start.', calls, question)
  await changeFile(page, 'config.json', { resolution: { width: 480, height: 270 } })
  await changeFile(page, 'assets/chapters/welcome.json', { fragments: [story, ...directed] })
  const failures: string[] = []
  // A match adds two entries, the whole text and the captured prefix; `exec` gives null for other
  // messages, and nothing is added.
  page.on('console', (message) => failures.push(...(/^\[(OP_|StageAnimation).*/.exec(message.text()) ?? [])))

  await page.goto(url)
  await waitForLine(page, 'The start.')
  await skipTo(page, '听阿棠说')
  // Skipping stops at this question and can't answer it, so the test chooses before it skips on.
  await page.getByRole('menuitem', { name: '听阿棠说' }).click()
  await skipTo(page, 'The end.')

  await expect.poll(() => page.evaluate(FRAMES_ASKED_FOR), SLOW).toBe(0)
  // An empty `characters` array matches only an empty one, so a character left on the stage fails
  // the test.
  expect(await page.evaluate(SNAPSHOT)).toMatchObject({
    camera: { offsetX: 0, zoom: 1 },
    portraitCamera: { offsetX: 0, zoom: 1 },
    characters: [],
  })
  expect([...errors, ...failures]).toEqual([])
})
