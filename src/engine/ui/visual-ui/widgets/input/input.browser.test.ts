import { isKeptByControl } from '@engine/application/input/page-input'
import { element, mountTestPage } from '@engine/testing/rigs/test-page'
import { expect, test } from 'vitest'
import { userEvent } from 'vitest/browser'

const GRADIENT = { type: 'linear-gradient', stops: [{ color: 'red' }, { color: 'blue' }] }

test('typing stays in the field, whose paint gives way to the caret, until a variable changes the text', async () => {
  const fields = { props: { value: '{{name}}', maxLength: 4 }, style: { textFill: GRADIENT } }
  const { root, find, setVariable } = mountTestPage([element('a', 'input', fields)], { variables: { name: '澪' } })
  await expect.poll(() => root.dataset.visualUiAssets).toBe('ready')
  const painted = () =>
    root.querySelector('[data-visual-ui-input-text-overlay] [data-visual-ui-text-paint]')?.textContent
  const kept: boolean[] = []
  root.addEventListener('keydown', (event) => kept.push(isKeptByControl(event)))

  await userEvent.click(find('input'))
  await userEvent.keyboard('a bcd{Enter}')
  expect([painted(), new Set(kept)]).toEqual([undefined, new Set([true])])
  find('input').blur()
  await expect.poll(painted).toBe('澪a b')
  setVariable('name', '唐')
  expect(painted()).toBe('唐')
})
