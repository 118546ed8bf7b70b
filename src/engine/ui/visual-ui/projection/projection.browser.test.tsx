/*
 * Checks in a real browser what depends on layout, computed styles, timed motion and real input.
 * The first tests mount small cards whose canvas is stretched unevenly, and one wraps them in a
 * page with a motion registry to follow an exit. The scrollbar tests share a scaled scroller and
 * wait for the bar's range before they touch it, because the bar is absent until there is enough
 * to scroll.
 */
import { createFakeVisualUIServices } from '@engine/testing/fakes/fake-visual-ui-services'
import { templateElement } from '@engine/testing/fixtures/templates'
import { mount } from '@engine/testing/rigs/mount'
import type { VisualUIElement } from '@engine/types/visual-ui'
import { createRef, type ReactNode, useRef, useState } from 'react'
import { describe, expect, test } from 'vitest'
import { userEvent } from 'vitest/browser'
import { visualUISubTemplateRole } from '../document/template-markers'
import { VisualUITemplateList } from '../presence/template-list'
import { VisualUITemplateMotionContext, type VisualUITemplateMotionEntry } from '../presence/template-motion'
import { usePageTemplateMotion } from '../renderer/template-element-motion'
import { createDefaultVisualUISubTemplate } from '../templates/sub-templates'
import { elementBody } from '../widgets/element-body'
import { VisualUISmartTemplateProjection } from './projection'
import { VisualUISmartScrollbar, visualUISmartScrollbarViewportClass } from './scrollbar'

const { services } = createFakeVisualUIServices()
const render = (element: VisualUIElement) => elementBody(element, services)

/**
 * The square canvas lands on a box of 200 by 40, so one canvas unit is 2 px wide but 0.4 px high.
 * Elements of type `button` get an empty binding, which is enough to make them native buttons.
 */
function Card({ id, elements }: { id?: string; elements: VisualUIElement[] }) {
  return (
    <div id={id} style={{ position: 'relative', width: 200, height: 40 }}>
      <VisualUISmartTemplateProjection
        canvas={{ width: 100, height: 100 }}
        elements={elements}
        renderTemplateElement={render}
        actionForElement={({ type }) => (type === 'button' ? {} : undefined)}
      />
    </div>
  )
}

/**
 * The registry lives in state, so redraws share one map and a leaving card can still be found in
 * it.
 */
function Page({ children }: { children: ReactNode }) {
  const [registry] = useState(() => new Map<string, VisualUITemplateMotionEntry>())
  const motion = usePageTemplateMotion(useRef(null), { enabled: true, exiting: false, registry })
  return <VisualUITemplateMotionContext value={motion}>{children}</VisualUITemplateMotionContext>
}

// The width is 10% of 200, so 20 px, and the height follows it instead of the 8 px that the rect
// asks for. The centre is at 50% of 40 px, which puts the top at 20 - 10 = 10.
test('a round button stays a circle on a stretched canvas', () => {
  const rect = { x: 10, y: 40, w: 10, h: 20 }
  const { find } = mount(<Card id="card" elements={[templateElement('button', { rect, style: { radius: 999 } })]} />)
  const { top, width, height } = find('button').getBoundingClientRect()
  expect([width, height, top - find('#card').getBoundingClientRect().top]).toEqual([20, 20, 10])
})

// Both cards use the same id, so only the instance in the selector keeps the rule off the second
// box. The quote, bracket and backslash would break a selector that did not escape them.
test.each(['button', 'rect'])('the custom CSS of a %s reaches it alone, whatever its id', (type) => {
  const part = (customCss: string) => [templateElement(type, { id: 'a"]\\b', style: { customCss } })]
  const { host } = mount([<Card key={0} elements={part('z-index: 7;')} />, <Card key={1} elements={part('')} />])
  const boxes = [...host.querySelectorAll('[data-visual-ui-template-instance]')]
  expect(boxes.map((box) => getComputedStyle(box).zIndex)).toEqual(['7', 'auto'])
})

// The authored radius of 12 holds until the custom CSS sets its own, which an inline
// `border-radius` would prevent.
test.each([
  ['box-shadow: 0 0 1px red;', '12px'],
  ['border-radius: 3px;', '3px'],
])('a rectangle with "%s" has corners of %s', (customCss, radius) => {
  const { find } = mount(<Card elements={[templateElement('rect', { style: { radius: 12, customCss } })]} />)
  expect(getComputedStyle(find('[data-visual-ui-template-element]')).borderRadius).toBe(radius)
})

test('a removed card fades out and is gone, and the others stay', async () => {
  const surface = [templateElement('rect', { animation: { exit: { preset: 'fade', durationMs: 50, delayMs: 0 } } })]
  const list = (ids: string[]) => (
    <Page>
      <VisualUITemplateList>
        {ids.map((id) => (
          <Card key={id} id={id} elements={surface} />
        ))}
      </VisualUITemplateList>
    </Page>
  )
  const { host, draw, find } = mount(list(['a', 'b', 'c']))
  // This node is held across the redraw to show that card `c` is not mounted anew.
  const kept = find('#c .vui-fill')

  draw(list(['a', 'c']))
  // Read right after the redraw, while `b` is still mounted for its 50 ms fade.
  const leaving = [...host.querySelectorAll('[data-visual-ui-exit="fade"]')]
  expect(leaving.map((layer) => layer.closest('[id]')?.id)).toEqual(['b'])
  await expect.poll(() => [...host.children].map(({ id }) => id)).toEqual(['a', 'c'])
  expect(kept.isConnected).toBe(true)
})

describe('the scrollbar', () => {
  /** A box 300 high, shown at half its size. */
  function mountScroller(contentHeight: number) {
    const boxRef = createRef<HTMLDivElement>()
    const { host, find } = mount(
      <div style={{ display: 'flex', width: 200, height: 300, transform: 'scale(0.5)', transformOrigin: '0 0' }}>
        <VisualUISmartScrollbar
          scrollElementRef={boxRef}
          contentKey=""
          elements={createDefaultVisualUISubTemplate('save-grid', 'save-scrollbar')}
          canvas={{ width: 24, height: 360 }}
          roleOf={visualUISubTemplateRole}
          renderTemplateElement={render}
          ariaLabel="存档"
        />
        <div ref={boxRef} className={visualUISmartScrollbarViewportClass} style={{ flex: 1, overflowY: 'auto' }}>
          <div id="content" style={{ height: contentHeight }} />
        </div>
      </div>,
    )
    // Undefined while no scrollbar is drawn, so it tells both the presence of the bar and how far
    // the box scrolls.
    const range = () => host.querySelector('[role="scrollbar"]')?.ariaValueMax
    return { find, range, scrollTop: () => boxRef.current?.scrollTop }
  }

  // Content of 302 in a box of 300 leaves 2 px to scroll. At 301 only one is left, and the bar
  // goes away.
  test('follows the size of the content, and is absent for one pixel', async () => {
    const { find, range } = mountScroller(302)
    await expect.poll(range).toBe('2')
    find('#content').style.height = '301px'
    await expect.poll(range).toBeUndefined()
  })

  test('scrolls by keys and wheel', async () => {
    const { find, range, scrollTop } = mountScroller(1200)
    await expect.poll(range).toBe('900')
    const bar = find('[role="scrollbar"]')
    bar.focus()
    // Each step starts where the one before ended, so the order matters: 0 + 40, + 300 for a page,
    // the end at 900, - 300, - 40, and back to 0.
    const steps = { ArrowDown: 40, PageDown: 340, End: 900, PageUp: 600, ArrowUp: 560, Home: 0 }
    for (const [key, expected] of Object.entries(steps)) {
      await userEvent.keyboard(`{${key}}`)
      expect(scrollTop(), key).toBe(expected)
    }
    // It must be cancelable, or `defaultPrevented` would stay false whatever the bar does.
    const wheel = new WheelEvent('wheel', { deltaY: 120, cancelable: true, bubbles: true })
    bar.dispatchEvent(wheel)
    expect([scrollTop(), wheel.defaultPrevented]).toEqual([120, true])
    await expect.poll(() => bar.ariaValueNow).toBe('120')
  })

  test('scrolls by a drag of the thumb and a press on the track', async () => {
    const { find, range, scrollTop } = mountScroller(1200)
    await expect.poll(range).toBe('900')
    const [track, thumb] = [find('.vui-scrollbar-track'), find('.vui-scrollbar-thumb')]
    // The drop lands on the middle of the track, so about half of the 900 px is scrolled. The
    // precision of -1.5 allows nearly 16 px either way.
    await userEvent.dragAndDrop(thumb, track)
    expect(scrollTop()).toBeCloseTo(450, -1.5)

    // The button is up by now, so moving the pointer over the thumb must not go on dragging.
    await userEvent.hover(thumb, { position: { x: 3, y: 3 } })
    expect(scrollTop()).toBeCloseTo(450, -1.5)
    // The scroller is shown 150 px high, so this press is close to the track's lower end and
    // scrolls to the limit.
    await userEvent.click(track, { position: { x: 2, y: 140 } })
    expect(scrollTop()).toBe(900)
  })
})
