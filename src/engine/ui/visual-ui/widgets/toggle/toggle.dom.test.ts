import { element, mountTestPage } from '@engine/testing/rigs/test-page'
import { describe, expect, test } from 'vitest'

describe.each(['switch', 'checkbox'])('a %s', (type) => {
  test.each([
    ['stopVoiceOnNextDialogue', 'true', [false, true]],
    ['skipMode', 'read', ['all', 'read']],
    ['masterVolume', 80, [80, 80]],
  ])('bound to %s starts on, and its clicks write the setting if that fits', (bind, setting, written) => {
    const page = mountTestPage([element('a', type, { props: { bind, value: true } })], {
      settings: { [bind]: setting },
    })
    const control = page.find('[aria-checked]')
    const steps = written.map(() => {
      page.click(control)
      return [control.ariaChecked, page.host.readState().settings[bind]]
    })
    expect(steps).toEqual([
      ['false', written[0]],
      ['true', written[1]],
    ])
  })

  test('is a tab stop that Space toggles', () => {
    const page = mountTestPage([element('a', type)])
    const control = page.find('[aria-checked][tabindex="0"]')
    page.act(() => control.dispatchEvent(new KeyboardEvent('keydown', { key: ' ', bubbles: true })))
    expect(control.ariaChecked).toBe('true')
  })

  test('takes no click in the editor', () => {
    const page = mountTestPage([element('a', type)], { services: { mode: 'editor' } })
    page.click(page.find('[aria-checked]'))
    expect(page.find('[aria-checked]').ariaChecked).toBe('false')
  })
})

test('of two buttons only the other one toggles, and labels follow their order', () => {
  const props = { bind: 'fullscreen', presentation: 'options', reverseOptions: true, optionLabels: ['全屏', '窗口'] }
  const { host, click, find } = mountTestPage([element('a', 'switch', { props })])
  click(find('[aria-pressed="true"]'))
  expect(host.readState().fullscreen).toBe(false)
  click(find('[aria-pressed="false"]'))
  expect([host.readState().fullscreen, find('[aria-pressed="true"]').textContent]).toEqual([true, '全屏'])
})
