import type { Page } from 'playwright'

export type TypingTotals = Awaited<ReturnType<Awaited<ReturnType<typeof createTypingMeter>>>>

/** Returns a function that reads what the page has done so far, and how many glyphs of that text it has shown. */
export async function createTypingMeter(page: Page, textSelector: string) {
  const browser = await page.context().newCDPSession(page)
  // Time on the processor, which other programs cannot stretch as they do the clock's.
  await browser.send('Performance.enable', { timeDomain: 'threadTicks' })
  return async () => {
    const counts = await page.evaluate(
      (selector) => ({
        ...probe,
        glyphs: document.querySelectorAll(`${selector} .typewriter-char-visible`).length,
      }),
      textSelector,
    )
    const { metrics } = await browser.send('Performance.getMetrics')
    const read = (metric: string) => metrics.find(({ name }) => name === metric)?.value ?? Number.NaN
    const ms = (metric: string) => read(metric) * 1e3
    return { ...counts, layouts: read('LayoutCount'), scriptMs: ms('ScriptDuration'), taskMs: ms('TaskDuration') }
  }
}
