/*
 * Plays single screens of the showcase with real clicks and reads the outcome from the engine, the
 * browser or the story's next line. The chapter is cut so that it starts at the screen under test,
 * which saves playing through those before it.
 */
import { fileURLToPath } from 'node:url'
import type { Page } from 'playwright'
import { expect, test } from 'vitest'
import { screens } from '../../scripts/sample/showcase/screens.mjs'
import { fragment } from '../../scripts/sample/story/blocks.mjs'
import { changeFile, SLOW, setUpPlayer, systemsOf, waitForLine } from './player'

const newPage = setUpPlayer(fileURLToPath(new URL('../../samples/showcase', import.meta.url)))

/** Plays the showcase's chapter on screens, from the block that opens this document. */
async function playFrom(name: string) {
  const { page, url, errors } = await newPage({ viewport: { width: 640, height: 360 } })
  const blocks = screens.chapter.fragments[0]?.blocks ?? []
  // For 'settings' this finds the block whose target is ui:settings and drops what stands before
  // it. The name has to match a block: a failed search gives -1, and slice would then keep the
  // last block alone.
  const steps = blocks.slice(blocks.findIndex(({ props }) => props?.target === `ui:${name}`))
  await changeFile(page, 'assets/chapters/welcome.json', { fragments: [fragment('welcome', 'Welcome', ...steps)] })
  await page.goto(url)
  return { page, errors }
}

const elementOf = (page: Page, id: string) => page.locator(`[data-visual-ui-id="${id}"]`)

test('the settings page changes options and the window, and holds the story until it is closed', async () => {
  const { page, errors } = await playFrom('settings')
  const systems = await systemsOf(page)
  const stopsVoice = () => systems.evaluate(({ settings }) => settings.getOption('stopVoiceOnNextDialogue'))
  await elementOf(page, 'stop-voice').waitFor()
  // The test compares with the value found, so it holds whichever default the option has.
  const before = await stopsVoice()
  await elementOf(page, 'stop-voice').click()
  await expect.poll(stopsVoice, SLOW).toBe(!before)

  await page.getByText('其他').click()
  // Browsers grant fullscreen only in answer to a user's action, so this has to be a real click
  // and not a call from the script.
  await elementOf(page, 'fullscreen').getByText('ON').click()
  await expect.poll(() => page.evaluate('document.fullscreenElement !== null'), SLOW).toBe(true)

  // The story's next line must not be there while the page is open; it may come once the page is
  // closed.
  expect(await page.getByText('第二页').count()).toBe(0)
  await elementOf(page, 'close-btn').click()
  await waitForLine(page, '第二页读写游戏变量。')
  expect(errors).toEqual([])
})

test('the toolbar comes back with a quick load, and its buttons still work', async () => {
  const { page, errors } = await playFrom('toolbar-composed')
  const [saved, next] = ['工具栏不挡剧情。在这一句按「快存」。', '再按「快读」，就回到上一句。']
  await waitForLine(page, saved)
  // The buttons of the shell's toolbar, which shows as well, have an icon before their text.
  const press = (text: string) => page.locator('button', { hasText: new RegExp(`^${text}$`) }).click()
  await press('快存')
  const systems = await systemsOf(page)
  // Slot -1 holds the quick save. It must exist before the story moves on, or the quick load would
  // have nothing to return to.
  await expect.poll(() => systems.evaluate(({ archive }) => archive.hasArchive(-1)), SLOW).toBe(true)
  // The second round presses the button on a toolbar that a load has already restored once.
  for (let round = 0; round < 2; round++) {
    // The toolbar's container covers the whole stage, and must let these clicks through.
    while (!(await page.locator('#app').textContent())?.includes(next)) await page.mouse.click(320, 150, { delay: 250 })
    await press('快读')
    await waitForLine(page, saved)
  }
  expect(errors).toEqual([])
})
