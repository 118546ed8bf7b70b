/*
 * Simulates a server whose old player files vanish while the game is open. The game waits on the
 * title until its files are fetched ahead, then has to play to the end, open the save page and
 * draw a thumbnail without them.
 */
import { expect, test } from 'vitest'
import { systemsOf } from '../player'
import { setUpSample } from './game'
import { LINES } from './story'

const startGame = setUpSample()

test('a running game outlives an update that takes its code from the server, and its saves keep their pictures', async () => {
  const game = await startGame({ atTitle: true })
  // The last file that is fetched ahead.
  await game.page.locator('link[href*="/stage-clips-"]').waitFor({ state: 'attached' })
  // The order matters: blocked any earlier, the files fetched ahead would be missing too.
  await game.page.route('**/player/*.{js,css}', (route) => route.fulfill({ status: 404 }))
  await game.enter()
  await game.readTo(LINES.postOffice)
  await game.page.getByRole('button', { name: '存档', exact: true }).click()
  await game.page.locator('.vui-save-cell').first().waitFor()
  await game.page.keyboard.press('Escape')
  const save = await (await systemsOf(game.page)).evaluate(({ archive }) => archive.save(1))
  expect(save.snapshotBase64Image).toMatch(/^data:image/)
  await game.rushUntil(({ transcript }) => transcript.at(-1)?.includes('全文完'))
  expect(game.uncaught).toEqual([])
})
