import { element, mountTestPage } from '@engine/testing/rigs/test-page'
import { expect, test } from 'vitest'

test.each([15, 60])('a message of %d sentences lies between its title and its answers', (sentences) => {
  const rect = { x: 0, y: 0, w: 800, h: 400 }
  const invocationProps = { title: 'A letter', message: 'The last train leaves in a minute. '.repeat(sentences) }
  const page = mountTestPage([element('box', 'message-box', { rect })], { services: { invocationProps } })
  const boxOf = (role: string) =>
    page.find(`[data-visual-ui-template-role="message-${role}"] > *`).getBoundingClientRect()
  expect(boxOf('message').top).toBeGreaterThan(boxOf('title').bottom)
  expect(boxOf('message').bottom).toBeLessThan(page.find('[aria-label="知道了"]').getBoundingClientRect().top)
})
