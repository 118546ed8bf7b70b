import { element, mountTestPage } from '@engine/testing/rigs/test-page'
import { RESOURCE_LOADING_PERCENTAGE_VARIABLE } from '@engine/types/variables'
import { expect, test } from 'vitest'

test.each([
  [undefined, '0%', 'scaleX(0)'],
  [41.6, '42%', 'scaleX(0.42)'],
  [250, '100%', 'scaleX(1)'],
])('the bar follows the loading percentage %s', (value, text, transform) => {
  const { frame, find, setVariable } = mountTestPage([element('bar', 'loading-progress')])
  setVariable(RESOURCE_LOADING_PERCENTAGE_VARIABLE, value)
  expect([frame('bar').textContent, find('[data-loading-progress-fill]').style.transform]).toEqual([text, transform])
})

test('the preview shows the authored percentage, here without its text', () => {
  const props = { previewPercentage: 30, showPercentage: false }
  const { frame, find } = mountTestPage([element('bar', 'loading-progress', { props })], {
    services: { mode: 'editor' },
  })
  expect([frame('bar').textContent, find('[role="progressbar"]').getAttribute('aria-valuenow')]).toEqual(['', '30'])
})
