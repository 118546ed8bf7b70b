/*
 * Checks both ways in which a fetched widget can appear: mounted before its code has arrived, and
 * mounted after `fetchCode` has ended. A deferred promise decides when the code arrives.
 */
import { createDeferred } from '@engine/base/deferred'
import { element, mountTestPage } from '@engine/testing/rigs/test-page'
import { useState } from 'react'
import { expect, test, vi } from 'vitest'
import { fetchedWidget } from './fetched-widget'
import * as table from './table'
import type { Widget } from './widget'

/**
 * Its count shows whether a component was kept, since a fresh mount starts again at 0.
 */
const Counter: Widget = () => {
  const [count, setCount] = useState(0)
  return (
    <button type="button" onClick={() => setCount(count + 1)}>
      {count}
    </button>
  )
}

test('a widget draws at once after its code was fetched, and one that came late keeps its state', async () => {
  const { promise, resolve } = createDeferred<Widget>()
  const widget = fetchedWidget(() => promise)
  // Whatever the element type, the page now draws this widget.
  vi.spyOn(table, 'widgetFor').mockReturnValue(widget)
  const early = mountTestPage([element('early', 'counter')])
  expect(early.container.querySelector('button')).toBeNull()

  resolve(Counter)
  await expect.poll(() => early.container.querySelector('button')).not.toBeNull()
  early.click(early.find('button'))
  // The widget now has the plain component at hand. The early one must still show 1 after a
  // redraw, while the late one must have its button at once, without polling.
  await widget.fetchCode()
  early.redraw({})
  expect(early.find('button').textContent).toBe('1')
  expect(mountTestPage([element('late', 'counter')]).find('button').textContent).toBe('0')
})
