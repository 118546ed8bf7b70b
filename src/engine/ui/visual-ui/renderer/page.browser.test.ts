import { markSoftwareDrawing } from '@engine/application/render/software-drawing'
import { muteConsole } from '@engine/testing/probes/console'
import { loadImage, paint } from '@engine/testing/probes/pictures'
import { element, mountTestPage } from '@engine/testing/rigs/test-page'
import { expect, test, vi } from 'vitest'
import { userEvent, page as window } from 'vitest/browser'

const LONG_MS = 600_000

async function mountReadyPage(...args: Parameters<typeof mountTestPage>) {
  const page = mountTestPage(...args)
  await expect.poll(() => page.root.dataset.visualUiAssets).toBe('ready')
  return page
}

function look(target: Element) {
  const { opacity, transform, filter } = getComputedStyle(target)
  return { opacity, transform, filter }
}

/** Stops the target's animations at that time, and tells how it looks there. */
function holdAt(target: Element, timeMs: number) {
  for (const animation of target.getAnimations()) {
    animation.pause()
    animation.currentTime = timeMs
  }
  return look(target)
}

test('nothing is drawn in a box without a size; then the page follows the box, with one scale for both axes', async () => {
  const corner = element('corner', 'rect', { rect: { x: 300, y: 160, w: 100, h: 40 }, anchor: 'br' })
  const page = mountTestPage([corner], { size: { width: 0, height: 0 } })
  expect([page.mountedIds(), page.root.inert]).toEqual([[], true])

  page.root.parentElement?.setAttribute('style', 'width: 200px; height: 150px')
  await expect.poll(page.mountedIds).toEqual(['corner'])
  const root = page.root.getBoundingClientRect()
  const { right, bottom, width, height } = page.frame('corner', '.vui-css > *').getBoundingClientRect()
  expect([right, bottom, width, height]).toEqual([root.right, root.bottom, 50, 20])
})

test('a blurred backdrop on a scaled stage shows each thing once, even without graphics hardware', async () => {
  const gl = document.createElement('canvas').getContext('webgl2')
  if (gl) markSoftwareDrawing(gl)
  const veil = element('veil', 'rect', {
    rect: { x: 0, y: 0, w: 400, h: 200 },
    style: { fill: 'none', backdropBlur: 4 },
  })
  const { container } = await mountReadyPage([veil])
  const ground = 'linear-gradient(90deg, red 20%, blue 20%)'
  Object.assign(container.style, {
    width: '400px',
    transform: 'scale(0.5)',
    transformOrigin: '0 0',
    background: ground,
  })
  const shot = await loadImage(`data:image/png;base64,${await window.screenshot({ element: container, save: false })}`)
  const pen = paint(40, 20, (canvas) => canvas.drawImage(shot, 0, 0, 40, 20)).getContext('2d')
  const colorAt = (x: number) => Array.from(pen?.getImageData(x, 10, 1, 1).data ?? [], (value) => value > 127)
  expect([colorAt(4), colorAt(36)]).toEqual([
    [true, false, false, true],
    [false, false, true, true],
  ])
})

test('a page that closes while it still enters leaves from where it and its elements stand', async () => {
  const timing = { durationMs: LONG_MS, easing: 'linear' }
  const zoom = { preset: 'fade', motion: 'zoom-blur', hiddenScale: 0.5, hiddenBlur: 8, ...timing }
  const enter = { preset: 'rise', distancePx: 80, ...timing }
  const page = await mountReadyPage(
    [
      element('a', 'rect', { animation: { enter, exit: { preset: 'shrink', ...timing } } }),
      element('b', 'rect', { animation: { enter } }),
    ],
    { size: { width: 200, height: 100 }, document: { transition: { enter: zoom, exit: zoom } } },
  )
  const layer = page.frame('a', '[data-visual-ui-motion]')
  const halfway = [
    { opacity: '0.5', transform: 'matrix(0.75, 0, 0, 0.75, 0, 0)', filter: 'blur(2px)' },
    { opacity: '0.5', transform: 'matrix(1, 0, 0, 1, 0, 20)', filter: 'none' },
  ]
  const looksAt = (timeMs: number) => [page.root, layer].map((target) => holdAt(target, timeMs))
  expect(looksAt(LONG_MS / 2)).toEqual(halfway)

  void page.playExit()
  expect(looksAt(0)).toEqual(halfway)
  expect(looksAt(LONG_MS).map(({ opacity }) => opacity)).toEqual(['0', '0'])
  expect(look(page.frame('b', '[data-visual-ui-motion]')).opacity).toBe('0')
})

test("the end of an element's own animation ends its motion", async () => {
  const phase = { preset: 'fade', durationMs: LONG_MS }
  const page = await mountReadyPage([element('a', 'rect', { animation: { enter: phase, exit: phase } })])
  const layer = page.frame('a', '[data-visual-ui-motion]')
  const finish = () => layer.getAnimations().map((animation) => animation.finish())
  finish()
  await expect.poll(() => layer.dataset.visualUiEnterState).toBe('finished')
  page.act(() => page.controller.patchElement('a', { hidden: true }))
  finish()
  await expect.poll(page.mountedIds).toEqual([])
})

test('a choice list that blurs its backdrop keeps its ancestors opaque while the page fades', async () => {
  const page = await mountReadyPage(
    [
      element('list', 'choice-list', {
        props: { choiceTemplateSchema: 'qev.visual-ui.choice/v1' },
        style: { backdropBlur: 4 },
      }),
      element('title', 'rect', { style: { opacity: 80 } }),
    ],
    { document: { transition: { exit: { preset: 'fade', durationMs: LONG_MS, easing: 'linear' } } } },
  )
  void page.playExit()
  holdAt(page.root, LONG_MS / 2)
  const opacities = [page.root, page.frame('list'), page.frame('title')].map((target) => look(target).opacity)
  expect(opacities).toEqual(['1', '1', '0.4'])
})

test('a blurred backdrop takes the corners of its element at screen scale', async () => {
  const glass = element('glass', 'rect', { style: { backdropBlur: 10, radius: 16 } })
  const page = await mountReadyPage([glass], { size: { width: 200, height: 100 } })
  const { backdropFilter, borderRadius } = getComputedStyle(page.frame('glass', '[data-visual-ui-motion]'))
  expect([backdropFilter, borderRadius]).toEqual(['blur(5px)', '8px'])
})

test('a text button changes its border under the pointer', async () => {
  const button = element('go', 'button', { rect: { x: 100, y: 100, w: 80, h: 40 }, props: { hoverBorderWidth: 3 } })
  const body = (await mountReadyPage([button])).frame('go', '[data-visual-ui-button-body]')
  await userEvent.hover(body)
  expect(getComputedStyle(body).borderTopWidth).toBe('3px')
  await userEvent.unhover(body)
  expect(getComputedStyle(body).borderTopWidth).toBe('1px')
})

test('a scrolling group is as tall as its lowest shown child', async () => {
  const row = (y: number, hidden: boolean) => element(`row${y}`, 'line', { rect: { x: 0, y, w: 50, h: 50 }, hidden })
  const group = element('list', 'group', { props: { scroll: true }, children: [row(100, false), row(500, true)] })
  expect((await mountReadyPage([group])).frame('list', '.vui-css > *').scrollHeight).toBe(150)
})

test('a page with a broken picture is never seen or started, and a retry mounts its elements anew', async () => {
  muteConsole('error')
  muteConsole('warn')
  const animation = { enter: { preset: 'fade', durationMs: LONG_MS } }
  const page = mountTestPage([
    element('s', 'slider', { props: { thumbImage: 'data:image/png;base64,AAAA' }, animation }),
  ])
  expect([page.root.inert, look(page.frame('s')).opacity]).toEqual([true, '0'])

  await expect.poll(() => page.root.dataset.visualUiAssets).toBe('error')
  expect(page.find('[role="alert"]').textContent).toBe('界面资源加载失败重试')
  expect(page.frame('s').getAnimations({ subtree: true })).toEqual([])
  const brokenPicture = page.find('img')
  await userEvent.click(page.find('[role="alert"] button'))
  await expect.poll(() => brokenPicture.isConnected).toBe(false)
  expect(page.mountedIds()).toEqual(['s'])
})

test.each([
  [200, 150],
  [300, 100],
])(
  'in a box of %i x %i, a rectangle over the whole canvas covers the box, and no other element does',
  async (width, height) => {
    const rect = { x: 0, y: 0, w: 400, h: 200 }
    const page = await mountReadyPage(
      [
        element('veil', 'rect', { rect }),
        element('panel', 'rect', { rect: { ...rect, h: 198 } }),
        element('text', 'text', { rect }),
      ],
      { size: { width, height } },
    )
    const boxOf = (id: string) => page.frame(id, '.vui-css > *').getBoundingClientRect().toJSON()
    expect(boxOf('veil')).toEqual(page.root.getBoundingClientRect().toJSON())
    expect(boxOf('panel')).toMatchObject({ width: 200, height: 99 })
    expect(boxOf('text')).toMatchObject({ width: 200, height: 100 })
  },
)

test.each([
  ['plain', {}],
  ['outlined', { textStroke: { width: 2, color: '#000000', mode: 'outer' } }],
])("custom CSS moves and recolours a button's %s label, and draws within the button's corners", async (_, paint) => {
  const button = (id: string, y: number, customCss?: string) =>
    element(id, 'button', {
      rect: { x: 0, y, w: 200, h: 40 },
      props: { text: 'go' },
      style: { color: '#0000ff', borderWidth: 0, radius: 12, customCss, ...paint },
    })
  const page = await mountReadyPage([
    button('plain', 0),
    button('styled', 50, 'justify-content: flex-start; &:hover { color: #ff0000; }'),
  ])
  const label = (id: string) => page.frame(id, '[data-visual-ui-text-paint]')
  const inkOf = (id: string) => getComputedStyle(label(id)).webkitTextFillColor
  const insetOf = (id: string) => label(id).getBoundingClientRect().left - page.root.getBoundingClientRect().left

  await userEvent.hover(page.frame('plain'))
  expect([inkOf('plain'), inkOf('styled')]).toEqual(['rgb(0, 0, 255)', 'rgb(0, 0, 255)'])
  await userEvent.hover(page.frame('styled'))
  expect(inkOf('styled')).toBe('rgb(255, 0, 0)')
  expect(insetOf('plain')).toBeGreaterThan(50)
  expect(insetOf('styled')).toBe(0)
  expect(getComputedStyle(page.frame('styled', '.vui-css')).borderRadius).toBe('12px')
})

test("an image button's caption keeps the colour of its style", async () => {
  const image = 'data:image/svg+xml,%3Csvg xmlns="http://www.w3.org/2000/svg" width="1" height="1"/%3E'
  const page = await mountReadyPage([
    element('go', 'button', { props: { image, text: 'go', showText: true }, style: { color: '#0000ff' } }),
  ])
  expect(getComputedStyle(page.frame('go', '[data-visual-ui-text-paint]')).color).toBe('rgb(0, 0, 255)')
})

test('Tab reaches the buttons that act, Enter and Space press one, and a mouse click leaves the keys to the game', async () => {
  const page = await mountReadyPage([
    element('idle', 'button'),
    element('reset', 'button', { rect: { x: 0, y: 50, w: 200, h: 40 }, events: { onClick: { type: 'config.reset' } } }),
  ])
  const gameView = page.root.parentElement ?? page.root
  const gameHears = vi.fn()
  gameView.tabIndex = -1
  gameView.addEventListener('keydown', ({ key }) => gameHears(key))
  gameView.focus()

  await userEvent.keyboard('{Tab}{Enter>3/} ')
  expect(page.host.resetConfig).toHaveBeenCalledTimes(2)
  await userEvent.click(page.frame('reset'))
  await userEvent.keyboard(' ')
  expect(page.host.resetConfig).toHaveBeenCalledTimes(3)
  expect(gameHears.mock.calls.flat()).toEqual(['Tab', ' '])
})

test('Tab reaches a group that is clicked as a whole, but not the box around a control', async () => {
  const events = { onClick: { type: 'config.reset' } }
  const page = await mountReadyPage([
    element('form', 'group', { events, children: [element('name', 'input')] }),
    element('entry', 'group', { events, children: [element('label', 'text')] }),
  ])
  const focusable = ['form', 'entry'].filter((id) => page.frame(id, '.vui-css').tabIndex === 0)
  expect(focusable).toEqual(['entry'])
  page.frame('entry', '.vui-css').focus()
  await userEvent.keyboard('{Enter}')
  expect(page.host.resetConfig).toHaveBeenCalledOnce()
})
