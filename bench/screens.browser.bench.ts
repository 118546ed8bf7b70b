import { sleep } from '@engine/base/signals'
import { createFakeVisualUIServices } from '@engine/testing/fakes/fake-visual-ui-services'
import { mount } from '@engine/testing/rigs/mount'
import { element } from '@engine/testing/rigs/test-page'
import { parseVisualUIDocument } from '@engine/ui/visual-ui/document/parse-document'
import { VisualUIRuntimeController } from '@engine/ui/visual-ui/renderer/controller'
import { VisualUIRenderer } from '@engine/ui/visual-ui/renderer/renderer'
import { createElement } from 'react'
import { flushSync } from 'react-dom'
import { expect, test, vi } from 'vitest'
import { elapsedMs, msPerCall, report } from './figures'

// React reports to its developer tools in a production build too, if they are there before it loads.
const onCommit = vi.hoisted(() => {
  const onCommitFiberRoot = vi.fn()
  // React looks for this global while it loads and calls onCommitFiberRoot for each commit.
  // Without vi.hoisted the imports would run first and nothing would be counted.
  Reflect.set(globalThis, '__REACT_DEVTOOLS_GLOBAL_HOOK__', { supportsFiber: true, inject: () => 1, onCommitFiberRoot })
  return onCommitFiberRoot
})

const ELEMENT_COUNT = 200
const TYPES = ['text', 'button', 'rect', 'slider']
const SETTLE_MS = 200

/**
 * Element 0 shows the variable step, and indexes 9, 19 and so on to 199 are visible only while odd
 * is truthy. That makes 20 conditional elements and 180 that stay.
 */
const { document } = parseVisualUIDocument({
  canvas: { width: 1000, height: 800 },
  elements: Array.from({ length: ELEMENT_COUNT }, (_, index) =>
    element(`e${index}`, TYPES[index % TYPES.length] ?? 'text', {
      rect: { x: (index % 10) * 100, y: Math.floor(index / 10) * 40, w: 96, h: 36 },
      props: { text: index === 0 ? '{{step}}' : `第 ${index} 项` },
      style: { customCss: '&:hover { translate: 0 2px }' },
      visibleIf: index % 10 === 9 ? { conditions: [{ source: 'game', target: 'odd', operator: 'truthy' }] } : undefined,
    }),
  ),
})

async function openPage() {
  const { host, services } = createFakeVisualUIServices({ variables: { odd: true, step: 0 } })
  const controller = new VisualUIRuntimeController()
  const view = mount(createElement(VisualUIRenderer, { document, services, controller, fixedScale: 0.25 }))
  const root = view.find('[data-visual-ui-root]')
  await expect.poll(() => root.dataset.visualUiAssets, { interval: 1 }).toBe('ready')

  async function commitsOf(work: () => unknown): Promise<number> {
    // The first pause lets earlier commits pass before the counter is cleared, and the second
    // catches those that come after the work has returned.
    await sleep(SETTLE_MS)
    onCommit.mockClear()
    await work()
    await sleep(SETTLE_MS)
    return onCommit.mock.calls.length
  }
  return { host, controller, root, commitsOf, close: () => view.draw(null) }
}

test('opening a page', async () => {
  const samples: number[] = []
  for (let round = 0; round < 5; round++) samples.push(await elapsedMs(async () => (await openPage()).close()))
  report('screens: open 200 elements', 'ms', ...samples)
})

test('an open page', async () => {
  const { host, controller, root, commitsOf } = await openPage()
  await sleep(SETTLE_MS)
  // The spy spans the pauses of commitsOf as well, so the frames cover about 1.4 seconds, not just
  // the one second of sleep.
  const requestFrame = vi.spyOn(window, 'requestAnimationFrame')
  report('screens: commits at rest', 'commits', await commitsOf(() => sleep(1000)))
  report('screens: animation frames at rest', 'frames', requestFrame.mock.calls.length)
  requestFrame.mockRestore()

  report('screens: commits for an unnamed variable', 'commits', await commitsOf(() => host.setVariable('playTime', 1)))

  async function seek(): Promise<void> {
    for (let step = 1; step <= 1000; step++) {
      host.setVariable('step', step)
      host.setVariable('odd', step % 2 === 1)
      // Yields to microtasks after each step but not to timers or frames, so updates queued as
      // microtasks can run between the steps.
      await Promise.resolve()
    }
  }
  const seekCommits = await commitsOf(seek)
  report('screens: commits for a seek', 'commits', seekCommits)
  expect(seekCommits).toBeGreaterThan(0)
  // The seek ends at step 1000, which is even, so odd is false and the 20 conditional elements are
  // gone: 200 times 0.9 leaves 180.
  expect(root.querySelectorAll('[data-visual-ui-id]')).toHaveLength(ELEMENT_COUNT * 0.9)
  expect(root.textContent).toContain('1000')

  // flushSync makes React commit inside the measured call. Otherwise only the scheduling of the
  // patch would be timed.
  const patch = (index: number) => flushSync(() => controller.patchElement('e4', { props: { text: `改 ${index}` } }))
  report('screens: patch one element', 'ms', msPerCall(50, patch))
  expect(root.textContent).toContain('改 49')
})
