/*
 * Counts how often dialogue markup is parsed while seven choices mount, and again while a mouse
 * hovers over and presses each one. A spy on the shared parser does the counting and is cleared
 * between the phases, so the second figure holds nothing of the mount.
 */
import { element, mountTestPage } from '@engine/testing/rigs/test-page'
import { dialogueContentParser } from '@engine/ui/text/markup'
import { VISUAL_UI_CHOICE_TEMPLATE_SCHEMA } from '@engine/ui/visual-ui/document/template-markers'
import { expect, test, vi } from 'vitest'
import { report } from './figures'

const choices = [...'一二三四五六七'].map((name, originalIndex) => ({
  originalIndex,
  text: `第[b]${name}[/b]条路`,
  enabled: true,
}))

const ELEMENTS = [
  element('list', 'choice-list', { props: { choiceTemplateSchema: VISUAL_UI_CHOICE_TEMPLATE_SCHEMA } }),
  element('text', 'choice-text', {
    style: {
      textFill: { type: 'linear-gradient', stops: [{ color: 'red' }, { color: 'blue' }] },
      textStroke: { width: 2, color: 'black' },
    },
    props: { choiceListId: 'list', textAppearances: { pressed: { textStroke: { width: 0 } } } },
  }),
]

test('a choice with painted markup', async () => {
  const parse = vi.spyOn(dialogueContentParser, 'parse')
  const { root } = mountTestPage(ELEMENTS, { services: { invocationProps: { choices } } })
  await expect.poll(() => root.dataset.visualUiAssets).toBe('ready')
  // Two rich texts for each option, 14 in all, prove that the markup was really drawn before its
  // parsing is counted.
  expect(root.querySelectorAll('.choice-rich-text')).toHaveLength(choices.length * 2)
  report('choices: markup compilations per option', 'times', parse.mock.calls.length / choices.length)

  parse.mockClear()
  // The order counts: the pointer is still over the option after its release, so the state goes
  // back to hover.
  const statesAfter = { pointerover: 'hover', pointerdown: 'pressed', pointerup: 'hover' }
  for (const option of root.querySelectorAll<HTMLElement>('[role="menuitem"]')) {
    for (const [type, state] of Object.entries(statesAfter)) {
      option.dispatchEvent(new PointerEvent(type, { pointerType: 'mouse', bubbles: true }))
      // Without this wait the next event could arrive before the state has changed, and a step
      // might go unseen.
      await expect.poll(() => option.dataset.visualUiChoiceState, { interval: 1 }).toBe(state)
    }
  }
  report('choices: markup compilations for hover and press', 'times', parse.mock.calls.length)
})
