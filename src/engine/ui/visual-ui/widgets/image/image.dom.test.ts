/*
 * Checks how the image widget picks its picture as time passes, pictures fail and variables
 * change. Each test mounts one image element under fake timers, then moves the clock, fires an
 * error on the active picture or sets a variable, and reads back what is shown. The notice text
 * stands in for a source when no picture is left.
 */
import { element, mountTestPage } from '@engine/testing/rigs/test-page'
import { expect, onTestFinished, test, vi } from 'vitest'

const slides = (...assets: string[]) => assets.map((asset) => ({ asset }))
const holds = (target: string, more?: object) => ({
  logic: 'all',
  conditions: [{ source: 'game', target, valueType: 'bool', operator: 'truthy', ...more }],
})

/**
 * The fake clock covers setTimeout and clearTimeout alone, and is removed when the test ends, so
 * later tests get real timers back.
 */
function mountImage(props: object, options?: Parameters<typeof mountTestPage>[1]) {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
  const page = mountTestPage([element('image', 'image', { props })], options)
  const active = () => page.root.querySelector('[data-active="true"]')
  return {
    ...page,
    // With no active picture this reads the text of the whole frame, which is how a test sees the
    // failure notice.
    shown: () => active()?.getAttribute('src') ?? page.frame('image').textContent,
    wait: (ms: number) => page.act(() => vi.advanceTimersByTime(ms)),
    fail: () => page.act(() => active()?.dispatchEvent(new Event('error'))),
  }
}

test.each([
  ['loops', {}, undefined, 'abca'],
  ['stops at its last slide', { loop: false }, undefined, 'abcc'],
  ['shows one picture while it is off', { enabled: 'true' }, undefined, 'aaaa'],
  ['rests in the editor', {}, { services: { mode: 'editor' } } as const, 'aaaa'],
])('a carousel %s', (_, settings, options, expected) => {
  const carousel = { enabled: true, intervalMs: 100, ...settings }
  const { shown, wait } = mountImage(
    { asset: ' a ', slides: [...slides('b', ''), 'x', ...slides('c')], carousel },
    options,
  )
  // The authored interval of 100 is raised to 250, so each letter is read at 249 ms, just before
  // the change, and the next millisecond brings the next slide. The empty asset and the bare 'x'
  // drop out, which leaves a, b and c.
  const seen = [...expected].map(() => {
    wait(249)
    const slide = shown()
    wait(1)
    return slide
  })
  expect(seen.join('')).toBe(expected)
})

test('a slide that fails gives way to the next, the last to the one before, and all to a notice', () => {
  const { shown, wait, fail } = mountImage({
    slides: slides('a', 'b', 'c'),
    carousel: { enabled: true, intervalMs: 300 },
  })
  // This moves on to b before anything fails, so that the errors go b, c, a and cover both
  // directions.
  wait(300)
  const seen = [1, 2, 3].map(() => {
    fail()
    return shown()
  })
  expect(seen).toEqual(['c', 'a', '图片加载失败'])
})

test('the first usable rule that holds replaces the slides, and forgets what failed', () => {
  const rules = [
    { when: holds('night'), asset: 'never' },
    { id: ' late ', when: holds('late'), slides: slides('late') },
    { when: holds('night', { compareTo: { source: 'game', target: 'missing' } }), slides: slides('night') },
  ]
  // The first rule has an `asset` but no slides, so it is passed over although its condition comes
  // to hold.
  const { shown, fail, setVariable, find } = mountImage({ asset: 'day', carousel: { enabled: true, rules } })
  const playlist = () => find('[data-visual-ui-image]').dataset.visualUiImagePlaylist
  // The failure marks slide 0. The picture of the night rule is also slide 0, and would stay
  // hidden if the mark outlived the change of playlist.
  fail()
  setVariable('night', true)
  expect([shown(), playlist()]).toEqual(['night', 'rule:index-2'])
  setVariable('late', true)
  expect([shown(), playlist()]).toEqual(['late', 'rule:late'])
})
