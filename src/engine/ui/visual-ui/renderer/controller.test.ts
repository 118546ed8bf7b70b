/*
 * Checks the runtime controller without rendering: patches are read back through `apply`, and a
 * mock bound as `invalidate` counts the renders it asks for. One parsed document serves all tests,
 * so each test takes a new controller and none may alter the document.
 */
import { muteConsole } from '@engine/testing/probes/console'
import { expect, test, vi } from 'vitest'
import { parseVisualUIDocument } from '../document/parse-document'
import { VisualUIRuntimeController } from './controller'

const rect = { x: 0, y: 0, w: 10, h: 10 }
/**
 * Two elements share the reference id `label`: one at the top, and one inside `box` that starts
 * hidden. Nothing in `other` has a reference id, so no patch can reach it.
 */
const { document } = parseVisualUIDocument({
  state: [{ id: 'open', type: 'bool', initialValue: false }],
  elements: [
    { id: 'title', refId: 'label', type: 'text', rect, props: { text: 'a', keep: 1 } },
    { id: 'box', type: 'group', rect, children: [{ id: 'inner', refId: 'label', type: 'text', rect, hidden: true }] },
    { id: 'other', type: 'group', rect, children: [{ id: 'dot', type: 'rect', rect }] },
  ],
})

function createController() {
  const controller = new VisualUIRuntimeController(document.state)
  const invalidate = vi.fn()
  controller.bindInvalidate(invalidate)
  return { controller, invalidate }
}

test('patches add up, reach every element of the reference id at any depth, and leave the document alone', () => {
  const { controller } = createController()
  const before = structuredClone(document)
  controller.patchElement('label', { hidden: true })
  controller.patchElement('label', { props: { text: 'b' } })
  // The second patch brought only `text`, so `hidden` from the first patch and `keep` from the
  // document must both survive.
  expect(controller.apply(document).elements[0]).toMatchObject({ hidden: true, props: { text: 'b', keep: 1 } })

  // An explicit false must win over the earlier patch and over the document's own `hidden: true`
  // on the inner element. The result carries undefined, not false.
  controller.patchElement('label', { hidden: false })
  expect(controller.apply(document).elements[1]?.children?.[0]).toMatchObject({
    hidden: undefined,
    props: { text: 'b' },
  })
  expect(document).toEqual(before)
})

test('what no patch has changed keeps its identity', () => {
  const { controller } = createController()
  expect(controller.apply(document)).toBe(document)
  controller.patchElement('label', { hidden: true })
  const patched = controller.apply(document)
  expect(controller.apply(document)).toBe(patched)
  // `other` has children, so its list is walked as well, yet must come back as the same object.
  expect(patched.elements[2]).toBe(document.elements[2])
  // A new document object must not be answered with the stored result of the previous one.
  expect(controller.apply({ ...document, name: 'next' }).name).toBe('next')
})

test('a state action asks for a render only when it changes a state that exists', () => {
  const warn = muteConsole('warn')
  const { controller, invalidate } = createController()
  // Three actions without effect: the value is already false, the source is not the interface, and
  // the state does not exist. Only the last one warns.
  controller.runStateAction({ type: 'value.set', source: 'ui', target: 'open', value: false })
  controller.runStateAction({ type: 'value.toggle', source: 'game', target: 'open' })
  controller.runStateAction({ type: 'value.toggle', source: 'ui', target: 'missing' })
  expect(invalidate).not.toHaveBeenCalled()
  expect(warn).toHaveBeenCalledExactlyOnceWith('[visual-ui] 界面状态 "missing" 不存在，动作已忽略')

  controller.runStateAction({ type: 'value.toggle', source: 'ui', target: 'open' })
  expect(controller.getStateValue('open')).toBe(true)
  expect(invalidate).toHaveBeenCalledOnce()
})

test('a click handler that throws does not keep the click from the next one', () => {
  const error = muteConsole('error')
  const { controller } = createController()
  const next = vi.fn()
  // Subscribed first, so its error comes before `next` has its turn.
  controller.onClick('label', () => {
    throw new Error('broken')
  })
  controller.onClick('label', next)
  controller.emitClick('label')
  expect(next).toHaveBeenCalledOnce()
  expect(error).toHaveBeenCalledWith('[visual-ui] refId "label" 的 click 回调抛错', expect.any(Error))
})

test.each(['beginClosing', 'dispose'] as const)('after %s nothing takes effect', (close) => {
  const { controller } = createController()
  const handler = vi.fn()
  controller.onClick('label', handler)
  controller[close]()
  // Subscribes a second time, since neither the handler from before the closing nor one added
  // after it may run.
  controller.onClick('label', handler)
  controller.emitClick('label')
  controller.patchElement('label', { hidden: true })
  controller.runStateAction({ type: 'value.toggle', source: 'ui', target: 'open' })
  expect(handler).not.toHaveBeenCalled()
  expect(controller.hasClickHandler('label')).toBe(false)
  expect(controller.apply(document)).toBe(document)
  // Not compared with false: `beginClosing` leaves the value at false, while `dispose` empties the
  // states and yields undefined.
  expect(controller.getStateValue('open')).not.toBe(true)
})
