/*
 * Checks a save page that serves both saving and loading, with tabs that swap one system slot for
 * the other. The page is painted red over the whole canvas, so a thumbnail that caught the page
 * and not the game under it would not match the expected stage. The tests open it as a system
 * slot, as a screen of the story and from the title.
 */
import { INTERNAL_SYSTEM_SLOT } from '@engine/types/system-slots'
import { expect, test } from 'vitest'
import { changeFile, SLOW, setUpPlayer, systemsOf, waitForLine } from './player'
import { describePicture, LINES, SMALL_GAME, THE_STAGE } from './small-game'

const openPlayer = setUpPlayer(SMALL_GAME)

const { Save, Load, Title } = INTERNAL_SYSTEM_SLOT

/**
 * A button whose click opens the system slot of the same name. For example, tab('load', 400) gets
 * the id tab-load and spans x from 400 to 700 on the canvas.
 */
const tab = (slot: string, x: number) => ({
  id: `tab-${slot}`,
  type: 'button',
  rect: { x, y: 0, w: 300, h: 100 },
  props: { text: slot },
  events: { onClick: { type: 'system.openSlot', slot } },
})

/** One document for both slots, as the shell has it. */
const SAVE_PAGE = {
  version: 2,
  canvas: { width: 1920, height: 1080 },
  elements: [
    { id: 'paper', type: 'rect', rect: { x: 0, y: 0, w: 1920, h: 1080 }, style: { fill: '#ff0000' } },
    tab('save', 0),
    tab('load', 400),
    { id: 'close', type: 'button', rect: { x: 800, y: 0, w: 300, h: 100 }, events: { onClick: { type: 'ui.close' } } },
    { id: 'save-grid', type: 'save-grid', rect: { x: 0, y: 200, w: 1920, h: 800 }, props: { cols: 2, rows: 1 } },
  ],
}

async function playUnderSavePage() {
  const { page, url, errors } = await openPlayer()
  // Both documents are replaced before the page is opened, so the player never reads the real
  // ones.
  await changeFile(page, 'ui/@qev.internal.default-shell/save-screen.json', JSON.stringify(SAVE_PAGE))
  await changeFile(page, 'ui/manage-saves.json', JSON.stringify(SAVE_PAGE))
  await page.goto(url)
  await waitForLine(page, LINES.home)
  // The void drops what invoke returns, so the test does not wait on it while the page is open.
  const open = (slot: string, payload = {}) =>
    page.evaluate(`void qev.getInternalSystemSlotHost().invoke("${slot}", ${JSON.stringify(payload)}, { modal: true })`)
  // The result keeps the order Save, Load and leaves out closed slots. Expecting Save alone
  // therefore also proves that Load is closed, and expecting nothing proves that both are.
  const openSlots = () =>
    page.evaluate(`${JSON.stringify([Save, Load])}.filter(slot => qev.getInternalSystemSlotHost().isOpened(slot))`)
  const element = (id: string) => page.locator(`[data-visual-ui-id="${id}"]`)
  const systems = await systemsOf(page)
  async function expectPictureOfGame(slot: number): Promise<void> {
    // The archive appears some time after the click, so it is awaited before its picture is read.
    await expect.poll(() => systems.evaluate(({ archive }, id) => archive.hasArchive(id), slot), SLOW).toBe(true)
    const save = await systems.evaluate(({ archive }, id) => archive.getArchive(id), slot)
    expect(await describePicture(page, save?.snapshotBase64Image ?? '')).toEqual(THE_STAGE)
  }
  return {
    page,
    errors,
    open,
    element,
    expectPictureOfGame,
    expectOpen: (...slots: string[]) => expect.poll(openSlots, SLOW).toEqual(slots),
  }
}

test('the tabs of a save page switch between saving and loading, and a later save shows the game', async () => {
  const { page, errors, open, element, expectOpen, expectPictureOfGame } = await playUnderSavePage()
  await open(Save, { mode: 'save' })
  await expectOpen(Save)
  await element('tab-save').click()
  // The second press comes while the pages are being swapped, and must neither undo the switch nor
  // open a further page.
  await element('tab-load').dblclick()
  await expectOpen(Load)
  await element('tab-load').click()
  await element('tab-save').click()
  await expectOpen(Save)

  await element('save-grid').click({ position: { x: 50, y: 50 } })
  await expectPictureOfGame(1)

  await element('close').click()
  await expectOpen()
  // The check before this passes at the first moment both slots are closed. Half a second later it
  // is repeated, to catch a page that opens again late.
  await page.waitForTimeout(500)
  await expectOpen()
  expect(errors).toEqual([])
})

test('saves made on a screen of the story, and on the save page over it, show the game', async () => {
  const { page, errors, element, expectOpen, expectPictureOfGame } = await playUnderSavePage()
  await page.evaluate(`void qev.getExtension('ui-extension-host').open('ui:manage-saves', { mode: 'save' }, {}, true)`)
  await element('save-grid').click({ position: { x: 50, y: 50 } })
  await expectPictureOfGame(1)
  await element('tab-save').click()
  await expectOpen(Save)
  // The story's screen and the save page over it share one document, so two grids can have this
  // id, and the last is the one on top. With two columns, x 350 falls in the second cell, hence
  // slot 2.
  await element('save-grid')
    .last()
    .click({ position: { x: 350, y: 50 } })
  await expectPictureOfGame(2)
  expect(errors).toEqual([])
})

test('on the title screen, where there is no game to save, the tab for saving is left out', async () => {
  const { errors, open, element, expectOpen } = await playUnderSavePage()
  await open(Title)
  await open(Load, { mode: 'load', source: 'title' })
  await expectOpen(Load)
  // Counting does not wait, so a tab that is sure to come must be there before the other's absence
  // means anything.
  await element('tab-load').waitFor()
  expect(await element('tab-save').count()).toBe(0)
  expect(errors).toEqual([])
})
