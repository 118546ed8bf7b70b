/*
 * Runs VisualUIView in a mounted game view, with fake services but real layout, pointer and
 * keyboard input. openScreen joins the view, a controller and a fake host, opens the view through
 * ui.open or ui.openModal and waits until it is open. The tests then drive the page and read the
 * outcome from the host's calls, the controller and the recorded exit states.
 */
import { ReactiveStore, useStore } from '@engine/base/reactive-store'
import { fake } from '@engine/testing/fakes/fake'
import { createFakeVisualUIServices, type FakeServicesOptions } from '@engine/testing/fakes/fake-visual-ui-services'
import { mountTestGameView } from '@engine/testing/rigs/test-game-view'
import { element } from '@engine/testing/rigs/test-page'
import type { DialogueLine } from '@engine/types/dialogue'
import { describe, expect, test, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import { parseVisualUIDocument } from './document/parse-document'
import { VisualUIRuntimeController } from './renderer/controller'
import { VisualUIView, type VisualUIViewData } from './visual-ui-view'

const PICTURE = 'data:image/gif;base64,R0lGODlhAQABAAAAACH5BAEKAAEALAAAAAABAAEAAAICTAEAOw=='

/**
 * The canvas width of 768 is the base for the scaling check below. The short exit of 30 ms gives
 * the closing tests an exit to wait for.
 */
const { document } = parseVisualUIDocument({
  canvas: { width: 768, height: 432 },
  transition: { exit: { preset: 'fade', durationMs: 30 } },
  elements: [
    element('ok', 'button', { rect: { x: 100, y: 200, w: 200, h: 40 }, props: { text: '好' } }),
    element('volume', 'slider', { props: { decrementImage: PICTURE, incrementImage: PICTURE } }),
  ],
})

/** Opens the screen in the real game view, and closes it as a host does: the exit first, then the container. */
async function openScreen(
  kind: 'open' | 'openModal',
  data: Partial<VisualUIViewData> = {},
  options?: FakeServicesOptions,
) {
  const { ui, root } = await mountTestGameView()
  const { host, services } = createFakeVisualUIServices(options)
  const controller = new VisualUIRuntimeController()
  const onClosed = vi.fn()
  const view = new VisualUIView('menu', { document, services, controller, onClosed, ...data })
  const exitStates: (string | undefined)[] = []
  // Looks the page up afresh on each call, so it returns null once the screen is gone or while it
  // draws nothing.
  const page = () => root.querySelector<HTMLElement>('[data-visual-ui-root]')
  host.closeSelf.mockImplementation(async () => {
    await view.playExit()
    // The state has to be read between the exit and the close, while the page is still in the DOM.
    exitStates.push(page()?.dataset.visualUiExitState)
    view.close()
  })
  void ui[kind](view, { size: '(100%, 100%)' })
  // Waits for the container and not for the page, because a toolbar without a line is open but
  // draws no page.
  await expect.poll(() => ui.isUIOpened(view.id)).toBe(true)

  async function part(selector: string): Promise<HTMLElement> {
    await expect.poll(() => page()?.dataset.visualUiAssets).toBe('ready')
    const found = page()?.querySelector<HTMLElement>(selector)
    if (!found) throw new Error(`Nothing matches ${selector}`)
    return found
  }
  return { host, controller, onClosed, exitStates, page, part }
}

describe.each(['open', 'openModal'] as const)('in a container from %s', (kind) => {
  test('the screen is scaled to the game, and a script changes and hears its elements', async () => {
    const { controller, part, page } = await openScreen(kind)
    const button = await part('[data-visual-ui-button-body]')
    // Compares a ratio, not pixels: the button takes 200 of 768 canvas units, about 0.26 of the
    // page at any scale.
    const share = button.getBoundingClientRect().width / (page()?.getBoundingClientRect().width ?? 0)
    expect(share).toBeCloseTo(200 / 768)

    controller.onClick('ok', () => controller.patchElement('ok', { props: { text: '收到' } }))
    await userEvent.click(button)
    await expect.poll(() => button.textContent).toBe('收到')
  })

  test.each([
    ['Escape', () => userEvent.keyboard('{Escape}')],
    ['a right click', (target: HTMLElement) => userEvent.click(target, { button: 'right' })],
  ])('%s closes it once, after its exit', async (_, press) => {
    const { host, controller, onClosed, exitStates, part, page } = await openScreen(kind)
    const arrow = await part('[data-visual-ui-slider-arrow]')
    // Escape goes to the focused element, so the key press starts from a control inside the
    // screen.
    arrow.focus()
    await press(arrow)
    // The counts below are final only after the page has gone, since the close waits for the exit.
    await expect.poll(page).toBeNull()
    expect(host.closeSelf).toHaveBeenCalledOnce()
    expect(onClosed).toHaveBeenCalledOnce()
    expect([exitStates, controller.isClosing()]).toEqual([['playing'], true])
  })

  test('the pointer passes the empty parts of a choice, and Escape leaves it open', async () => {
    const { host, part, page } = await openScreen(kind, {}, { services: { invocationProps: { choices: [] } } })
    const arrow = await part('[data-visual-ui-slider-arrow]')
    const { right = 0, bottom = 0 } = page()?.getBoundingClientRect() ?? {}
    // The point lies 5 pixels inside the bottom right corner. Whatever is hit there must belong to
    // neither kind of container.
    expect(
      window.document.elementFromPoint(right - 5, bottom - 5)?.closest('.normal-ui-container, .modal-ui-viewport'),
    ).toBeNull()
    arrow.focus()
    await userEvent.keyboard('{Escape}')
    expect(host.closeSelf).not.toHaveBeenCalled()
  })
})

test('a toolbar shows only while a line is up', async () => {
  const store = new ReactiveStore({ speaking: false })
  const line = fake<DialogueLine>()
  // The fake is a hook on the store, so changing `speaking` renders the toolbar again.
  const services = { useDialogueLine: () => useStore(store, ({ speaking }) => (speaking ? line : null)) }
  const { page, part } = await openScreen('open', { toolbar: true }, { services })
  expect(page()).toBeNull()
  store.update((state) => {
    state.speaking = true
  })
  expect((await part('[data-visual-ui-button-body]')).textContent).toBe('好')
})
