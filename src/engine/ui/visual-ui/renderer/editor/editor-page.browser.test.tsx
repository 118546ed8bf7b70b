/*
 * Runs the editor's page in a real browser, because focus, loading of pictures and running
 * animations are what is checked. Most tests mount a page with editor services and then act
 * through its rig; the first goes through the renderer itself. Results that arrive later are
 * polled for.
 */
import { createFakeVisualUIServices } from '@engine/testing/fakes/fake-visual-ui-services'
import { muteConsole } from '@engine/testing/probes/console'
import { mount } from '@engine/testing/rigs/mount'
import { element, mountTestPage } from '@engine/testing/rigs/test-page'
import { expect, test, vi } from 'vitest'
import { parseVisualUIDocument } from '../../document/parse-document'
import { VisualUIRenderer } from '../renderer'

/**
 * A condition that does not hold here: the game value it asks for is not set.
 */
const NEVER = { conditions: [{ source: 'game', target: 'unset', operator: 'truthy' }] }
const EDITOR = { mode: 'editor' } as const

// Polls for the text, since the page is not expected at once after mounting.
test('the renderer fetches the editor page for editor services', async () => {
  const { document } = parseVisualUIDocument({ elements: [element('a', 'text', { props: { text: '草稿' } })] })
  const { services } = createFakeVisualUIServices({ services: EDITOR })
  const { host } = mount(<VisualUIRenderer document={document} services={services} fixedScale={0.1} />)
  await expect.poll(() => host.textContent).toBe('草稿')
})

// `first` is missing both times because `editorTabsActive` chooses index 1. `conditional` is
// missing only with condition preview; without it the editor shows elements whatever their
// conditions say.
test.each([
  [false, ['tabs', 'second', 'conditional']],
  [true, ['tabs', 'second']],
])('the editor chooses the tab, and with condition preview %s shows %j', (editorConditionPreview, ids) => {
  const page = mountTestPage(
    [
      element('tabs', 'tabs'),
      element('first', 'rect', { tab: { of: 'tabs', index: 0 } }),
      element('second', 'button', { tab: { of: 'tabs', index: 1 }, events: { onClick: { type: 'ui.close' } } }),
      element('conditional', 'rect', { visibleIf: NEVER }),
    ],
    { services: { ...EDITOR, editorConditionPreview }, renderer: { editorTabsActive: { tabs: 1 } } },
  )
  expect(page.mountedIds()).toEqual(ids)
  // The button's action would close the page at runtime; in the editor the click must do nothing.
  page.click(page.frame('second'))
  expect(page.host.closeSelf).not.toHaveBeenCalled()
})

test('a page that lacks a picture leaves the keyboard to the editor', async () => {
  muteConsole('warn')
  const field = mount(<input />).find('input')
  field.focus()
  // The picture's data cannot be decoded, which brings up the error cover.
  const page = mountTestPage([element('a', 'image', { props: { asset: 'data:image/png,broken' } })], {
    services: EDITOR,
  })
  // The alert must be there before focus is checked, or the check would pass before anything could
  // take the focus.
  await expect.poll(() => page.root.querySelector('[role="alert"]')).not.toBeNull()
  expect(document.activeElement).toBe(field)
})

test('the markup is reported when it changes, and only then', async () => {
  const onHtmlSnapshotChange = vi.fn()
  const page = mountTestPage([element('a', 'text')], { services: EDITOR, renderer: { onHtmlSnapshotChange } })
  // Loading changes attributes of the root and so the markup. Those reports are waited for and
  // cleared before counting.
  await expect.poll(() => page.root.dataset.visualUiAssets).toBe('ready')
  onHtmlSnapshotChange.mockClear()
  // A redraw without changes must report nothing, so the one call expected below belongs to the
  // patch.
  page.redraw({})
  page.act(() => page.controller.patchElement('a', { props: { text: '新' } }))
  expect(onHtmlSnapshotChange).toHaveBeenCalledExactlyOnceWith(expect.stringContaining('新'))
})

test('a preview plays the chosen elements without their delay, reports its end, and plays again under a new id', async () => {
  // With its delay of a minute the motion could not end within the polling time, so reaching the
  // end proves that the delay was left out.
  const animation = { exit: { preset: 'sink', durationMs: 40, delayMs: 60_000 } }
  const onAnimationPreviewComplete = vi.fn()
  const page = mountTestPage([element('a', 'rect', { animation }), element('b', 'rect', { animation })], {
    services: EDITOR,
    renderer: { onAnimationPreviewComplete },
  })
  const motionOf = (id: string) => page.frame(id, '[data-visual-ui-motion]').getAnimations()[0]
  const play = (id: number) =>
    page.redraw({ animationPreview: { id, phase: 'exit', scope: 'elements', elementIds: ['a'], ignoreDelay: true } })

  play(1)
  // `b` has the same animation but is not among the command's `elementIds`.
  expect(motionOf('b')).toBeUndefined()
  await motionOf('a')?.finished
  await expect.poll(() => onAnimationPreviewComplete.mock.calls).toEqual([[1]])
  // Only the id differs, so the styles stay as they are and the finished motion must be restarted
  // explicitly.
  play(3)
  expect(motionOf('a')?.playState).toBe('running')
  await expect.poll(() => onAnimationPreviewComplete.mock.calls).toEqual([[1], [3]])
})
