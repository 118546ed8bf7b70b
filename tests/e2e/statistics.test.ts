import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { launchOptions } from '../../scripts/chromium.mjs'
import { startStatisticsService } from '../../scripts/hosts/statistics-service.mjs'
import { changeFile, setUpPlayer } from './player'
import { LINES, readOnTo, SLOW, SMALL_GAME, waitForLine } from './small-game'

// A game on this machine is never counted, so the browser takes it for another.
const launch = launchOptions()
launch.args.push('--host-resolver-rules=MAP play.test 127.0.0.1')
const openPlayer = setUpPlayer(SMALL_GAME, undefined, launch)

/** By the id of their batch, which may come twice. */
const received = new Map<string, string[]>()
let service: Awaited<ReturnType<typeof startStatisticsService>>
beforeAll(async () => {
  service = await startStatisticsService(
    ({ batchId, events }) =>
      void received.set(
        batchId,
        events.map(({ type }) => type),
      ),
  )
})
afterAll(() => service.close())

test.each([
  ['with a key', `wtr_${'k'.repeat(32)}`, ['session_start', 'chapter_enter', 'session_end']],
  ['without one', '', ['session_start', 'session_end']],
])('a page that is left reports its session, %s the story too', async (_, operationsKey, expected) => {
  const { page, url, errors } = await openPlayer()
  const analytics = { official: true, gameVersion: '1.0', endpoint: service.url, operationsKey }
  const config = JSON.parse(readFileSync(join(SMALL_GAME, 'config.json'), 'utf8'))
  // As text: only the browser can find the made-up host, so the file cannot be fetched and changed on the way.
  await changeFile(page, 'config.json', JSON.stringify({ ...config, analytics }))
  received.clear()
  await page.goto(url.replace('127.0.0.1', 'play.test'))
  await waitForLine(page, LINES.home)
  await readOnTo(page, LINES.harbour)
  await page.goto('about:blank')
  await expect.poll(() => [...received.values()].flat(), SLOW).toEqual(expected)
  expect(errors).toEqual([])
})
