/*
 * Checks what a published game reports to a statistics service, both when its page is left and
 * when it crashes. A local service stores each batch in `received` and answers with `status`; the
 * tests share both, so each clears the map before it counts. The game is opened under a made-up
 * host name, with the address of the service written into its config.
 */
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Page } from 'playwright'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { launchOptions } from '../../scripts/chromium.mjs'
import { startStatisticsService } from '../../scripts/hosts/statistics-service.mjs'
import { changeFile, PUBLISHED_HOST, readOnTo, SLOW, setUpPlayer, waitForLine } from './player'
import { LINES, SMALL_GAME } from './small-game'

const launch = launchOptions()
// Chromium resolves the made-up name to this machine. The rule has to be in the arguments before
// setUpPlayer is given them.
launch.args.push(`--host-resolver-rules=MAP ${PUBLISHED_HOST} 127.0.0.1`)
const openPlayer = setUpPlayer(SMALL_GAME, undefined, launch)

const MINUTE = 60_000

/** What the service answers. */
let status = 200
/** By the id of their batch, which may come twice. */
const received = new Map<string, string[]>()
let service: Awaited<ReturnType<typeof startStatisticsService>>
beforeAll(async () => {
  // A batch is stored even when the answer refuses it, and one that is sent again replaces its own
  // entry instead of adding a second.
  service = await startStatisticsService(({ batchId, events }) => {
    received.set(
      batchId,
      events.map(({ type }) => type),
    )
    return status
  })
})
afterAll(() => service.close())

/** Opens the game as one that is published, and reads its first line. */
async function openPublished(page: Page, url: string, operationsKey?: string): Promise<void> {
  const analytics = { official: true, gameVersion: '1.0', endpoint: service.url, operationsKey }
  const config = JSON.parse(readFileSync(join(SMALL_GAME, 'config.json'), 'utf8'))
  // As text: only the browser can find the made-up host, so the file cannot be fetched and changed on the way.
  await changeFile(page, 'config.json', JSON.stringify({ ...config, analytics }))
  await page.goto(url.replace('127.0.0.1', PUBLISHED_HOST))
  await waitForLine(page, LINES.home)
}

test.each([
  ['with a key', `wtr_${'k'.repeat(32)}`, ['session_start', 'chapter_enter', 'session_end']],
  ['without one', '', ['session_start', 'session_end']],
])('a page that is left reports its session, %s the story too', async (_, operationsKey, expected) => {
  const { page, url, errors } = await openPlayer()
  received.clear()
  await openPublished(page, url, operationsKey)
  await readOnTo(page, LINES.harbour)
  await page.goto('about:blank')
  // The batches are joined because the events may come in one or in several; only their order
  // counts.
  await expect.poll(() => [...received.values()].flat(), SLOW).toEqual(expected)
  expect(errors).toEqual([])
})

test('the session of a page that crashed is reported by the next one, though the service is down at first', async () => {
  const { page: crashing, url } = await openPlayer()
  await openPublished(crashing, url)
  const context = crashing.context()
  const developerTools = await context.newCDPSession(crashing)
  // The wait starts before the crash is asked for, so the event cannot be missed.
  const crash = crashing.waitForEvent('crash')
  // The page cannot answer any more.
  developerTools.send('Page.crash').catch(() => {})
  await crash
  await crashing.close()

  received.clear()
  status = 500
  const next = await context.newPage()
  // The clock is set before the page loads, so the crashed session already looks four minutes old
  // to it.
  await next.clock.install({ time: Date.now() + 4 * MINUTE })
  await openPublished(next, url)
  await next.clock.fastForward(10_000)
  // The first two events belong to the crashed session, the third to the page that reports it.
  const events = ['session_start', 'session_end', 'session_start']
  await expect.poll(() => [...received.values()], SLOW).toEqual([events])
  const [batchId] = received.keys()
  received.clear()
  status = 200
  await next.clock.fastForward(4 * MINUTE)
  // The batch must come again under the same id and with the same events, which lets a service
  // tell a repeat from something new.
  await expect.poll(() => [...received], SLOW).toEqual([[batchId, events]])
})
