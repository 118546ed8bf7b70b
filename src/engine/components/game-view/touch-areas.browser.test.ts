import { mountTestGameView } from '@engine/testing/rigs/test-game-view'
import { expect, test } from 'vitest'

const CONTROLS = `
  <div id="stage" style="inset: 0">
    <button id="left" style="left: 100px; top: 100px; width: 20px; height: 10px"></button>
    <button id="right" style="left: 140px; top: 100px; width: 20px; height: 10px; border-radius: 50%"></button>
    <button id="disabled" disabled style="left: 60px; top: 160px; width: 20px; height: 10px"></button>
    <button id="edge" style="left: 20px; top: 0; width: 20px; height: 10px"></button>
    <button id="unseen" style="left: 200px; top: 200px; width: 20px; height: 10px; opacity: 0"></button>
    <input id="field" style="left: 100px; top: 160px; width: 60px; height: 10px">
    <div id="slot" role="button" style="left: 200px; top: 50px; width: 120px; height: 80px">
      <button id="delete" style="left: 105px; top: 5px; width: 10px; height: 10px"></button>
    </div>
  </div>
  <style>#stage, #stage * { position: absolute; box-sizing: border-box; padding: 0; border: 0 }</style>`

async function setUp() {
  const { root } = await mountTestGameView()
  const layer = root.appendChild(document.createElement('div'))
  // From the corner of the window, above all else.
  layer.style.cssText = 'position: fixed; inset: 0; z-index: 9999; pointer-events: auto'
  layer.innerHTML = CONTROLS
  const heard: string[] = []
  for (const type of ['pointerdown', 'mousedown', 'click']) {
    layer.addEventListener(type, ({ target }) => {
      if (target instanceof Element) heard.push(`${type} ${target.id}`)
    })
  }
  /** What the browser sends for a tap or a click. Returns what was heard of it, and where. */
  function press(clientX: number, clientY: number, pointerType = 'touch'): string[] {
    const place = { clientX, clientY, bubbles: true, cancelable: true, detail: 1 }
    const pointer = { ...place, pointerType, isPrimary: true }
    heard.length = 0
    const target = document.elementFromPoint(clientX, clientY)
    for (const type of ['pointerdown', 'pointerup']) target?.dispatchEvent(new PointerEvent(type, pointer))
    for (const type of ['mousedown', 'mouseup']) target?.dispatchEvent(new MouseEvent(type, place))
    target?.dispatchEvent(new PointerEvent('click', pointer))
    return [...heard]
  }
  return { press, heard, find: (id: string) => layer.querySelector<HTMLElement>(`#${id}`) }
}

const allOn = (id: string) => ['pointerdown', 'mousedown', 'click'].map((type) => `${type} ${id}`)

test.each([
  ['on a control', 110, 105, allOn('left')],
  ['beside it', 92, 90, allOn('left')],
  ['further away', 86, 105, allOn('stage')],
  ['beside one that cannot be seen', 190, 205, allOn('stage')],
  ['between two, nearer to the first', 128, 105, allOn('left')],
  ['between two, nearer to the second', 132, 105, allOn('right')],
  ['beside the corner of a round one', 162, 98, allOn('right')],
  ['below one at the edge, which has no room above', 30, 42, allOn('edge')],
  ['beside a disabled one', 55, 165, ['pointerdown disabled', 'mousedown disabled']],
  ['on a slot', 240, 100, allOn('slot')],
  ['on a slot, beside the button inside it', 295, 70, allOn('delete')],
  ['on a slot, beside its neighbour', 201, 105, allOn('slot')],
])('a touch %s', async (_, x, y, expected) => {
  const { press } = await setUp()
  expect(press(x, y)).toEqual(expected)
})

test('a mouse presses only what it is on, also after a touch that went elsewhere', async () => {
  const { press } = await setUp()
  press(92, 90)
  expect(press(92, 90, 'mouse')).toEqual(allOn('stage'))
})

test('a touch beside a field gives it the keyboard', async () => {
  const { press, find } = await setUp()
  press(130, 180)
  expect(document.activeElement).toBe(find('field'))
})

test('a key that clicks a control is heard there, also after a touch that ended without a click', async () => {
  const { heard, find } = await setUp()
  const touch = { pointerType: 'touch', isPrimary: true, bubbles: true, clientX: 92, clientY: 90 }
  find('stage')?.dispatchEvent(new PointerEvent('pointerdown', touch))
  heard.length = 0
  find('edge')?.click()
  expect(heard).toEqual(['click edge'])
})
