/*
 * Measures the built player from outside, in a page driven by Playwright: the save screen, the
 * frames and commits of a page at rest, and a dragged slider. Probe scripts go into the page
 * before it loads and gather their numbers in a global named probe, which the tests read through
 * page.evaluate. playSample leads to the first finished line, where most of the tests begin.
 * Pauses between the steps keep entrances and fades out of the counts.
 */
import { setTimeout as sleep } from 'node:timers/promises'
import type { Page } from 'playwright'
import { expect, test } from 'vitest'
import { setUpPlayer } from '../tests/e2e/player'
import { report } from './figures'
import { countReactCommitsAndLayoutReads, installProbe, watchRedrawnElements, watchSaveScreen } from './page-probe'

const OPENINGS = 5
const SLIDER_MOVES = 10
/** The sample's stage at its full size is slow to draw in software. */
const PATIENCE_MS = 120_000
const REST_MS = 10_000
/** Lets a screen's entrance end. */
const SETTLE_MS = 1_000

const openPlayer = setUpPlayer()

const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click()

/** The sample at its first line. The watchers are installed before the page's own scripts run. */
async function playSample(...watchers: (() => void)[]): Promise<Page> {
  const { page, url } = await openPlayer()
  page.setDefaultTimeout(PATIENCE_MS)
  // Init scripts take effect at the next navigation, so they have to be added before goto.
  for (const script of [installProbe, ...watchers]) await page.addInitScript(script)
  await page.goto(url)
  await press(page, '开始游戏')
  await page.locator('.dialogue-text-content[data-typewriter-complete]').waitFor()
  return page
}

test('the save screen', async () => {
  const page = await playSample(watchSaveScreen)
  const firstSlot = page.locator('.vui-save-activation').first()
  const question = page.getByRole('alertdialog')
  async function saveOver(): Promise<void> {
    await firstSlot.click()
    await question.getByRole('button').last().click()
    // Waits until the question is gone, so that the next click reaches the slot and not the
    // dialog.
    await question.waitFor({ state: 'detached' })
  }
  async function close(): Promise<void> {
    await page.locator('[data-visual-ui-id="close"]').click()
    await firstSlot.waitFor({ state: 'detached' })
  }

  await press(page, '存档')
  // The first click fills the slot without a question. Once the slot shows its save, saveOver can
  // rely on being asked to confirm.
  await firstSlot.click()
  await page.getByRole('button', { name: '已有存档' }).waitFor()
  await saveOver()
  const requests: string[] = []
  // Listening starts after the first confirmation, so only what the second one loads again is
  // counted. Data and blob URLs do not start with http and are left out.
  page.on('request', (request) => request.url().startsWith('http') && requests.push(request.url()))
  await saveOver()
  report('shell: requests for the second confirmation', 'requests', requests.length)
  const captures = await page.evaluate(() => probe.pageCaptures)
  expect(captures).toBeGreaterThan(0)
  report('shell: page captures for an opening with three saves', 'captures', captures)

  for (let opening = 0; opening < OPENINGS; opening++) {
    await close()
    await press(page, '存档')
  }
  await close()
  // The screen was opened once at the start and then five more times, so six times are expected:
  // one first and five later. With no entry at all, first becomes NaN.
  const [first = Number.NaN, ...later] = await page.evaluate(() => probe.pressToSaveScreenMs)
  expect(later).toHaveLength(OPENINGS)
  report('shell: press to the save screen, first time', 'ms', first)
  report('shell: press to the save screen', 'ms', ...later)
})

/** Request ids count up, so this also sees libraries that took their own reference to the function. */
async function countFrames(page: Page): Promise<number> {
  await sleep(SETTLE_MS)
  const requestId = () =>
    page.evaluate(
      () =>
        new Promise<number>((resolve) => {
          // The callback runs after the assignment, so it can resolve with the id of its own
          // request.
          const id = requestAnimationFrame(() => resolve(id))
        }),
    )
  const first = await requestId()
  await sleep(REST_MS)
  // The second reading makes a request itself, hence the 1 taken off: ids 100 and 101 mean 0
  // frames in between, 100 and 701 mean 600.
  return (await requestId()) - first - 1
}

test('a page that waits', async () => {
  const { page, url } = await openPlayer()
  page.setDefaultTimeout(PATIENCE_MS)
  await page.goto(url)
  await page.getByRole('button', { name: '开始游戏' }).waitFor()
  // The scene's own fade, and the entrance of the title.
  await sleep(5 * SETTLE_MS)
  report('shell: animation frames in 10 s, title', 'frames', await countFrames(page))
  await press(page, '开始游戏')
  await page.locator('.dialogue-text-content[data-typewriter-complete]').waitFor()
  await sleep(5 * SETTLE_MS)
  report('shell: animation frames in 10 s, finished line', 'frames', await countFrames(page))
  await press(page, '设置')
  await sleep(5 * SETTLE_MS)
  report('shell: animation frames in 10 s, open menu', 'frames', await countFrames(page))
})

test('the toolbar over a line that stands still', async () => {
  const page = await playSample(countReactCommitsAndLayoutReads)
  await page.getByRole('button', { name: '自动' }).waitFor()
  await sleep(SETTLE_MS)
  // The count so far is taken as a base and must be above 0. Otherwise a probe that hears nothing
  // from React would pass for a page at perfect rest.
  const before = await page.evaluate(() => probe.reactCommits)
  expect(before, 'React reports its commits').toBeGreaterThan(0)
  await sleep(REST_MS)
  report('shell: commits in 10 s of rest', 'commits', (await page.evaluate(() => probe.reactCommits)) - before)
})

test('a slider of the settings', async () => {
  const page = await playSample(watchRedrawnElements)
  await press(page, '设置')
  const track = page.locator('[data-visual-ui-id="control-0-1"] [data-visual-ui-slider-track]')
  await track.hover()
  // The button stays down from here on, so the mouse moves below drag the slider. The pause lets
  // the effects of the press end first.
  await page.mouse.down()
  await sleep(SETTLE_MS)
  const box = await track.boundingBox()
  if (!box) throw new Error('The slider is not shown.')

  const takeRedrawn = () =>
    page.evaluate(async () => {
      // Waits for a frame, so that the redraw caused by the last move has been recorded. splice
      // then empties the list for the next move, and the Set counts an element once however often
      // it was drawn.
      await new Promise(requestAnimationFrame)
      return [...new Set(probe.redrawnElements.splice(0))]
    })
  // Throws away what hovering and pressing had redrawn.
  await takeRedrawn()
  const counts: number[] = []
  for (let move = 0; move < SLIDER_MOVES; move++) {
    // Steps in tenths of the track: move 0 is its left edge, move 3 lies at 30 % and move 9 at 90
    // %.
    await page.mouse.move(box.x + (box.width * move) / SLIDER_MOVES, box.y)
    const redrawn = await takeRedrawn()
    // Proves that the drag reached the slider, since a move without effect would report a
    // flattering 0.
    expect(redrawn).toContain('control-0-1')
    counts.push(redrawn.length)
  }
  report('shell: elements drawn again for a move of a slider', 'elements', Math.max(...counts))
})
