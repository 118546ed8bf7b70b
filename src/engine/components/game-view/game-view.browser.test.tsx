import { createDeferred } from '@engine/base/deferred'
import { fake } from '@engine/testing/fakes/fake'
import { TestScreen } from '@engine/testing/fakes/test-screen'
import { muteConsole } from '@engine/testing/probes/console'
import { mountTestGameView } from '@engine/testing/rigs/test-game-view'
import { QEVEngineSubSystem } from '@engine/types/engine'
import type { SceneLayerApi } from '@engine/types/render'
import { useEscapeHandler } from '@engine/ui/use-escape-handler'
import { useEffect, useState } from 'react'
import { expect, onTestFinished, test, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import '../../ui/visual-ui/renderer/page.css'

const buttons = (id: string, ...labels: string[]) =>
  new TestScreen(id, () =>
    labels.map((label) => (
      <button key={label} type="button">
        {label}
      </button>
    )),
  )

function WithList() {
  const [isOpen, setOpen] = useState(true)
  useEscapeHandler(() => {
    setOpen(false)
    return true
  }, isOpen)
  return <button type="button">{isOpen ? 'list' : 'no list'}</button>
}

function LateButton({ whenLoaded, isDrawnBefore }: { whenLoaded: Promise<void>; isDrawnBefore: boolean }) {
  const [isLoaded, setLoaded] = useState(false)
  useEffect(() => void whenLoaded.then(() => setLoaded(true)), [whenLoaded])
  return <div inert={!isLoaded}>{(isLoaded || isDrawnBefore) && <button type="button" id="late" />}</div>
}

const focused = () => document.activeElement?.id || document.activeElement?.textContent
const expectFocus = (name: string) => expect.poll(focused).toBe(name)
const hostOf = (id: string) =>
  document.querySelector(`[data-game-ui-modal-id="${id}"], [data-game-ui-container-id="${id}"]`)?.parentElement
    ?.className

test('a preview engine mounts only the scene canvas and leaves the keyboard alone', async () => {
  const { root } = await mountTestGameView({ preview: true })
  expect([...root.querySelectorAll('.layer-container')].map((host) => host.className)).toEqual([
    'layer-container scene',
  ])
  expect(root.querySelectorAll('canvas')).toHaveLength(1)
  expect(document.activeElement).not.toBe(root)
})

test('a layer that cannot get its surface fails the start', async () => {
  const initLayer = () => {
    throw new Error('no WebGL')
  }
  const scene = fake<SceneLayerApi>({ initLayer, getSpriteList: () => [], onSpritesChanged: () => () => {} })
  await expect(mountTestGameView({ parts: { Scene: () => scene } })).rejects.toThrow('no WebGL')
})

test('hosts follow the resolution and the input channel, and stay the same elements', async () => {
  const { engine, root, ui } = await mountTestGameView()
  const hosts = [...root.querySelectorAll('.layer-container')]
  const paragraph = root.querySelector('.paragraph')
  expect(root.querySelector('.dialogue')?.checkVisibility()).toBe(false)
  engine.getSubSystem(QEVEngineSubSystem.DeviceInputSystem).switchToParagraphChannel()
  await expect.poll(() => paragraph?.className).toContain('auto-pointer-events')
  engine.setResolution(320, 240)
  void ui.openModal(buttons('a'))
  await expect.poll(() => paragraph?.className).toContain('disable-pointer-events')
  expect(paragraph?.getBoundingClientRect()).toMatchObject({ width: expect.closeTo(320), height: expect.closeTo(240) })
  expect(hosts.filter((host) => !host.isConnected)).toEqual([])
})

test('modals are drawn topmost unless behind the scene, and block what is not sorted above them', async () => {
  const { root, ui } = await mountTestGameView()
  await ui.open(buttons('equal'), { layer: 'bottom', sortOrder: 5 })
  await ui.open(buttons('above'), { layer: 'top', sortOrder: 6 })
  void ui.openModal(buttons('modal'), { layer: 'bottom', sortOrder: 5 })
  void ui.openModal(buttons('behind'), { layer: 'behind-scene', sortOrder: 1 })
  await expect
    .poll(() => ['equal', 'above', 'modal', 'behind'].map(hostOf))
    .toEqual(['bottom-ui', 'top-ui', 'topmost-ui', 'behind-scene-ui'].map((name) => `layer-container ${name}`))
  const inert = [...root.querySelectorAll<HTMLElement>('[inert]')]
  expect(inert.map(({ dataset }) => dataset.gameUiContainerId ?? dataset.gameUiModalId)).toEqual(['equal', 'behind'])
})

test('each Escape closes one thing, and the keyboard goes back the way it came', async () => {
  const { ui } = await mountTestGameView()
  await expectFocus('game-view')
  void ui.openModal(buttons('lower', 'one', 'two'))
  await expectFocus('one')
  await userEvent.tab({ shift: true })
  void ui.openModal(new TestScreen('upper', WithList))
  await expectFocus('list')
  for (const next of ['no list', 'two', 'game-view']) {
    await userEvent.keyboard('{Escape}')
    await expectFocus(next)
  }
})

test.each([
  ['drawn before its buttons', false],
  ['whose page still loads', true],
])('a modal %s gives the first of them the keyboard as soon as it can', async (_, isDrawnBefore) => {
  const { ui } = await mountTestGameView()
  const { promise: whenLoaded, resolve: finishLoading } = createDeferred()
  void ui.openModal(new TestScreen('modal', () => <LateButton {...{ whenLoaded, isDrawnBefore }} />))
  await expect.poll(() => document.activeElement?.getAttribute('data-game-ui-modal-id')).toBe('modal')
  finishLoading()
  await expectFocus('late')
})

test('Escape closes a modal whose focused button has been disabled', async () => {
  const { ui } = await mountTestGameView()
  void ui.openModal(buttons('pages', 'next'))
  await expectFocus('next')
  document.activeElement?.setAttribute('disabled', '')
  await expect.poll(() => document.activeElement).toBe(document.body)
  await userEvent.keyboard('{Escape}')
  await expectFocus('game-view')
})

test('after a button was disabled while its action ran, the keys are with the game, unless the player has gone elsewhere', async () => {
  const { root, ui } = await mountTestGameView()
  const page = document.body.appendChild(document.createElement('p'))
  onTestFinished(() => page.remove())
  page.textContent = 'around the game'
  await ui.open(buttons('toolbar', 'save'))
  for (const [press, focusAfter] of [
    [() => {}, root],
    [() => userEvent.click(page), document.body],
  ] as const) {
    await userEvent.tab()
    const button = document.activeElement
    button?.setAttribute('disabled', '')
    await expect.poll(() => document.activeElement).toBe(document.body)
    await press()
    button?.removeAttribute('disabled')
    await Promise.resolve()
    expect(document.activeElement).toBe(focusAfter)
  }
})

test('the ring of a button that its screen has focused goes with a press of the pointer, and comes with a key', async () => {
  const { root, ui } = await mountTestGameView()
  const outline = () => getComputedStyle(document.activeElement ?? root).outlineStyle
  const menu = (
    <button type="button" className="vui-css">
      back
    </button>
  )
  void ui.openModal(new TestScreen('menu', () => menu))
  await expectFocus('back')
  expect(outline()).toBe('solid')
  await userEvent.click(root)
  expect([focused(), outline()]).toEqual(['back', 'none'])
  await userEvent.tab()
  expect([focused(), outline()]).toEqual(['back', 'solid'])
})

test.each([
  [false, ['two', 'one', 'two']],
  [true, ['two', 'toolbar', 'one']],
])('Tab under a modal whose pointer pass-through is %s visits %j', async (passthrough, ring) => {
  const { ui } = await mountTestGameView()
  const modal = buttons('modal', 'one', 'two')
  modal.setPointerEventsPassthrough(passthrough)
  await ui.open(buttons('toolbar', 'toolbar'))
  void ui.openModal(modal)
  await expectFocus('one')
  for (const next of ring) {
    await userEvent.tab()
    expect(focused()).toBe(next)
  }
})

test('an embedding page that owns the keyboard keeps it', async () => {
  const field = document.body.appendChild(document.createElement('input'))
  onTestFinished(() => field.remove())
  field.focus()
  const config = { title: 'Test', assets_server: '/', preserveExternalFocus: true }
  const { root, ui } = await mountTestGameView({ config })
  const modal = buttons('modal', 'one')
  void ui.openModal(modal)
  await expect.poll(() => hostOf('modal')).toBeDefined()
  expect(document.activeElement).toBe(field)
  root.querySelector('button')?.focus()
  modal.close()
  await expectFocus('game-view')
})

test('a screen that fails to draw is closed and the rest stays', async () => {
  const { root, ui } = await mountTestGameView()
  await ui.open(buttons('sound', 'still here'))
  await ui.openModal(
    new TestScreen('broken', () => {
      throw new Error('broken')
    }),
  )
  expect(root.textContent).toBe('still here')
})

test('a screen opened at once under the id of one that failed is drawn afresh', async () => {
  const { root, ui } = await mountTestGameView()
  const broken = new TestScreen('menu', () => {
    throw new Error('broken')
  })
  broken.on('close', () => void queueMicrotask(() => ui.openModal(buttons('menu', 'mended'))))
  await ui.openModal(broken)
  await expect.poll(() => root.textContent).toBe('mended')
})

test('a screen closed and opened again in one turn keeps no state', async () => {
  const { root, ui } = await mountTestGameView()
  const first = new TestScreen('menu', WithList)
  void ui.openModal(first)
  await expectFocus('list')
  await userEvent.keyboard('{Escape}')
  await expect.poll(() => root.textContent).toBe('no list')
  first.close()
  void ui.openModal(new TestScreen('menu', WithList))
  await expect.poll(() => root.textContent).toBe('list')
})

test('a widget is centred by its own size', async () => {
  const { engine, root } = await mountTestGameView()
  const node = <div style={{ width: 84, height: 16 }} />
  engine.getSubSystem(QEVEngineSubSystem.WidgetSystem).addWidget('w', node, '(center,center)')
  await expect
    .poll(() => root.querySelector('.widget > div')?.getAttribute('style'))
    .toContain('left: 150px; top: 100px')
})

test('a render error after the first draw fails the run', async () => {
  const { engine } = await mountTestGameView()
  const failure = new Promise((resolve) => engine.on('run_failed', resolve))
  muteConsole('error')
  vi.spyOn(engine, 'getCursorScopeId').mockImplementation(() => {
    throw new Error('broken view')
  })
  engine.setResolution(320, 240)
  expect(await failure).toEqual(new Error('broken view'))
})
