/*
 * Compares the cost of typing one glyph in the first and in the last paragraph of a full page, to
 * show whether paragraphs already on the page make it dearer. Probes put in before the page loads
 * count React commits and layout reads, and a typing meter gives running totals. Each measurement
 * is the difference between two readings, divided by the glyphs that appeared between them.
 */
import { setTimeout as sleep } from 'node:timers/promises'
import { test } from 'vitest'
import { setUpPlayer } from '../tests/e2e/player'
import { say, tell } from '../tests/e2e/tell'
import { report } from './figures'
import { countReactCommitsAndLayoutReads, installProbe } from './page-probe'
import { createTypingMeter } from './typing-meter'

const PARAGRAPHS = 20
const GLYPHS = 200
const SETTLING_MS = 1_000
const SAMPLE_MS = 2_000

const openPlayer = setUpPlayer()

test('a page of 20 paragraphs', async () => {
  const { page, url } = await openPlayer()
  // Init scripts run on navigation, so both have to be added before goto; the counters write to
  // the object that installProbe creates.
  await page.addInitScript(installProbe)
  await page.addInitScript(countReactCommitsAndLayoutReads)
  // padEnd repeats the sentence and cuts it at exactly 200 characters, so every paragraph is
  // equally long.
  const paragraph = {
    ...say(''.padEnd(GLYPHS, '潮水退了以后信还在邮筒里')),
    type: 'storyParagraph',
    props: { speed: 30 },
  }
  await tell(page, Array(PARAGRAPHS).fill(paragraph))
  const totals = await createTypingMeter(page, '[data-paragraph-active="true"]')
  await page.goto(url)
  // The index counts from 0 and nth-child from 1. Asking for the active mark as well makes the
  // locator match once that row's turn has come.
  const current = (index: number) =>
    page.locator(`[data-paragraph-row]:nth-child(${index + 1})[data-paragraph-active="true"]`)

  async function measure(index: number) {
    await current(index).locator('.typewriter-char-visible').first().waitFor({ state: 'attached' })
    // The page's entrance is no cost of a glyph.
    await sleep(SETTLING_MS)
    const before = await totals()
    await sleep(SAMPLE_MS)
    const after = await totals()
    // Glyphs must still be appearing throughout the sample, as their number is the divisor.
    const glyphs = after.glyphs - before.glyphs
    const perGlyph = (figure: 'scriptMs' | 'reactCommits' | 'layoutReads') => (after[figure] - before[figure]) / glyphs
    return { script: perGlyph('scriptMs'), commits: perGlyph('reactCommits'), layoutReads: perGlyph('layoutReads') }
  }

  const first = await measure(0)
  // Goes through 19 paragraphs to reach the twentieth. The first Enter completes the text being
  // typed, the second moves on; waiting after each keeps a key press from landing in the wrong
  // state.
  for (let index = 0; index < PARAGRAPHS - 1; index++) {
    await page.keyboard.press('Enter')
    await current(index).locator('[data-typewriter-complete]').waitFor({ state: 'attached' })
    await page.keyboard.press('Enter')
    await current(index + 1).waitFor({ state: 'attached' })
  }
  const last = await measure(PARAGRAPHS - 1)
  report('pages: React commits per glyph', '', last.commits)
  report('pages: layout reads per glyph', '', last.layoutReads)
  report('pages: script per glyph, paragraph 20 over 1', 'times', last.script / first.script)
})
