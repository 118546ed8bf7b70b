/*
 * Plays a three-line dialogue in a browser with a toolbar page open above it, and checks who gets
 * each press. The page carries the same kind of control in two forms: a button element of its own,
 * and a toolbar whose props merely list its items. The test drives both by mouse and keyboard
 * against faked services, then presses the story itself.
 */
import { createFakeVisualUIServices } from '@engine/testing/fakes/fake-visual-ui-services'
import { playDialogue, quickLine } from '@engine/testing/rigs/dialogue-game'
import { element } from '@engine/testing/rigs/test-page'
import { QEVEngineSubSystem } from '@engine/types/engine'
import { expect, test } from 'vitest'
import { userEvent } from 'vitest/browser'
import { parseVisualUIDocument } from '../../document/parse-document'
import { createToolbarButton } from '../../elements/toolbar-composition'
import { VisualUIView } from '../../visual-ui-view'

const { document: page } = parseVisualUIDocument({
  canvas: { width: 768, height: 432 },
  elements: [
    { ...createToolbarButton('quickSave'), rect: { x: 0, y: 100, w: 150, h: 60 } },
    element('bar', 'toolbar', { rect: { x: 0, y: 0, w: 768, h: 76 }, props: { items: ['auto'] } }),
  ],
})

test('presses and keys on a composed button and a mode button run their actions and leave the line where it is', async () => {
  const game = await playDialogue([quickLine('one'), quickLine('two'), quickLine('three')])
  await game.reaches('one complete')
  const { host, services } = createFakeVisualUIServices()
  const view = new VisualUIView('toolbar', { document: page, services, pointerEventsPassthrough: true })
  void game.engine.getSubSystem(QEVEngineSubSystem.UISystem).open(view, { size: '(100%, 100%)' })
  await expect.poll(() => game.holder.querySelector('[data-visual-ui-assets="ready"]')).not.toBeNull()

  const commands = { quickSave: host.archive.quickSave, auto: host.dialogue.toggleAutoMode }
  for (const [action, command] of Object.entries(commands)) {
    const button = game.find(`[data-visual-ui-toolbar-action="${action}"]`)
    await userEvent.click(button)
    expect(document.activeElement, 'after a mouse click, Space belongs to the story').not.toBe(button)
    for (const key of [' ', '{Enter}']) {
      // The button is disabled while its action runs. It could not take the focus then, and the
      // key would be lost.
      await expect.poll(() => button.matches(':enabled')).toBe(true)
      button.focus()
      await userEvent.keyboard(key)
    }
    expect(game.state(), action).toBe('one complete')
    // One mouse click, one Space and one Enter make three calls.
    expect(command, action).toHaveBeenCalledTimes(3)
  }
  expect(game.find('[data-toolbar-button]').dataset.toolbarState).toBe('normal')

  // A press beside the controls must pass through the page and advance the story, so the line
  // stood still above because the buttons kept their input.
  await userEvent.click(game.holder, { position: { x: 300, y: 120 }, force: true })
  await game.reaches('two complete')
})
