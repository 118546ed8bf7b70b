import { element, mountTestPage } from '@engine/testing/rigs/test-page'
import { expect, test } from 'vitest'
import { cdp, userEvent } from 'vitest/browser'

const MAN = '👨'
const FAMILY = '👨‍👩‍👧'

test.each([
  ['typed', `澪${FAMILY}唐`, '澪'],
  ['typed', `澪唐${MAN}${FAMILY}`, `澪唐${MAN}`],
  ['typed', '澪唐澪唐澪唐澪', '澪唐澪唐澪唐'],
  ['composed', `澪${FAMILY}`, '澪'],
])('of the %s name "%s", only whole characters fit in', async (way, text, expected) => {
  const { find } = mountTestPage([element('ask', 'input-dialog', { props: { maxLength: 6 } })], {
    services: { invocationProps: { variable: 'v' } },
  })
  await userEvent.click(find('input'))
  if (way === 'composed') {
    await cdp().send('Input.imeSetComposition', { text, selectionStart: text.length, selectionEnd: text.length })
  }
  await cdp().send('Input.insertText', { text })
  await expect.element(find('input')).toHaveValue(expected)
})
