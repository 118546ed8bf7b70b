/*
 * Plays dialogue and paragraph pages in a browser and checks the style elements drawn beside the
 * text: they keep their input, hide with the box, and fail without stopping the story. A document
 * built by `styleDocument` goes in with `playDialogue` or as a paragraph override, and fake
 * services are set once the game exists. Elements appear only after their code is fetched, hence
 * the waits of up to 15 seconds before a test touches them.
 */
import { OPShowParagraph } from '@engine/scripting/operations/dialogue/show-paragraph'
import { createFakeVisualUIServices } from '@engine/testing/fakes/fake-visual-ui-services'
import { playDialogue, quickLine } from '@engine/testing/rigs/dialogue-game'
import type { VisualUIDocument, VisualUIElement } from '@engine/types/visual-ui'
import { expect, test, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import { setDialogueSupplementalVisualUIServices } from '../dialogue-box/style/binding'
import {
  setParagraphSupplementalVisualUIServices,
  setParagraphVisualUIOverride,
} from '../paragraph/visual-ui-overrides'

const CANVAS = { width: 1920, height: 1080 }
/**
 * The type doubles as the id, which the tests look up by `data-visual-ui-id`. Two elements of one
 * type in a document need an `id` in `more`, or they share it.
 */
const element = (type: string, y: number, more?: Partial<VisualUIElement>): VisualUIElement => ({
  id: type,
  type,
  rect: { x: 400, y, w: 800, h: 200 },
  style: {},
  props: {},
  ...more,
})
const styleDocument = (...elements: VisualUIElement[]): VisualUIDocument => ({
  version: 2,
  name: 'style',
  canvas: CANVAS,
  elements,
})

test('a button beside the box takes its presses, and leaves with the box', async () => {
  const core = [element('dialogue-frame', 800), element('dialogue-text', 800, { props: { runtimeOverride: true } })]
  const button = element('button', 100, { events: { onClick: { type: 'archive.quickSave' } } })
  const game = await playDialogue([quickLine('one'), quickLine('two')], styleDocument(...core, button))
  const { host, services } = createFakeVisualUIServices()
  setDialogueSupplementalVisualUIServices(game.engine, services)
  await game.reaches('one complete')
  const drawn = await vi.waitFor(() => game.find('[data-visual-ui-id="button"]'), { timeout: 15_000 })
  await userEvent.click(drawn)
  // The right press must not save a second time, nor get past the layer to the game: one call and
  // an unchanged line prove both.
  await userEvent.click(drawn, { button: 'right' })
  expect(host.archive.quickSave).toHaveBeenCalledTimes(1)
  expect(game.state()).toBe('one complete')

  const layer = game.find('[data-dialogue-visual-ui-supplemental]')
  await game.dialogue.hideDialogueIfNeeded()
  await expect.poll(() => getComputedStyle(layer).visibility).toBe('hidden')
  expect(layer.inert).toBe(true)
  // The first click on the hidden box only brings it back: the state is still `one complete`, not
  // a step into `two`.
  await userEvent.click(game.find('#dialogue-box-layer-container'))
  await expect.poll(() => getComputedStyle(layer).visibility).toBe('visible')
  expect([layer.inert, game.state()]).toEqual([false, 'one complete'])
})

test('a single toolbar button beside the box hides both by key, and the next key brings them back', async () => {
  const core = [element('dialogue-frame', 800), element('dialogue-text', 800, { props: { runtimeOverride: true } })]
  const hide = element('toolbar-button', 100, { props: { toolbarAction: 'hide' } })
  const game = await playDialogue([quickLine('one')], styleDocument(...core, hide))
  const { host, services } = createFakeVisualUIServices()
  // The host is a fake, so its `hideBox` is wired to the game's own dialogue; otherwise the
  // toolbar's action would leave the box in place.
  vi.mocked(host.dialogue.hideBox).mockImplementation(() => game.dialogue.hideDialogueIfNeeded())
  setDialogueSupplementalVisualUIServices(game.engine, services)
  await game.reaches('one complete')
  const drawn = await vi.waitFor(() => game.find('[data-toolbar-button]'), { timeout: 15_000 })
  // A trial click waits until the button can take the pointer but does not press it, so the hiding
  // below comes from Enter alone.
  await userEvent.click(drawn, { trial: true })
  drawn.focus()
  await userEvent.keyboard('{Enter}')
  await game.reaches('one complete hidden')
  await expect.poll(() => getComputedStyle(drawn).visibility).toBe('hidden')
  // By now the button is hidden, so this Enter has to reach the game and show the box rather than
  // press `hide` again.
  await userEvent.keyboard('{Enter}')
  await game.reaches('one complete')
  await expect.poll(() => getComputedStyle(drawn).visibility).toBe('visible')
})

test('an element that cannot be drawn takes neither the line nor the story with it', async () => {
  const game = await playDialogue([quickLine('one'), quickLine('two')], styleDocument(element('text', 100)))
  const { services } = createFakeVisualUIServices({
    services: {
      useResolvedText() {
        throw new Error('Unreadable')
      },
    },
  })
  const report = vi.spyOn(console, 'error').mockImplementation(() => {})
  setDialogueSupplementalVisualUIServices(game.engine, services)
  // Errors compare by content here, so a new one with the same message matches the one thrown.
  await vi.waitFor(() => expect(report).toHaveBeenCalledWith(expect.anything(), new Error('Unreadable')), {
    timeout: 15_000,
  })
  await game.reaches('one complete')
  await userEvent.click(game.find('#dialogue-box-layer-container'))
  await game.reaches('two complete')

  // Working services come first, then a style with another `y`: the layer remembers the projection
  // that broke, and draws again once it gets a different one.
  setDialogueSupplementalVisualUIServices(game.engine, createFakeVisualUIServices().services)
  game.setStyle(styleDocument(element('text', 200)))
  await vi.waitFor(() => game.find('[data-visual-ui-id="text"]'), { timeout: 15_000 })
})

test('a slider and a text field over a page never turn it', async () => {
  const game = await playDialogue([new OPShowParagraph({ texts: ['One', 'Two'], speed: 0 })])
  setParagraphSupplementalVisualUIServices(game.engine, createFakeVisualUIServices().services)
  setParagraphVisualUIOverride(
    game.engine,
    styleDocument(element('paragraph', 600), element('slider', 100), element('input', 350)),
  )
  const rowStates = () =>
    [...game.holder.querySelectorAll<HTMLElement>('[data-paragraph-row]')].map((row) => row.dataset.paragraphState)
  await vi.waitFor(() => game.find('[data-paragraph-visual-ui-supplemental] input'), { timeout: 15_000 })
  const inputs = [
    ...game.holder.querySelectorAll<HTMLElement>('[data-paragraph-visual-ui-supplemental] :is(input, [role="slider"])'),
  ]
  // Guards the loop: with a control absent, it would pass after testing less.
  expect(inputs).toHaveLength(2)
  for (const input of inputs) {
    await userEvent.click(input)
    input.focus()
    await userEvent.keyboard(' {Enter}{ArrowRight}')
  }
  expect(rowStates()).toEqual(['current', 'pending'])
  // The corner lies outside the elements, which start at x 400 and y 100, so the click falls
  // through and turns the page. It shows that the page could have turned all along.
  await userEvent.click(game.find('.layer-container.paragraph'), { position: { x: 5, y: 5 } })
  await expect.poll(rowStates).toEqual(['read', 'current'])
})

test('a panel that is opened beside one page is open beside the next', async () => {
  const page = () => new OPShowParagraph({ texts: ['One'], speed: 0 })
  const game = await playDialogue([page(), quickLine('line'), page()])
  setParagraphSupplementalVisualUIServices(game.engine, createFakeVisualUIServices().services)
  const isOpen = { source: 'ui', target: 'open', valueType: 'bool', operator: 'truthy' } as const
  setParagraphVisualUIOverride(game.engine, {
    ...styleDocument(
      element('paragraph', 600),
      element('button', 100, { events: { onClick: { type: 'value.toggle', source: 'ui', target: 'open' } } }),
      element('text', 350, { visibleIf: { logic: 'all', conditions: [isOpen] } }),
    ),
    state: [{ id: 'open', name: 'open', type: 'bool', initialValue: false }],
  })
  await userEvent.click(await vi.waitFor(() => game.find('[data-visual-ui-id="button"]'), { timeout: 15_000 }))
  const findPanel = () => vi.waitFor(() => game.find('[data-visual-ui-id="text"]'), { timeout: 15_000 })
  const panel = await findPanel()
  await userEvent.keyboard('{Enter}')
  await game.reaches('line complete')
  // The first page's panel must be gone before the search below, which could otherwise find the
  // old one.
  await expect.poll(() => panel.isConnected).toBe(false)
  await userEvent.keyboard('{Enter}')
  // The button is not pressed again, so a state started afresh would have `open` at false and no
  // panel to find.
  await findPanel()
})
