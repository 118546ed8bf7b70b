/*
 * Plays dialogue in a real page and measures the cost of each typed glyph, the same cost on a
 * translated page, and the delay from a key press to the next line's first glyph. Probes are added
 * as init scripts before `goto`, so they are in place before the page's own code runs. The typing
 * meter gives running totals, and every cost per glyph is a difference of two totals divided by
 * the glyphs typed between them.
 */
import { readdirSync } from 'node:fs'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import type { Page } from 'playwright'
import { expect, test } from 'vitest'
import { setUpPlayer } from '../tests/e2e/player'
import { say, tell } from '../tests/e2e/tell'
import { median, report } from './figures'
import { countReactCommitsAndLayoutReads, installProbe, watchFirstGlyphs } from './page-probe'
import { BENCH_PLAYER } from './places.mjs'
import { createTypingMeter } from './typing-meter'

const GLYPHS = 500
/**
 * The first line comes without a press, so 15 presses need 16 lines.
 */
const PRESSES = 15
const SAMPLE_MS = 1_000
/** Lets the box come to rest: a press during its fade only hurries that. */
const READING_MS = 500

const openPlayer = setUpPlayer()

/** `prepare` runs while the line's first glyphs show. */
async function typeLine(prepare?: (page: Page) => Promise<void>) {
  const { page, url } = await openPlayer()
  await page.addInitScript(installProbe)
  await page.addInitScript(countReactCommitsAndLayoutReads)
  const props = { characterId: 'tang', showCharacter: false, voiceBlip: true }
  // `padEnd` repeats the phrase and cuts it at exactly 500 characters, the count at which the
  // sampling loop stops.
  await tell(page, [{ ...say(''.padEnd(GLYPHS, '潮水退了以后信还在邮筒里')), type: 'dialogue', props }])
  const totals = await createTypingMeter(page, '.dialogue-text-content')
  await page.goto(url)
  await page.waitForSelector('.typewriter-char-visible', { state: 'attached' })

  await prepare?.(page)
  // The box's entrance and the end of the line are no cost of a glyph.
  await sleep(SAMPLE_MS)
  const first = await totals()
  let last = first
  const scriptMs: number[] = []
  const taskMs: number[] = []
  // Takes a sample about once a second. If script time grows by 15 ms while 30 glyphs appear, the
  // sample is 0.5 ms per glyph. The loop ends when the line is complete or the count falls, and
  // that last interval is dropped because typing filled only part of it.
  for (;;) {
    await sleep(SAMPLE_MS)
    const now = await totals()
    const glyphs = now.glyphs - last.glyphs
    if (now.glyphs === GLYPHS || glyphs < 0) break
    // Nothing to divide by. `last` stays where it is, so the next sample spans this second too.
    if (glyphs === 0) continue
    scriptMs.push((now.scriptMs - last.scriptMs) / glyphs)
    taskMs.push((now.taskMs - last.taskMs) / glyphs)
    last = now
  }
  // A count of zero would mean that the commit hook never took hold, and the commits per glyph
  // would then say nothing.
  expect(first.reactCommits, 'React reports its commits').toBeGreaterThan(0)
  return { page, first, last, scriptMs, taskMs }
}

test('a spoken line of 500 glyphs', async () => {
  const { first, last, scriptMs, taskMs } = await typeLine()
  // If typing ended before one full sample, `last` is still `first` and the sample lists are
  // empty. Their median is then NaN, and `report` throws instead of recording a figure.
  const glyphs = last.glyphs - first.glyphs
  report('text: script per glyph, line of 500', 'ms', ...scriptMs)
  report('text: script, style and paint per glyph', 'ms', ...taskMs)
  report('text: layouts per glyph', '', (last.layouts - first.layouts) / glyphs)
  report('text: layout reads per glyph', '', (last.layoutReads - first.layoutReads) / glyphs)
  report('text: React commits per glyph', '', (last.reactCommits - first.reactCommits) / glyphs)
})

test('the same line while the interface is translated', async () => {
  // In this order, a machine that gets faster or slower all the time changes nothing.
  const [first, translated, again, last] = [
    await typeLine(),
    await typeLine(startTranslation),
    await typeLine(startTranslation),
    await typeLine(),
  ]
  const translatedMs = median([...translated.scriptMs, ...again.scriptMs])
  report(
    'services: script per glyph, translated page',
    'x',
    translatedMs / median([...first.scriptMs, ...last.scriptMs]),
  )
  // Read from the first of the two translated runs. The counter lives in that run's page, which is
  // why `typeLine` returns the page.
  const writes = await translated.page.evaluate(() => Reflect.get(globalThis, 'textWrites'))
  report('services: texts written by the translation', '', Number(writes))
})

/** As the first gallery scene does it, without drawing one. */
async function startTranslation(page: Page): Promise<void> {
  const folder = join(BENCH_PLAYER, 'player')
  // Part of the file name varies, so the program is looked up by its fixed beginning.
  const program = readdirSync(folder).find((file) => /^scene-preview.*\.js$/.test(file))
  // As text, because the benchmark's own imports are rewritten.
  const preview = await page.evaluateHandle(`import('/player/${program}')`)
  await preview.evaluate(async (exports) => {
    localStorage.setItem('studio-ui-locale', 'en-US')
    const refuse = () => {
      throw new Error('No engine')
    }
    const scenes = Reflect.get(Object(exports), 'createSceneRenderAPI')(Reflect.get(globalThis, 'qev'), refuse)
    // If the mount asks for an engine, `refuse` makes it fail. That failure is swallowed, and the
    // check of `lang` below decides whether the translation is on.
    await scenes.mount(document.body, [{ assetPath: 'none' }]).catch(() => {})
    if (document.documentElement.lang !== 'en-US') throw new Error('The page is not translated')

    // Typing only adds nodes, so every change of a text is the translation's.
    const nodeValue = Object.getOwnPropertyDescriptor(Node.prototype, 'nodeValue') ?? {}
    // Starts at zero only now, so texts rewritten before this point are not counted. The new
    // setter still calls the native one, so the page's texts go on changing as before.
    Reflect.set(globalThis, 'textWrites', 0)
    Object.defineProperty(Node.prototype, 'nodeValue', {
      ...nodeValue,
      set(text) {
        Reflect.set(globalThis, 'textWrites', Reflect.get(globalThis, 'textWrites') + 1)
        nodeValue.set?.call(this, text)
      },
    })
  })
}

test('from a press to the next line', async () => {
  const { page, url } = await openPlayer()
  await page.addInitScript(installProbe)
  await page.addInitScript(watchFirstGlyphs)
  const lines = Array.from({ length: PRESSES + 1 }, (_, index) => `第${index}句。`)
  await tell(page, lines.map(say))
  await page.goto(url)
  for (const [index, hasText] of lines.entries()) {
    if (index > 0) await page.keyboard.press('Enter')
    // The press must find a finished line, so that it asks for the next one and does not merely
    // complete the current one.
    await page.locator('.dialogue-text-content[data-typewriter-complete]', { hasText }).waitFor()
    await page.evaluate((ms) => new Promise((resolve) => setTimeout(resolve, ms)), READING_MS)
  }
  const delays = await page.evaluate(() => probe.pressToGlyphMs)
  // One delay for each press: a missed or doubled glyph event would show here.
  expect(delays).toHaveLength(PRESSES)
  report("text: press to the next line's first glyph", 'ms', ...delays)
})
