import { sleep } from '@engine/base/signals'
import { mount } from '@engine/testing/rigs/mount'
import { createElement, Profiler } from 'react'
import { expect, test, vi } from 'vitest'
import { commands } from 'vitest/browser'
import { MapScreen } from '../extensions/wistral.ferrowick/src/map/map-screen'
import { newGame } from '../extensions/wistral.ferrowick/src/schedule/state'
import { report } from './figures'

const ASSETS = new URL('../extensions/wistral.ferrowick/assets/', import.meta.url)
const REVEAL_MS = 1000
const REST_MS = 2000
const DRAG_FRAMES = 60
/** A gaming mouse reports several places in a frame. */
const MOVES_A_FRAME = 4

const nextFrame = () => new Promise(requestAnimationFrame)

/** A whole map at rest, its reveal over. */
async function openMap() {
  const onRender = vi.fn()
  const onReady = vi.fn()
  const screen = createElement(MapScreen, {
    state: newGame(1),
    image: (file) => new URL(file, ASSETS).href,
    进入地点() {},
    地图就绪: onReady,
  })
  const page = mount(createElement(Profiler, { id: 'map', onRender }, screen))
  Object.assign(page.host.style, { position: 'fixed', inset: '0' })
  await expect.poll(() => onReady.mock.calls.length).toBe(1)
  await sleep(REVEAL_MS)
  const viewport = page.find('.fwk-satellite')
  const pointer = (type: string, x: number) =>
    viewport.dispatchEvent(
      new PointerEvent(type, { bubbles: true, pointerId: 1, isPrimary: true, clientX: 300 + x, clientY: 200 }),
    )
  return { ...page, onRender, pointer, zoomIn: () => viewport.dispatchEvent(new WheelEvent('wheel', { deltaY: -180 })) }
}

test('dragging', async () => {
  const map = await openMap()
  map.zoomIn()
  await sleep(REVEAL_MS)
  const setProperty = vi.spyOn(CSSStyleDeclaration.prototype, 'setProperty')
  const draws = () => setProperty.mock.calls.filter(([name]) => name === '--fwk-map-x').length

  map.pointer('pointerdown', 0)
  map.pointer('pointermove', 5)
  await nextFrame()
  await nextFrame()
  map.onRender.mockClear()
  setProperty.mockClear()
  for (let frame = 0; frame < DRAG_FRAMES; frame++) {
    for (let move = 0; move < MOVES_A_FRAME; move++) map.pointer('pointermove', 5 + frame + move / MOVES_A_FRAME)
    await nextFrame()
  }
  expect(draws()).toBeGreaterThan(0)
  report('town map: component updates during a drag', 'updates', map.onRender.mock.calls.length)
  report('town map: camera draws per frame of a drag', 'draws', draws() / DRAG_FRAMES)
  map.pointer('pointerup', 5 + DRAG_FRAMES)
})

test('rest', async () => {
  await openMap()
  const requestFrame = vi.spyOn(window, 'requestAnimationFrame')
  const paintings = await commands.countLayerPaints('fwk-map-world', REST_MS)
  report('town map: animation frames asked for at rest', 'frames', requestFrame.mock.calls.length)
  report('town map: paintings of the picture at rest', 'paintings', paintings)
})
