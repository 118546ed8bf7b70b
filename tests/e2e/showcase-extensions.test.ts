/*
 * Plays the showcase's chapter on extensions in one long run, past coloured words, a notebook, a
 * screen of notes and pictures over the stage. Quick saves and loads are set between them, because
 * an extension that restores its state carelessly would show notes or pictures twice. The chapter
 * is first stripped to the few lines the test looks at.
 */
import { fileURLToPath } from 'node:url'
import { QEVEngineAdapters } from '@engine/types/engine'
import type { Page } from 'playwright'
import { expect, test } from 'vitest'
import chapter from '../../samples/showcase/assets/chapters/extensions.json'
import { changeFile, readOnTo, SLOW, setUpPlayer, systemsOf, waitForGameView, waitForLine } from './player'

const openPlayer = setUpPlayer(fileURLToPath(new URL('../../samples/showcase', import.meta.url)))

/**
 * In the order the story writes them, so the first one alone is what the notebook holds at the
 * first quick save.
 */
const NOTES = ['末班车十点开。', '灯塔的钥匙在邮局。']

const LINES_LOOKED_AT = /染过色的词|手记里多了一条|里面提到了钥匙|三张图片/

/** Plays the chapter first, without its stage and its other lines: drawing those in software would take most of the time. */
async function playChapterWithoutStage(page: Page): Promise<void> {
  // Blocks without content, such as those that drive the extensions, stay in. Of the blocks with
  // content, those that match a line looked at are kept, and they are told not to show their
  // character.
  const fragments = chapter.fragments.map((fragment) => ({
    ...fragment,
    blocks: fragment.blocks
      .filter(({ type }) => type !== 'scene' && !type.endsWith('Character'))
      .filter((block) => !('content' in block) || LINES_LOOKED_AT.test(JSON.stringify(block.content)))
      .map((block) => ({ ...block, props: { ...block.props, showCharacter: false } })),
  }))
  await changeFile(page, 'assets/chapters/welcome.json', { fragments })
}

/** Unlike Enter, a click in the corner cannot press the button of a screen that has just opened. */
async function clickOnTo(page: Page, text: string): Promise<void> {
  // Each poll clicks first and reads afterwards, so clicking stops at the first reading that
  // contains the text.
  const clickAndRead = async () => {
    await page.mouse.click(5, 5)
    return page.locator('#app').textContent()
  }
  await expect.poll(clickAndRead, { ...SLOW, interval: 250 }).toContain(text)
}

const colourOf = (page: Page, glyph: string) =>
  page.getByText(glyph, { exact: true }).evaluate((element) => getComputedStyle(element).color)

const picturesOf = (page: Page) =>
  page.locator('.qev-image-overlay img').evaluateAll((images) => images.map((image) => image.getAttribute('alt')))

/**
 * Expects the notebook closed and leaves it closed. The notes shown and the number ever written
 * are separate: after a load back to the first note the list has one entry, while the counter
 * still says 2.
 */
async function expectNotebook(page: Page, notes: string[], everWritten: number): Promise<void> {
  const notebook = page.getByRole('region', { name: '旅途手记' })
  await page.keyboard.press('n')
  await expect.poll(() => notebook.getByRole('listitem').allTextContents(), SLOW).toEqual(notes)
  expect(await notebook.getByRole('status').textContent()).toBe(`✎ ${everWritten}`)
  await notebook.getByRole('button').click()
  await notebook.waitFor({ state: 'detached' })
}

/**
 * The replaced screenshot function is lost when the page reloads, so it is set again with each
 * quick save.
 */
async function quickSave(page: Page): Promise<void> {
  // Drawing the page into a thumbnail takes seconds, and other tests look at thumbnails.
  await page.evaluate(`qev.setAdapter('${QEVEngineAdapters.Screenshot}', { captureGameView: async () => 'data:,' })`)
  await (await systemsOf(page)).evaluate(({ archive }) => archive.quickSave())
}

async function quickLoad(page: Page, line: string): Promise<void> {
  await (await systemsOf(page)).evaluate(({ archive }) => archive.quickLoad())
  await waitForLine(page, line)
}

test('the example and the add-ons play, and loads and a restart double nothing', async () => {
  const { page, url, errors } = await openPlayer({ viewport: { width: 320, height: 180 } })
  await playChapterWithoutStage(page)
  await page.goto(url)
  await waitForGameView(page)

  await waitForLine(page, '染过色的词')
  // An exact match needs an element that holds this one glyph and no more, so the two colours are
  // read from single characters of the line.
  expect([await colourOf(page, '单'), await colourOf(page, '染')]).toEqual(['rgb(255, 191, 138)', 'rgb(143, 227, 136)'])

  await readOnTo(page, '手记里多了一条')
  await quickSave(page)
  await readOnTo(page, '里面提到了钥匙')
  await expectNotebook(page, NOTES, 2)
  await quickLoad(page, '手记里多了一条')
  // The second load starts from a state that was itself loaded, where a note added twice would
  // show.
  await quickLoad(page, '手记里多了一条')
  await expectNotebook(page, NOTES.slice(0, 1), 2)
  await page.reload()
  await waitForGameView(page)
  await waitForLine(page, '染过色的词')
  // After the reload the notebook must come from the stored save, and the counter must have
  // outlived the page.
  await quickLoad(page, '手记里多了一条')
  await expectNotebook(page, NOTES.slice(0, 1), 2)

  await clickOnTo(page, NOTES.join('\n'))
  await page.keyboard.press('Escape')
  await clickOnTo(page, '旅途手记')
  for (const note of NOTES) {
    // The screen lists a single note at a time, and closing it lets the next one open, so the old
    // list may still be there at first.
    await expect.poll(() => page.getByRole('listitem').allTextContents(), SLOW).toEqual([note])
    await page.getByRole('button', { name: '关闭' }).click()
  }

  await waitForLine(page, '三张图片')
  await quickSave(page)
  await quickLoad(page, '三张图片')
  // One entry is expected after the load; a picture restored on top of itself would be listed
  // twice.
  await expect.poll(() => picturesOf(page), SLOW).toEqual(['一直留着'])
  // Two presses that reached the game would complete the line and leave it.
  await page.getByAltText('一直留着').dblclick()
  await expect.poll(() => picturesOf(page), SLOW).toEqual([])
  expect(await page.locator('#app').textContent()).toContain('三张图片')
  expect(errors).toEqual([])
})
