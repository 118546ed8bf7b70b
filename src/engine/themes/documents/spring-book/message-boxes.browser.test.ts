/*
 * Mounts the question box in two tones and follows the Enter hint as the focus moves.
 */
import { mountTestPage } from '@engine/testing/rigs/test-page'
import { expect, test } from 'vitest'
import { createDocumentTheme } from '../theme-pages'
import { springBook } from './spring-book'

/**
 * An inline picture, so that no asset file is needed.
 */
const PICTURE = 'data:image/svg+xml,<svg xmlns="http://www.w3.org/2000/svg" width="1" height="1"/>'

test.each([
  ['info', true],
  ['danger', false],
])('of a question in the tone "%s", the key hint says that Enter confirms: %s', async (tone, confirms) => {
  const { elements } = createDocumentTheme(springBook).getMessageDocument('confirm')
  const services = { invocationProps: { tone }, resolveAssetUrl: () => PICTURE }
  const { find, frame } = mountTestPage(
    elements.map((element) => ({ ...element })),
    { services },
  )
  const isHintShown = () =>
    getComputedStyle(frame('spring-book-message-enter-label', '.vui-css')).visibility === 'visible'
  // The box takes the focus by itself after mounting, so the test waits for a button to have it.
  // Only then does the hint tell the tones apart; with the focus on the confirm button, it shows
  // in both.
  await expect.poll(() => document.activeElement?.tagName).toBe('BUTTON')
  expect(isHintShown()).toBe(confirms)
  find('[data-visual-ui-template-role="message-confirm"]').focus()
  expect(isHintShown()).toBe(true)
})
