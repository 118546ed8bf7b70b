/*
 * Works the save page and the title through their visible buttons, where other tests call the
 * helpers of the game. The first test fills slot 3, overwrites it with a later line and loads that
 * line from the title of a reopened game. The second guards the position of the game view.
 */
import { expect, test } from 'vitest'
import { PATIENCE, setUpSample } from './game'
import { LINES } from './story'

const start = setUpSample()
const SECOND_LINE = '站台上有一条长椅'

test('a save made from the toolbar asks before it is overwritten, and loads from the title in a new tab', async () => {
  const game = await start()
  const { page } = game
  page.setDefaultTimeout(PATIENCE.timeout)
  const press = (name: string) => page.getByRole('button', { name, exact: true }).click()
  // A locator is looked up anew at each use, so this one can be made while slot 3 is still empty.
  const savedCard = page.getByRole('button', { name: '存档槽位 3，已有存档' })

  await press('存档')
  await page.getByRole('button', { name: '存档槽位 3，空槽位' }).click()
  await savedCard.getByText(LINES.first).first().waitFor()
  await page.keyboard.press('Escape')
  await savedCard.waitFor({ state: 'detached' })

  await game.readTo(SECOND_LINE)
  await press('存档')
  await savedCard.click()
  await page.getByText('是否覆盖存档 #03？').first().waitFor()
  await press('确认')
  await savedCard.getByText(SECOND_LINE).first().waitFor()
  expect(game.errors).toEqual([])

  const next = await game.reopen({ atTitle: true })
  await next.page.getByRole('button', { name: '读取存档' }).click(PATIENCE)
  await next.page.getByRole('button', { name: '存档槽位 3，已有存档' }).click(PATIENCE)
  expect(await next.restAt(SECOND_LINE)).toMatchObject({ showsTitle: false })
  await next.page.getByRole('button', { name: '快存' }).waitFor(PATIENCE)
  expect(next.errors).toEqual([])
})

test('scrolling a title entry into view does not move the game inside its window', async () => {
  const { page } = await start({ atTitle: true })
  await page
    .getByRole('button', { name: '开始游戏' })
    .evaluate((entry) => entry.scrollIntoView({ block: 'start', inline: 'start' }))
  // The box is measured from the viewport's corner, so a scrolled container would show up as a
  // negative x or y.
  expect(await page.locator('#game-view').boundingBox()).toMatchObject({ x: 0, y: 0 })
})
