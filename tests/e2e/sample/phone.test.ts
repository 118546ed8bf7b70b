import { expect, test } from 'vitest'
import { PATIENCE, setUpSample } from './game'

const start = setUpSample()

/** What guidelines for touch ask for at the least, in CSS pixels. */
const SMALLEST_TARGET_PX = 24

test('on a phone held sideways, a finger hits every control of the menus', async () => {
  const device = { viewport: { width: 844, height: 390 }, hasTouch: true }
  const game = await start({ device, atTitle: true })
  const { page } = game
  page.setDefaultTimeout(PATIENCE.timeout)

  const missed: Record<string, string[]> = {}
  async function measure(menu: string): Promise<void> {
    await page.getByRole('button', { name: menu, exact: true }).tap()
    const close = page.getByRole('button', { name: /^[✕×]$/ })
    await close.waitFor()
    const controls = page
      .locator('[data-game-ui-modal-id]', { has: close })
      .locator('button, [role=tab], [role=slider]')
    missed[menu] = await controls.evaluateAll((found, least) => {
      const isSmall = ({ width, height }: DOMRect) => width > 0 && Math.min(width, height) < least
      return found.filter((control) => isSmall(control.getBoundingClientRect())).map((control) => control.outerHTML)
    }, SMALLEST_TARGET_PX)
    await close.tap()
    await close.waitFor({ state: 'detached' })
  }
  for (const menu of ['读取存档', '鉴赏', '设置']) await measure(menu)
  await game.enter()
  await measure('历史')
  expect(missed).toEqual({ 读取存档: [], 鉴赏: [], 设置: [], 历史: [] })
})
