import type { Page } from 'playwright'
import { expect, test } from 'vitest'
import { setUpPlayer, systemsOf } from '../tests/e2e/player'
import { startOnMap, TOWN, townScreen } from '../tests/e2e/town-page'
import { elapsedMs, median, report } from './figures'

const SCHEDULE_VARIABLE = 'wistral.ferrowick.制作日程存档'
const PATIENCE = { timeout: 60_000 }
const LOADS = 5
/** Each way to the studio and back is two rounds. */
const WAYS = 10

const openPlayer = setUpPlayer(TOWN)

declare global {
  var abortListeners: number
}

/** Runs in the page before its scripts. A listener that was called is gone too. */
function countAbortListeners(): void {
  globalThis.abortListeners = 0
  const { addEventListener, removeEventListener } = AbortSignal.prototype
  const live = new WeakMap<AbortSignal, Set<unknown>>()
  AbortSignal.prototype.addEventListener = function (type: string, listener: never, options?: AddEventListenerOptions) {
    const listeners = live.get(this) ?? new Set()
    live.set(this, listeners)
    if (!this.aborted && !listeners.has(listener)) abortListeners++
    listeners.add(listener)
    this.onabort ??= () => {
      abortListeners -= listeners.size
      listeners.clear()
    }
    addEventListener.call(this, type, listener, options)
  }
  AbortSignal.prototype.removeEventListener = function (type: string, listener: never) {
    if (live.get(this)?.delete(listener)) abortListeners--
    removeEventListener.call(this, type, listener)
  }
}

/** Saves the game on the map, on that day and with its events behind it. */
async function saveOn(page: Page, day: number): Promise<void> {
  const systems = await systemsOf(page)
  await systems.evaluate(
    async ({ archive, variables }, { name, day }) => {
      const [schedule] = variables.getValue(name) as [{ 每日事件: { location: string }[][] }]
      const visited = schedule.每日事件[day - 1]?.map(({ location }) => location)
      variables.setValue(name, [{ ...schedule, day, visited }])
      await archive.quickSave()
    },
    { name: SCHEDULE_VARIABLE, day },
  )
}

async function loadMs(page: Page): Promise<number> {
  const systems = await systemsOf(page)
  return elapsedMs(async () => {
    await systems.evaluate(({ archive }) => archive.quickLoad())
    await townScreen(page, 'map-hud').getByRole('button', { name: '回工作室' }).waitFor(PATIENCE)
  })
}

async function goToStudioAndBack(page: Page): Promise<void> {
  await townScreen(page, 'map-hud').getByRole('button', { name: '回工作室' }).click(PATIENCE)
  await townScreen(page, 'workshop').getByRole('button', { name: '回到小镇地图' }).click(PATIENCE)
  await townScreen(page, 'map-hud').getByRole('button', { name: '回工作室' }).waitFor(PATIENCE)
}

const countLeftovers = (page: Page) =>
  page.evaluate(() => ({
    listeners: abortListeners,
    containers: document.querySelectorAll('[data-game-ui-container-id], [data-game-ui-modal-id]').length,
  }))

test('loads and rounds', async () => {
  const { page, url } = await openPlayer({ reducedMotion: 'reduce' })
  await page.addInitScript(countAbortListeners)
  await startOnMap(page, url)

  async function loadOn(day: number): Promise<number> {
    await saveOn(page, day)
    await loadMs(page)
    const times: number[] = []
    for (let load = 0; load < LOADS; load++) times.push(await loadMs(page))
    return median(times)
  }
  const firstDay = await loadOn(1)
  const lastDay = await loadOn(8)
  report('town days: load on day 1', 'ms', firstDay)
  report('town days: load on day 8, over day 1', 'times', lastDay / firstDay)

  await goToStudioAndBack(page)
  const before = await countLeftovers(page)
  for (let way = 0; way < WAYS; way++) await goToStudioAndBack(page)
  const after = await countLeftovers(page)
  expect(before.containers).toBeGreaterThan(0)
  report('town days: listeners left by 20 rounds', 'listeners', after.listeners - before.listeners)
  report('town days: containers left by 20 rounds', 'containers', after.containers - before.containers)
})
