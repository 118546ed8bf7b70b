/*
 * Drives the mounted map with synthetic pointer, wheel, key and mouse events and checks what comes
 * out: places entered, zooms reported, the position written for the labels, and the events that
 * still reach the page around the map. `openMap` builds the map and returns the senders and the
 * records that the tests read. Time is faked, so glides and the delay after a tap pass only when a
 * test advances the timers, while the time that an event carries is set separately by `send`.
 */
import { mount } from '@engine/testing/rigs/mount'
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import type { TownVisit } from '../../schedule/records'
import { newGame } from '../../schedule/state'
import { MAP_SIZE } from '../camera/camera'
import { SatelliteMap } from '../satellite-map'
import { stubFlatPage } from '../testing/flat-page'
import type { 镜头指令 } from './map-gestures'

const visitTo = (location: string): TownVisit => ({ location, emptyVisit: true })
const STORY_EVENT = { location: 'archive', story: { chapterId: '', fragmentId: '', cast: [] } }

beforeEach(() => {
  // Camera frames and the tap's delay both run on this fake clock. A test that forgets to advance
  // it sees the map where it was drawn last.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'requestAnimationFrame', 'cancelAnimationFrame'] })
})
afterEach(() => {
  vi.useRealTimers()
})

interface PointerAt {
  x?: number
  y?: number
  atMs?: number
  /**
   * Makes the event a touch with this pointer id. Without it the event comes from a mouse with id
   * 1.
   */
  finger?: number
}

/**
 * A flat map of the picture's own size at zoom 1.02, in a game view that hears input natively. The library, the arcade
 * and the café can be visited.
 */
function openMap({ reducedMotion = false, state = newGame(1) } = {}) {
  stubFlatPage({ reducedMotion })
  // The stub captures nothing, so the tests themselves send later moves and releases to the
  // viewport, where a real capture would direct them.
  Element.prototype.setPointerCapture = () => undefined
  onTestFinished(() => void Reflect.deleteProperty(Element.prototype, 'setPointerCapture'))

  const entered: string[] = []
  const zooms: number[] = []
  const heard: string[] = []
  let command: ((command: 镜头指令) => void) | undefined
  const page = mount(null)
  // The host lies around the map, so an event is recorded here only if the map let it bubble.
  for (const type of ['mousedown', 'wheel', 'keydown']) page.host.addEventListener(type, () => heard.push(type))
  page.draw(
    <SatelliteMap
      state={state}
      events={new Map(['archive', 'arcade', 'coffee'].map((place) => [place, visitTo(place)]))}
      工作室名称=""
      image={(file) => file}
      onEnter={(place) => entered.push(place)}
      更新缩放={(zoom) => zooms.push(zoom)}
      连接镜头={(执行镜头指令) => {
        command = 执行镜头指令
        return () => undefined
      }}
    />,
  )
  const viewport = page.find('section')
  const labels = page.find('.fwk-map-labels')
  const send = (target: Element, event: Event, atMs = 0) => {
    // Gesture speed and rest are computed from `timeStamp`, so it is overridden to make them
    // exact. It does not move the fake clock.
    Object.defineProperty(event, 'timeStamp', { value: atMs })
    target.dispatchEvent(event)
    return event
  }
  const pointer = (type: string, target: Element, { x = 0, y = 0, atMs, finger }: PointerAt = {}) => {
    const options = { bubbles: true, clientX: x, clientY: y, isPrimary: true, pointerId: finger ?? 1 }
    send(target, new PointerEvent(type, { ...options, pointerType: finger ? 'touch' : 'mouse' }), atMs)
  }
  return {
    ...page,
    entered,
    zooms,
    heard,
    viewport,
    region: (place: string) => page.find(`path[data-place="${place}"]`),
    pin: (place: string) => page.find(`button[data-place="${place}"]`),
    command: (name: 镜头指令) => command?.(name),
    pointer,
    key: (target: Element, key: string) =>
      send(target, new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true })),
    wheel: (deltas: WheelEventInit) =>
      send(viewport, new WheelEvent('wheel', { ...deltas, bubbles: true, cancelable: true })),
    /** Lets every glide end. */
    settle: () => vi.advanceTimersByTime(3000),
    // Read from the labels' properties, which the camera writes at each drawing, so this is the
    // drawn position and not the target of a glide.
    position: () =>
      ['x', 'y'].map((axis) => Math.round(parseFloat(labels.style.getPropertyValue(`--fwk-map-${axis}`)))),
  }
}

interface Press {
  place?: string
  finger?: number
  to?: PointerAt
  end?: string
}

// The drag threshold is 4 px, hence the pairs of 3.9 and 4. Each row presses a place, moves to
// `to` and finishes with the event named by `end`.
test.each<[string, Press, string[]]>([
  ['a press on a region enters it', {}, ['arcade']],
  ['so does a press that slips by less than a drag', { to: { x: 3.9 } }, ['arcade']],
  ['a drag enters nothing', { to: { x: 4 } }, []],
  ['a tap enters a region', { finger: 7, to: { x: 3.9 } }, ['arcade']],
  ['a finger’s drag enters nothing', { finger: 7, to: { x: 4 } }, []],
  ['neither does a cancelled tap', { finger: 7, end: 'pointercancel' }, []],
  ['nor a press that loses the pointer', { end: 'lostpointercapture' }, []],
  ['nor a press on a place with nothing to visit', { place: 'market' }, []],
])('%s', (_, { place = 'arcade', finger, to, end = 'pointerup' }, expected) => {
  const map = openMap()
  map.pointer('pointerdown', map.region(place), { finger })
  map.pointer('pointermove', map.viewport, { finger, ...to })
  map.pointer(end, map.viewport, { finger, ...to })
  // A tap enters only after its feedback delay, so the result is read once all timers have run.
  map.settle()
  expect(map.entered).toEqual(expected)
})

test('a pin is entered once: by a click, or by the tap that the browser also turns into one', () => {
  const map = openMap()
  const click = (pointerType: string) => new PointerEvent('click', { bubbles: true, pointerType })
  map.pointer('pointerdown', map.pin('coffee'))
  map.pointer('pointerup', map.pin('coffee'))
  map.pin('coffee').dispatchEvent(click('mouse'))
  expect(map.entered).toEqual(['coffee'])

  map.pointer('pointerdown', map.pin('archive'), { finger: 2 })
  // Sent to the viewport because a finger's press is captured there. The click that follows still
  // has the pin as its target and must be ignored.
  map.pointer('pointerup', map.viewport, { finger: 2 })
  map.pin('archive').dispatchEvent(click('touch'))
  // The tap's highlight is seen first, and a second tap changes nothing.
  map.pointer('pointerdown', map.pin('coffee'), { finger: 3 })
  map.pointer('pointerup', map.viewport, { finger: 3 })
  expect(map.entered).toEqual(['coffee'])
  map.settle()
  expect(map.entered).toEqual(['coffee', 'archive'])
})

// The studio is not among the events that `openMap` passes, so only `每日事件` in the state differs
// between the rows.
test.each([
  ['closed while the day has story left', { ...newGame(1), 每日事件: [[STORY_EVENT]] }, []],
  ['open after it', newGame(1), ['studio']],
])('the studio is %s', (_, state, expected) => {
  const map = openMap({ state })
  map.pin('studio').click()
  expect(map.entered).toEqual(expected)
})

// 85 ms is the first rest that stops a throw. The last row has no rest at all, so only reduced
// motion can hold the map back.
test.each([
  ['flies on', 84, {}, true],
  ['stays where the pointer rested', 85, {}, false],
  ['stays where it was let go, without motion', 0, { reducedMotion: true }, false],
])('a dragged map %s', (_, restMs, options, flies) => {
  const map = openMap(options)
  // At zoom 1.02 the picture can move just 16.72 px sideways. Two steps bring it to about 1.52 and
  // leave room for the drag and the flight.
  map.command('放大')
  map.command('放大')
  map.settle()
  map.pointer('pointerdown', map.viewport)
  for (const x of [10, 20, 30, 40]) map.pointer('pointermove', map.viewport, { x, atMs: x })
  vi.advanceTimersByTime(16)
  expect(map.position()).toEqual([40, 0])
  map.pointer('pointerup', map.viewport, { x: 40, atMs: 40 + restMs })
  map.settle()
  // Four steps of 10 px in 10 ms build a speed of about 0.74 px/ms, which carries the map some 77
  // px past 40. The bound of 60 separates that from staying.
  expect(Number(map.position()[0]) > 60).toBe(flies)
})

test('two fingers zoom about the point between them, and the one that stays goes on dragging', () => {
  const map = openMap()
  const [left, right] = [{ finger: 1 }, { finger: 2 }]
  const middle = { x: MAP_SIZE.width / 2, y: MAP_SIZE.height / 2 }
  map.pointer('pointerdown', map.region('coffee'), { ...left, ...middle, x: middle.x - 100 })
  map.pointer('pointerdown', map.region('coffee'), { ...right, ...middle, x: middle.x + 100 })
  map.pointer('pointermove', map.viewport, { ...left, ...middle, x: middle.x - 200 })
  map.pointer('pointermove', map.viewport, { ...right, ...middle, x: middle.x + 200 })
  vi.advanceTimersByTime(16)
  // The fingers go from 200 px apart to 300 and then 400, so the zoom doubles from 1.02. Their
  // middle shifts after the first move and is back after the second, which is why the position is
  // 0.
  expect(map.zooms.at(-1)).toBeCloseTo(2.04)
  expect(map.position()).toEqual([0, 0])

  map.pointer('pointerup', map.viewport, { ...right, ...middle, x: middle.x + 200 })
  // The remaining finger starts a new drag from where it is, so only its own 30 px count.
  map.pointer('pointermove', map.viewport, { ...left, ...middle, x: middle.x - 170 })
  vi.advanceTimersByTime(16)
  expect(map.position()).toEqual([30, 0])
  // The late release counts as a rest, so no flight follows.
  map.pointer('pointerup', map.viewport, { ...left, ...middle, x: middle.x - 170, atMs: 500 })
  map.settle()
  expect(map.entered).toEqual([])
})

test('the wheel zooms by its vertical steps, and leaves the others to the page', () => {
  const map = openMap()
  expect(map.wheel({ deltaX: 100 }).defaultPrevented).toBe(false)
  expect(map.zooms).toEqual([1.02])
  expect(map.heard).toEqual(['wheel'])
  // 100/16 lines at 16 px a line equal 100 px, so both events zoom by the same factor, e^0.2 or
  // about 1.22.
  for (const deltas of [{ deltaY: -100 }, { deltaY: -100 / 16, deltaMode: WheelEvent.DOM_DELTA_LINE }]) {
    expect(map.wheel(deltas).defaultPrevented).toBe(true)
  }
  expect(map.zooms).toEqual([1.02, expect.closeTo(1.2458), expect.closeTo(1.5217)])
  expect(map.heard).toEqual(['wheel'])
})

test('the keys of the map move it and do not reach the game', () => {
  const map = openMap()
  // The two zoom steps come first, because at zoom 1.02 the edges would stop the arrows short of
  // 55 px.
  for (const key of ['+', '=', 'ArrowLeft', 'ArrowUp']) map.key(map.viewport, key)
  map.settle()
  expect(map.position()).toEqual([55, 55])
  map.key(map.viewport, 'Home')
  map.settle()
  expect(map.position()).toEqual([0, 0])
  map.key(map.pin('coffee'), 'Enter')
  expect(map.heard).toEqual([])

  // A pin has the focus, and a key that the map does not know.
  map.key(map.pin('coffee'), 'ArrowDown')
  map.key(map.viewport, 'a')
  map.settle()
  expect(map.position()).toEqual([0, 0])
  expect(map.heard).toEqual(['keydown', 'keydown'])
})

test('a press on the map does not advance the story', () => {
  const map = openMap()
  for (const target of [map.region('coffee'), map.pin('coffee')]) {
    target.dispatchEvent(new MouseEvent('mousedown', { bubbles: true }))
  }
  expect(map.heard).toEqual([])
})
