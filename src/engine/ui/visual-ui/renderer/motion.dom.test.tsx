/*
 * Runs enter and exit motions on a mounted test page with fake timers. No test fires an animation
 * event, so each motion ends by its safety timer, by reduced motion, by unmounting or by an
 * outside driver. The expected times therefore add a margin to the authored ones: 80 ms for an
 * element or a card, 34 ms for the exit of the whole page. Waits come in pairs, one millisecond
 * short of the end and then one more, to pin the moment exactly.
 */
import { createDeferred, type Deferred } from '@engine/base/deferred'
import { ReactiveStore, useStore } from '@engine/base/reactive-store'
import { element, mountTestPage } from '@engine/testing/rigs/test-page'
import { IN_MOTION_ATTRIBUTE } from '@engine/types/input'
import type { VisualUIElement } from '@engine/types/visual-ui'
import type { VisualUIExternalMotion } from '@engine/types/visual-ui-runtime'
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { VisualUITemplateList } from '../presence/template-list'
import { VisualUITemplateMotion } from '../presence/template-motion'
import * as table from '../widgets/table'

type Page = ReturnType<typeof mountTestPage>

/**
 * The entrance takes 100 ms and is over by 180. The exit takes 50 + 200 = 250 ms, so an element
 * leaves at 330 and a page at 284.
 */
const MOVING = {
  animation: { enter: { preset: 'rise', durationMs: 100 }, exit: { preset: 'sink', durationMs: 200, delayMs: 50 } },
}

let setReducedMotion: (reduced: boolean) => void
beforeEach(() => {
  vi.useFakeTimers()
  // One object answers all media queries, so a single change event reaches whoever listens,
  // however often matchMedia was called.
  const query = Object.assign(new EventTarget(), { matches: false })
  vi.stubGlobal('matchMedia', () => query)
  setReducedMotion = (matches) => {
    // Set before the event goes out, so that a listener reads the same value from the query as
    // from the event.
    query.matches = matches
    query.dispatchEvent(Object.assign(new Event('change'), { matches }))
  }
})
afterEach(() => void vi.useRealTimers())

const wait = (page: Page, ms: number) => page.act(() => vi.advanceTimersByTime(ms))
const setHidden = (page: Page, id: string, hidden: boolean) =>
  page.act(() => page.controller.patchElement(id, { hidden }))
const layerOf = (page: Page, id: string) => page.frame(id, '[data-visual-ui-motion]').dataset

/** Whether the exit has ended, as a function. */
function startExit(page: Page) {
  const ended = vi.fn()
  void page.playExit()?.then(ended)
  return async () => {
    // Fake timers do not run promise callbacks. This gives one that is already queued its turn
    // before the calls are counted.
    await Promise.resolve()
    return ended.mock.calls.length > 0
  }
}

describe('an element', () => {
  test('enters, stays for its exit even if no animation reports its end, and enters anew', () => {
    const page = mountTestPage([element('a', 'rect', MOVING)])
    const takesPresses = () => !page.frame('a').hasAttribute(IN_MOTION_ATTRIBUTE)
    expect([layerOf(page, 'a').visualUiEnterState, takesPresses()]).toEqual(['playing', false])
    wait(page, 180)
    expect([layerOf(page, 'a').visualUiEnterState, takesPresses()]).toEqual(['finished', true])

    setHidden(page, 'a', true)
    // One millisecond before 50 + 200 + 80 = 330.
    wait(page, 329)
    expect(layerOf(page, 'a')).toMatchObject({ visualUiExit: 'sink', visualUiExitReason: 'visibility' })
    wait(page, 1)
    expect(page.mountedIds()).toEqual([])

    setHidden(page, 'a', false)
    expect(layerOf(page, 'a').visualUiEnterState).toBe('playing')
  })

  test('that is wanted again during its exit stays, and one hidden during its entrance vanishes at once', () => {
    const page = mountTestPage([element('a', 'rect', MOVING)])
    wait(page, 180)
    setHidden(page, 'a', true)
    // Still within the 330 ms of the exit, so the element was never unmounted.
    wait(page, 300)
    setHidden(page, 'a', false)
    wait(page, 100)
    // The entrance started over when the element was shown again. It is 100 ms old here and would
    // last until 180.
    expect(layerOf(page, 'a').visualUiEnterState).toBe('playing')
    setHidden(page, 'a', true)
    // The element has an exit, but one that is hidden in mid-entrance does not play it.
    expect(page.mountedIds()).toEqual([])
  })

  test('ends its motion when motion is reduced, and starts none afterwards', async () => {
    const page = mountTestPage([element('a', 'rect', MOVING), element('b', 'rect', MOVING)])
    wait(page, 180)
    setHidden(page, 'a', true)
    page.act(() => setReducedMotion(true))
    // The exit has only just begun, yet it ends at once. The other element was not hidden and
    // stays.
    expect(page.mountedIds()).toEqual(['b'])
    setHidden(page, 'a', false)
    expect(layerOf(page, 'a').visualUiEnterState).toBe('finished')
    expect(await startExit(page)()).toBe(true)
  })
})

describe("the page's exit", () => {
  test('lasts as long as its longest motion, plays once, and keeps the shown elements', async () => {
    const page = mountTestPage(
      [element('a', 'rect', MOVING), element('b', 'rect'), element('c', 'rect', { hidden: true })],
      {
        document: { transition: { exit: { preset: 'fade', durationMs: 100 } } },
      },
    )
    const hasEnded = startExit(page)
    // Repeated calls share one promise, so asking again does not restart the exit.
    expect(page.playExit()).toBe(page.playExit())
    setHidden(page, 'b', true)
    setHidden(page, 'c', false)
    // The shown set is fixed when the exit starts: b stays although it is now hidden, and c is not
    // added.
    expect(page.mountedIds()).toEqual(['a', 'b'])
    expect(layerOf(page, 'a')).toMatchObject({ visualUiEnterState: 'interrupted', visualUiExitReason: 'page' })
    // The element's 250 ms outlast the 100 ms of the page transition, and 250 + 34 = 284.
    wait(page, 283)
    expect(await hasEnded()).toBe(false)
    wait(page, 1)
    expect(await hasEnded()).toBe(true)
  })

  test('ends at once when nothing that is shown has an exit', async () => {
    // The hidden element does have an exit, but it is not on the page and must not hold it up.
    const page = mountTestPage([element('a', 'rect', { ...MOVING, hidden: true })])
    expect(await startExit(page)()).toBe(true)
    expect(page.root.dataset.visualUiExitState).toBeUndefined()
  })

  test.each([
    ['the page unmounts', (page: Page) => page.unmount()],
    ['motion is reduced', () => setReducedMotion(true)],
  ])('ends early when %s', async (_, interrupt) => {
    const page = mountTestPage([element('a', 'rect', MOVING)])
    const hasEnded = startExit(page)
    interrupt(page)
    expect(await hasEnded()).toBe(true)
  })
})

// The promise returned for a visibility request stands for the driver's motion, and the test
// settles it by hand.
test('an outside driver moves the elements, decides when one is gone, and can freeze the shown set', async () => {
  const requests: { wanted: boolean; done: Deferred<void> }[] = []
  const unregister = vi.fn()
  const externalMotion: VisualUIExternalMotion = {
    registerTarget: () => unregister,
    requestTargetVisibility(_id, _layer, wanted) {
      const done = createDeferred()
      requests.push({ wanted, done })
      return done.promise
    },
    freezeVisibility: false,
  }
  const page = mountTestPage([element('a', 'rect', MOVING)], { renderer: { externalMotion } })
  // With a driver in charge the element's authored entrance is not used.
  expect(layerOf(page, 'a').visualUiEnter).toBeUndefined()

  page.redraw({ externalMotion: { ...externalMotion, freezeVisibility: true } })
  setHidden(page, 'a', true)
  // While the set is frozen, hiding the element sends no request; the only one so far is from
  // mounting.
  expect(requests.map(({ wanted }) => wanted)).toEqual([true])
  page.redraw({})
  // Lifting the freeze sends the request that was held back. The target stays registered until the
  // driver is done.
  expect(requests.map(({ wanted }) => wanted)).toEqual([true, false])
  expect(unregister).not.toHaveBeenCalled()

  requests[1]?.done.resolve()
  // Removal follows the promise and not a timer of the element's own, so it needs polling.
  await vi.waitFor(() => expect(page.mountedIds()).toEqual([]), { interval: 1, timeout: 200 })
  expect(unregister).toHaveBeenCalledOnce()
})

/**
 * Nests a list for each card inside an outer one. The card's list gets the index, on which the
 * delay of its parts depends.
 */
function Cards({ store, parts }: { store: ReactiveStore<{ keys: string[] }>; parts: VisualUIElement[] }) {
  return (
    <VisualUITemplateList>
      {useStore(store, ({ keys }) => keys).map((key, index) => (
        <VisualUITemplateList key={key} index={index}>
          <p>{key}</p>
          {parts.map((template) => (
            <VisualUITemplateMotion key={template.id} element={template}>
              <i />
            </VisualUITemplateMotion>
          ))}
        </VisualUITemplateList>
      ))}
    </VisualUITemplateList>
  )
}

describe('a template list', () => {
  const part = (id: string, durationMs: number, more = {}): VisualUIElement => ({
    id,
    type: 'rect',
    rect: { x: 0, y: 0, w: 1, h: 1 },
    animation: { exit: { preset: 'fade', durationMs, delayMs: 0, ...more } },
  })

  /** A page whose one element is a list of cards, each made of `parts`. */
  function mountList(parts: VisualUIElement[], options?: Parameters<typeof mountTestPage>[1]) {
    const store = new ReactiveStore({ keys: ['a', 'b', 'c'] })
    const showCards = () => <Cards store={store} parts={parts} />
    // Whatever the element's type, the page now draws the cards for it.
    vi.spyOn(table, 'widgetFor').mockReturnValue(showCards)
    const page = mountTestPage([element('list', 'cards')], options)
    return {
      page,
      show: (...keys: string[]) => page.act(() => store.update((state) => void Object.assign(state, { keys }))),
      cards: () => page.root.textContent,
      exitingParts: () => page.root.querySelectorAll('[data-visual-ui-motion][data-visual-ui-exit-state]').length,
    }
  }

  test('draws a card that left after the others, until its slowest part has left', () => {
    // The slower part decides: 100 + 150 = 250 against 300, so the card leaves at 300 + 80 = 380.
    const { page, show, cards, exitingParts } = mountList([part('x', 150, { delayMs: 100 }), part('y', 300)])
    const kept = page.root.querySelectorAll('p')[2]
    show('c', 'd', 'b')
    wait(page, 379)
    expect([cards(), exitingParts()]).toEqual(['cdba', 2])
    wait(page, 1)
    expect([cards(), exitingParts()]).toEqual(['cdb', 0])
    // Card c went from third place to first and is still the same DOM node, so it was moved and
    // not mounted anew.
    expect(page.find('p')).toBe(kept)
  })

  test('keeps a card that comes back in time', () => {
    const { page, show, cards, exitingParts } = mountList([part('x', 300)])
    show('b', 'c')
    wait(page, 200)
    show('a', 'b', 'c')
    // Long past the 380 ms at which the card would have left, which shows that its return
    // cancelled the removal.
    wait(page, 1000)
    expect([cards(), exitingParts()]).toEqual(['abc', 0])
  })

  test.each([
    ['no part has an exit', [], {}],
    ['the editor shows it', [part('x', 300)], { services: { mode: 'editor' as const } }],
  ])('drops a card at once when %s', (_, parts, options) => {
    const { show, cards } = mountList(parts, options)
    show('c')
    expect(cards()).toBe('c')
  })

  test("holds back its element's removal until the last card has left", () => {
    const { page, exitingParts } = mountList([part('x', 100, { indexDelayMs: 50 })])
    setHidden(page, 'list', true)
    // The third card has index 2 and starts 2 x 50 = 100 ms late, so it leaves at 100 + 100 + 80 =
    // 280. Until then the earlier cards stay as well.
    wait(page, 279)
    expect(exitingParts()).toBe(3)
    wait(page, 1)
    expect(page.mountedIds()).toEqual([])
  })

  test("lengthens the page's exit", async () => {
    const { page } = mountList([part('x', 100, { indexDelayMs: 50 })])
    const hasEnded = startExit(page)
    // The same 200 ms of the last card, with the page's margin: 200 + 34 = 234.
    wait(page, 233)
    expect(await hasEnded()).toBe(false)
    wait(page, 1)
    expect(await hasEnded()).toBe(true)
  })
})
