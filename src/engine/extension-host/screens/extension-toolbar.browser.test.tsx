/*
 * Checks in a real browser, by hit testing, that a toolbar's root lets presses through beside its
 * button.
 */
import { createScreenHost } from '@engine/testing/rigs/screen-host'
import { expect, test } from 'vitest'
import { Extension } from '../../../sdk/declarations/extension'

class Toolbar extends Extension {
  override render() {
    return { component: () => <button type="button">Menu</button>, props: {} }
  }
}

test('a toolbar takes presses on its own elements, and leaves those beside them to the story', async () => {
  const { host, root } = await createScreenHost({ classes: [Toolbar] })
  await host.open('town/toolbar', {}, { pointerEventsPassthrough: true, toolbar: true })
  const button = () => root.querySelector('[data-ui-extension-root] button')
  await expect.poll(button).not.toBeNull()
  const { x = 0, y = 0, right = 0 } = button()?.getBoundingClientRect() ?? {}
  expect(document.elementFromPoint(x + 1, y + 1)).toBe(button())
  // One pixel past the button's right edge the hit must lie outside the extension root, although
  // that root is styled to fill its container.
  expect(document.elementFromPoint(right + 1, y + 1)?.closest('[data-ui-extension-root]')).toBeNull()
})
