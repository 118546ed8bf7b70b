import { mkdtemp, readdir } from 'node:fs/promises'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import type { Page } from 'playwright'
import { expect, test } from 'vitest'
import chapter from '../../samples/showcase/assets/chapters/steam.json'
import { attachDesktopShell } from '../../scripts/hosts/desktop-shell.mjs'
import { attachSteam } from '../../scripts/hosts/desktop-steam.mjs'
import { setUpHostPlayer } from './host-player'
import { changeFile, readOnTo, systemsOf, waitForGameView, waitForLine } from './player'

const { openPlayer, folder } = setUpHostPlayer(fileURLToPath(new URL('../../samples/showcase', import.meta.url)))

/** Plays the chapter first, without its picture, which is slow to draw in software. */
async function openChapter(page: Page, url: string): Promise<void> {
  const fragments = chapter.fragments.map(({ blocks, ...fragment }) => ({
    ...fragment,
    blocks: blocks.filter(({ type }) => type !== 'scene'),
  }))
  await changeFile(page, 'assets/chapters/welcome.json', { fragments })
  await page.goto(url)
  await waitForGameView(page)
}

async function openUnderSteam(page: Page, url: string, userDataDir: string) {
  // The shell comes first because Steam is attached to it, and both come before the page loads, so
  // the game finds them at its start.
  const shell = await attachDesktopShell(page, { userDataDir })
  const steam = attachSteam(page, shell, { userDataDir })
  await openChapter(page, url)
  return steam
}

const launcherOf = (page: Page) => page.getByRole('button', { name: /Steam/ })

function isInAutoMode(page: Page): Promise<boolean> {
  // This function runs in the page, where the imports do not exist, so the key is handed over as
  // an argument.
  return page.evaluate((key) => {
    const engine: QEVEngine = Reflect.get(globalThis, 'qev')
    return engine.getSubSystem(key).isInAutoMode()
  }, QEVEngineSubSystem.ScriptingSystem)
}

test('the chapter reports each step to Steam once, and its saves are in the folder of the account', async () => {
  const { page: first, url, errors } = await openPlayer()
  const userDataDir = await mkdtemp(join(folder, 'user-'))
  const steam = await openUnderSteam(first, url, userDataDir)
  await readOnTo(first, '寄出的信一共有 1 封')
  const systems = await systemsOf(first)
  await systems.evaluate(({ archive }) => archive.quickSave())
  await readOnTo(first, '已经有 1 枚邮戳')
  // Loading goes back to a line before the postmark. What Steam was told must stay as it was: one
  // unlock, one letter and one postmark, neither taken back nor counted twice.
  await systems.evaluate(({ archive }) => archive.quickLoad())
  await waitForLine(first, '寄出的信一共有 1 封')
  expect([steam.unlocks, Object.fromEntries(steam.stats)]).toEqual([['FIRST_LETTER'], { letters: 1, postmarks: 1 }])
  await first.close()

  // Nothing but the Steam folder may appear here, so the saves cannot have gone elsewhere in the
  // user folder.
  expect(await readdir(userDataDir)).toEqual(['steam'])
  expect(await readdir(steam.folder, { recursive: true })).toContainEqual(expect.stringMatching(/quick\.save$/))
  const page = await first.context().newPage()
  // Steam is attached anew to the same folder, and the new page has to load the save that the
  // closed one made.
  await openUnderSteam(page, url, userDataDir)
  await (await systemsOf(page)).evaluate(({ archive }) => archive.quickLoad())
  await waitForLine(page, '寄出的信一共有 1 封')
  expect(errors).toEqual([])
})

test('auto mode rests under the overlay and the panel, whose keys and presses the game does not hear', async () => {
  const { page, url, errors } = await openPlayer({ locale: 'zh-CN' })
  const steam = await openUnderSteam(page, url, await mkdtemp(join(folder, 'user-')))
  await readOnTo(page, '只有桌面端')
  await page.keyboard.press('a')
  await expect.poll(() => isInAutoMode(page)).toBe(true)

  await steam.showOverlay(true)
  expect(await isInAutoMode(page)).toBe(false)
  await steam.showOverlay(false)
  // Auto mode must come back by itself, since no key was pressed in between.
  expect(await isInAutoMode(page)).toBe(true)

  await launcherOf(page).click()
  const dialog = page.getByRole('dialog')
  await dialog.getByText('测试玩家').waitFor()
  const systems = await systemsOf(page)
  const linesRead = () => systems.evaluate(({ history }) => history.getHistoryData().length)
  // The length of the history shows whether the story moved: if the game heard Enter or the click
  // on the backdrop, lines could be added.
  const before = await linesRead()
  // The last one opens the notebook wherever in the game the focus is.
  for (const key of ['Enter', 'ArrowDown', 'a', 'n']) await page.keyboard.press(key)
  // On the backdrop, where the game would take it.
  await page.mouse.click(2, 2)
  expect([await isInAutoMode(page), await linesRead()]).toEqual([false, before])
  expect(await page.locator('.example-notebook').count()).toBe(0)
  await page.keyboard.press('Escape')
  await dialog.waitFor({ state: 'detached' })
  // The 'a' pressed in the panel must not have reached the game, where it would have switched the
  // mode and changed what is restored here.
  expect(await isInAutoMode(page)).toBe(true)
  // The game hears its keys again.
  await page.keyboard.press('a')
  await expect.poll(() => isInAutoMode(page)).toBe(false)
  expect(errors).toEqual([])
})

test('in a plain browser the chapter plays through, and the panel is not even fetched', async () => {
  const { page, url, errors } = await openPlayer()
  const fetched: string[] = []
  // Listening starts before the page is opened, so the requests made during loading are listed
  // too.
  page.on('request', (request) => fetched.push(request.url()))
  await openChapter(page, url)
  // The same line says 1 when Steam is attached; without it the count stays at 0 and the story
  // still goes on.
  await readOnTo(page, '寄出的信一共有 0 封')
  await readOnTo(page, '没有连接 Steam')
  await readOnTo(page, '刚才还拍了一张')
  expect(await launcherOf(page).count()).toBe(0)
  expect(fetched.filter((address) => /steam-tools/.test(address))).toEqual([])
  expect(errors).toEqual([])
})
