/*
 * A real layout check, since it compares measured boxes: the gallery is mounted in three looks, a
 * replay is made to fail, and the error must lie below the card frame and above the pager.
 */
import { muteConsole } from '@engine/testing/probes/console'
import { element, mountTestPage } from '@engine/testing/rigs/test-page'
import { expect, test } from 'vitest'

test.each([
  ['a page of its own look', {}, {}],
  ['spring-book', { stylePreset: 'spring-book' }, {}],
  ['the paper archive', {}, { paperArchiveLayout: true }],
])(
  'in %s, the reason why a fragment cannot be replayed stands between the cards and the pager',
  async (_, look, props) => {
    muteConsole('error')
    // Four fragments at 2 × 1 cells a page make two pages, so the pager has content in the
    // standard look too.
    const fragments = Array.from({ length: 4 }, (_entry, at) => ({
      entryId: `f${at}`,
      fragmentId: `f${at}`,
      title: 'Gone',
    }))
    // The canvas is 100 px taller than the element, which leaves room for a pager that hangs up to
    // 49 px below it.
    const rect = { x: 0, y: 0, w: 400, h: 200 }
    const page = mountTestPage([element('it', 'fragment-gallery', { rect, props: { ...props, cols: 2, rows: 1 } })], {
      document: { canvas: { width: 400, height: 300 }, ...look },
      variables: { 'qev.internal.default-shell.unlockedFragmentsShared': fragments },
      services: { replayFragment: () => Promise.reject(new Error('No such fragment')) },
    })
    page.click(page.find('[data-visual-ui-fragment-card]'))
    // The message appears after the rejected promise has settled, hence the poll before anything
    // is measured.
    await expect.poll(() => page.container.querySelector('[role="alert"]')?.textContent).toBe('No such fragment')
    const boxOf = (selector: string) => page.find(selector).getBoundingClientRect()
    const message = boxOf('[role="alert"]')
    expect(message.top).toBeGreaterThanOrEqual(boxOf('.vui-gallery-frame').bottom)
    expect(message.bottom).toBeLessThanOrEqual(boxOf('[data-visual-ui-fragment-pager]').top)
  },
)
