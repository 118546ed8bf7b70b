/*
 * Checks on a touch screen of 844 by 390 that a finger reaches the controls of the sample and of
 * the built-in pages. The sample's menus are opened by tapping, the built-in ones by calls into
 * the engine, once for each theme. Both are measured by missedOn, which first waits until nothing
 * loads or moves. The last test sends touches beside a button and a slider and checks what they
 * do.
 */
import { fileURLToPath } from 'node:url'
import { IN_MOTION_ATTRIBUTE } from '@engine/types/input'
import { PERSONALIZATION_SHELL_THEME_IDS } from '@engine/types/theme'
import type { Page } from 'playwright'
import { describe, expect, test } from 'vitest'
import { setUpPlayer, waitForLine } from '../player'
import { findMissedControls } from '../touch-targets'
import { PATIENCE, setUpSample } from './game'

const PHONE = { viewport: { width: 844, height: 390 }, hasTouch: true }

const startSample = setUpSample()

test('on a phone held sideways, a finger hits every control of the menus and the toolbar', async () => {
  const game = await startSample({ device: PHONE, atTitle: true })
  const { page } = game
  page.setDefaultTimeout(PATIENCE.timeout)

  // A control that is still fading in takes no presses from beside it.
  const expectNoneMissed = () => expect.poll(() => missedOn(page), PATIENCE).toEqual([])
  async function expectReachable(menu: string): Promise<void> {
    await page.getByRole('button', { name: menu, exact: true }).tap()
    const close = page.getByRole('button', { name: /^[✕×]$/ })
    await close.waitFor()
    await expectNoneMissed()
    await close.tap()
    // Without this wait, the next call could find the close button of the menu that is just
    // leaving.
    await close.waitFor({ state: 'detached' })
  }
  for (const menu of ['读取存档', '鉴赏', '设置']) await expectReachable(menu)
  await game.enter()
  await expectNoneMissed()
  await expectReachable('历史')
})

describe('the built-in pages, which are drawn for larger screens', () => {
  const openPlayer = setUpPlayer(fileURLToPath(new URL('../../../samples/minimal', import.meta.url)))

  test('a finger hits every control, in every theme', async () => {
    const { page, url } = await openPlayer(PHONE)
    // A page wears the theme that is set when it opens, so that one start of the game shows them all.
    await page.addInitScript(() => {
      // The real parse is kept before it is replaced, or the new function would call itself
      // without end.
      const { parse } = JSON
      const looks: object[] = []
      Object.assign(globalThis, { looks })
      JSON.parse = (text, reviver) => {
        const value = parse(text, reviver)
        // Only a value with characters inside its characters gets a personalization; the rest pass
        // unchanged. The list keeps the same object that the caller receives, so a theme set on it
        // later reaches the game without a reload.
        if (!value?.characters?.characters) return value
        const personalization = {}
        looks.push(personalization)
        return { ...value, personalization }
      }
    })
    await page.goto(url)
    await page.getByRole('button', { name: '开始游戏' }).waitFor(PATIENCE)

    const missed: Record<string, string[]> = {}
    for (const id of PERSONALIZATION_SHELL_THEME_IDS) {
      await page.evaluate(`for (const look of looks) look.active = { shellTheme: { source: 'preset', id: '${id}' } }`)
      for (const screen of ['settings', 'load']) {
        const slot = `'internal.system.${screen}'`
        // With void, evaluate does not wait for what invoke returns, and the test can go on while
        // the page is open.
        await page.evaluate(`void qev.getInternalSystemSlotHost().invoke(${slot}, {}, { modal: true })`)
        // One selector serves both screens: a slider or the grid of saves shows that the page is
        // there.
        await page.locator('[data-visual-ui-root] :is([role="slider"], .vui-save-grid)').first().waitFor(PATIENCE)
        missed[`${id} ${screen}`] = await missedOn(page)
        await page.evaluate(`qev.getInternalSystemSlotHost().close(${slot})`)
        await page
          .locator('[data-visual-ui-root] :is([role="slider"], .vui-save-grid)')
          .first()
          .waitFor({ state: 'detached' })
      }
    }
    // The misses of all themes and screens are gathered first, so that a failure lists them
    // together under keys such as an id followed by "settings".
    expect(Object.entries(missed).filter(([, controls]) => controls.length > 0)).toEqual([])
  })

  test('a touch beside a button presses it, and one beside a slider moves it', async () => {
    const { page, url, errors } = await openPlayer(PHONE)
    await page.goto(url)
    await page.getByRole('button', { name: '开始游戏' }).tap(PATIENCE)
    await waitForLine(page, '末班车晚了十分钟')
    const button = page.getByRole('button', { name: '设置' })
    // The title page lies over it until it has faded.
    await button.tap({ trial: true, ...PATIENCE })
    const settings = await button.boundingBox()
    if (!settings) throw new Error('No toolbar')
    // In the middle of the button's width, but 8 pixels above its top edge: a button at y 340 is
    // touched at y 332.
    await page.touchscreen.tap(settings.x + settings.width / 2, settings.y - 8)

    const slider = page.getByRole('slider').first()
    await slider.waitFor(PATIENCE)
    // The slider's place is measured next, and would be out of date if the page were still moving.
    await waitUntilSettled(page)
    const track = await slider.boundingBox()
    if (!track) throw new Error('No slider')
    const finger = await page.context().newCDPSession(page)
    // The share runs along the track, 4 pixels above it: with x 100 and width 200, a share of 0.3
    // touches x 160.
    const touch = (type: 'touchStart' | 'touchMove', share: number) =>
      finger.send('Input.dispatchTouchEvent', {
        type,
        touchPoints: [{ x: track.x + track.width * share, y: track.y - 4 }],
      })
    await touch('touchStart', 0.8)
    for (const share of [0.7, 0.6, 0.5, 0.4, 0.3]) await touch('touchMove', share)
    await finger.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] })
    // The finger was last at 0.3 of the track, hence 30.
    await expect.poll(() => slider.getAttribute('aria-valuenow')).toBe('30')
    // The same line is still there, so none of the touches has moved the story on.
    expect(await page.locator('#app').textContent()).toContain('末班车晚了十分钟')
    expect(errors).toEqual([])
  })
})

/** Nothing can be pressed while it comes in. */
async function waitUntilSettled(page: Page): Promise<void> {
  await page
    .locator(`[data-visual-ui-assets="loading"], [${IN_MOTION_ATTRIBUTE}]`)
    .first()
    .waitFor({ state: 'detached' })
}

async function missedOn(page: Page): Promise<string[]> {
  await waitUntilSettled(page)
  const { measured, missed } = await findMissedControls(page)
  // A page without controls would miss none, so at least one must have been measured for an empty
  // list to count.
  expect(measured).toBeGreaterThan(0)
  return missed
}
