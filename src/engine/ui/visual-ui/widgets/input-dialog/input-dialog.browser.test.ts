/*
 * Types into the dialog through the browser's own text insertion, to see where a limit of 6 cuts a
 * name.
 */
import { element, mountTestPage } from '@engine/testing/rigs/test-page'
import { expect, test } from 'vitest'
import { cdp, userEvent } from 'vitest/browser'

const MAN = '👨'
/**
 * Takes 8 UTF-16 units, three emoji of 2 and two joiners, so it cannot fit into 6.
 */
const FAMILY = '👨‍👩‍👧'

test.each([
  [`澪${FAMILY}唐`, '澪'],
  [`澪唐${MAN}${FAMILY}`, `澪唐${MAN}`],
  ['澪唐澪唐澪唐澪', '澪唐澪唐澪唐'],
])('of the name "%s", only whole characters fit in', async (text, expected) => {
  const { find } = mountTestPage([element('ask', 'input-dialog', { props: { maxLength: 6 } })], {
    services: { invocationProps: { variable: 'v' } },
  })
  await userEvent.click(find('input'))
  await cdp().send('Input.insertText', { text })
  await expect.element(find('input')).toHaveValue(expected)
})
