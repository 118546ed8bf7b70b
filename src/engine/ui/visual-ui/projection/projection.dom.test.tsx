/*
 * Checks how elements become keyed DOM nodes, which of them become buttons and where the pointer
 * gets through. The stub renderer draws an `<i>` with the element's type, so the tests can tell
 * default content from a button's own text and find the box around it.
 */
import { templateElement } from '@engine/testing/fixtures/templates'
import { mount } from '@engine/testing/rigs/mount'
import type { VisualUIElement } from '@engine/types/visual-ui'
import { expect, test, vi } from 'vitest'
import { visualUISmartTemplateProjectionKeys } from './keys'
import { VisualUISmartTemplateProjection, type VisualUISmartTemplateProjectionProps } from './projection'

/**
 * The role doubles as the id unless `fields` brings another one, since `fields` is spread last.
 */
function part(type: string, role: string, { props, ...fields }: Partial<VisualUIElement> = {}) {
  return templateElement(type, { id: role, props: { __smartTemplateRole: role, ...props }, ...fields })
}

function projection(elements: VisualUIElement[], more?: Partial<VisualUISmartTemplateProjectionProps>) {
  return (
    <VisualUISmartTemplateProjection
      canvas={{ width: 200, height: 100 }}
      elements={elements}
      renderTemplateElement={({ type }) => <i>{type}</i>}
      {...more}
    />
  )
}

test('keys follow roles and click actions, and stay distinct where ids repeat', () => {
  const close = templateElement('button', { events: { onClick: { type: 'ui.close' } } })
  const plain = templateElement('rect')
  // The two close buttons share a name and are numbered 0 and 1. A plain element gets a number
  // only from its second use on.
  expect(visualUISmartTemplateProjectionKeys([close, part('text', 'title'), close, plain, plain])).toEqual([
    'semantic:button:action:ui.close:0',
    'semantic:text:role:title:0',
    'semantic:button:action:ui.close:1',
    'element:rect',
    'element:rect:1',
  ])
})

// All three share one role, so their keys differ by number alone. The hidden one still uses up
// number 1, which lets the last keep number 2 and its node.
test('new ids and a hidden neighbour mount nothing anew', () => {
  const { host, draw } = mount(projection(['a', 'b', 'c'].map((id) => part('text', 'line', { id }))))
  const [first, , last] = host.children
  draw(projection(['x', 'y', 'z'].map((id) => part('text', 'line', { id, hidden: id === 'y' }))))
  expect(host.children).toHaveLength(2)
  expect(host.children[0]).toBe(first)
  expect(host.children[1]).toBe(last)
})

// `constructor` has no binding of its own in `actions`, and must not pick up the one that every
// plain object inherits. That leaves two buttons for three elements.
test('a binding by element comes before one by role, and a disabled one does nothing', () => {
  const [byElement, byRole] = [vi.fn(), vi.fn()]
  const { host } = mount(
    projection([part('button', 'next', { props: { text: '›' } }), part('rect', 'card'), part('rect', 'constructor')], {
      actions: { next: { onClick: byRole }, card: { onClick: byRole, disabled: true } },
      actionForElement: (_, role) => (role === 'next' ? { onClick: byElement } : undefined),
    }),
  )
  const buttons = [...host.querySelectorAll('button')]
  for (const button of buttons) button.click()
  expect(buttons.map(({ textContent }) => textContent)).toEqual(['›', 'rect'])
  expect(byElement).toHaveBeenCalledOnce()
  expect(byRole).not.toHaveBeenCalled()
})

test('only interactive roles and enabled image buttons take the pointer inside', () => {
  const picture = (role: string) => part('button', role, { props: { image: '' } })
  const { host } = mount(
    projection([part('text', 'title'), part('tabs', 'strip'), picture('on'), picture('off')], {
      interactiveRoles: new Set(['strip']),
      actions: { on: {}, off: { disabled: true } },
    }),
  )
  // The parent of each `<i>` carries the inline `pointerEvents`, both in a plain box and in a
  // button.
  const boxes = [...host.querySelectorAll('i')].map(({ parentElement }) => parentElement?.style.pointerEvents)
  expect(boxes).toEqual(['none', 'auto', 'auto', 'none'])
})
