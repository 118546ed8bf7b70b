/*
 * Tests `fetchedComponent` by mounting it and reading the text on the page. Deferred promises and
 * mocks decide when an import settles, so the page can be checked before and after. A boundary
 * that prints "failed" makes a thrown fetch error readable.
 */
import { createDeferred } from '@engine/base/deferred'
import { muteConsole } from '@engine/testing/probes/console'
import { act, Component, type ReactNode, useState } from 'react'
import { createRoot } from 'react-dom/client'
import { expect, onTestFinished, test, vi } from 'vitest'
import { fetchedComponent } from './fetched-component'

function Counter({ from }: { from: number }) {
  // `from` counts only at the first mount, so a count that outlives a new render proves that the
  // same instance was kept.
  const [count, setCount] = useState(from)
  return (
    <button type="button" onClick={() => setCount(count + 1)}>
      {count}
    </button>
  )
}

class Boundary extends Component<{ children: ReactNode }> {
  override state = { failed: false }
  static getDerivedStateFromError = () => ({ failed: true })
  override render = () => (this.state.failed ? 'failed' : this.props.children)
}

/**
 * The first render has only been started when this returns, so a caller must await `shown` before
 * it reads the page.
 */
function mount(content: ReactNode) {
  const container = document.createElement('div')
  const root = createRoot(container)
  const render = (shown: ReactNode) => act(async () => root.render(<Boundary>{shown}</Boundary>))
  onTestFinished(() => act(() => root.unmount()))
  return { container, render, shown: render(content) }
}

test('a component draws at once after its code was fetched, and one that came late keeps its state', async () => {
  const { promise, resolve } = createDeferred<typeof Counter>()
  const Fetched = fetchedComponent(() => promise)
  const early = mount(<Fetched from={0} />)
  await early.shown
  expect(early.container.textContent).toBe('')

  await act(async () => resolve(Counter))
  await act(async () => early.container.querySelector('button')?.click())
  await Fetched.fetchCode()
  // The code could now be drawn directly, but that would be another component type than the lazy
  // one on show, and React would start the counter again at 0. The "1" proves that the first
  // choice was kept.
  await early.render(<Fetched from={0} />)
  expect(early.container.textContent).toBe('1')

  const late = document.createElement('div')
  const root = createRoot(late)
  // This `act` is synchronous and nothing is awaited, so the 5 appears only if the component draws
  // without suspending.
  act(() => root.render(<Fetched from={5} />))
  expect(late.textContent).toBe('5')
  act(() => root.unmount())
})

test('after a failure the next one to mount fetches the code again', async () => {
  muteConsole('error')
  // Only the first import rejects. The second mount can succeed only if the failure was not
  // remembered.
  const importComponent = vi.fn(async () => Counter).mockRejectedValueOnce(new Error('offline'))
  const Fetched = fetchedComponent(importComponent)
  const first = mount(<Fetched from={1} />)
  await first.shown
  expect(first.container.textContent).toBe('failed')

  const second = mount(<Fetched from={2} />)
  await second.shown
  expect(second.container.textContent).toBe('2')
})

test('a substitute shows until the code arrives, and instead of code that never does', async () => {
  const { promise, resolve: loseConnection } = createDeferred()
  const onFailure = vi.fn()
  const importComponent = vi
    .fn(async () => Counter)
    .mockImplementationOnce(async () => {
      // The first import waits here until the test lets it fail, which leaves time to see the
      // substitute.
      await promise
      throw new Error('offline')
    })
  const Fetched = fetchedComponent(importComponent, { Component: ({ from }) => `about ${from}`, onFailure })
  const first = mount(<Fetched from={3} />)
  await first.shown
  expect(first.container.textContent).toBe('about 3')

  await act(async () => loseConnection())
  // The text is the same before and after the failure, so the `onFailure` call is what shows that
  // the import has ended.
  expect(first.container.textContent).toBe('about 3')
  expect(onFailure).toHaveBeenCalledOnce()

  const second = mount(<Fetched from={4} />)
  await second.shown
  expect(second.container.textContent).toBe('4')
})
