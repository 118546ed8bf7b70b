import type { UnknownRecord } from '@engine/base/records'
import { element, mountTestPage } from '@engine/testing/rigs/test-page'
import { expect, test } from 'vitest'
import { userEvent } from 'vitest/browser'

test.each([15, 60])('a message of %d sentences lies between its title and its answers', (sentences) => {
  const rect = { x: 0, y: 0, w: 800, h: 400 }
  const invocationProps = { title: 'A letter', message: 'The last train leaves in a minute. '.repeat(sentences) }
  const page = mountTestPage([element('box', 'message-box', { rect })], { services: { invocationProps } })
  const boxOf = (role: string) =>
    page.find(`[data-visual-ui-template-role="message-${role}"] > *`).getBoundingClientRect()
  expect(boxOf('message').top).toBeGreaterThan(boxOf('title').bottom)
  expect(boxOf('message').bottom).toBeLessThan(page.find('[aria-label="知道了"]').getBoundingClientRect().top)
})

interface Authored {
  props?: UnknownRecord
  style?: UnknownRecord
}

const PICTURE = 'data:image/svg+xml,%3Csvg xmlns="http://www.w3.org/2000/svg"/%3E'

test.each([
  ['as its theme made it', {}, 'rgb(0, 0, 2)'],
  ["with its author's fill", { style: { fill: '#000003' } }, 'rgb(0, 0, 3)'],
  ["with its author's text colour", { style: { color: 'red' } }, 'rgb(0, 0, 1)'],
  ['with a picture', { props: { image: PICTURE } }, 'rgba(0, 0, 0, 0)'],
])('under the pointer, an answer %s has the right fill', async (_, { props, style }: Authored, shown) => {
  const rect = { x: 0, y: 0, w: 200, h: 100 }
  const customCss = '&:hover { background: #000002; } &:focus-visible { outline: 2px solid #000001; }'
  const answer = element('answer', 'button', {
    rect,
    props: { hoverFill: '#000002', hoverColor: 'white', __smartTemplateRole: 'message-confirm', ...props },
    style: { fill: '#000001', color: 'white', customCss, ...style },
  })
  const content = { rect, props: { __smartTemplateKind: 'message-content' }, children: [answer] }
  const box = element('box', 'message-box', { rect, children: [element('content', 'group', content)] })
  const button = mountTestPage([box]).find('button')
  await userEvent.hover(button)
  expect(getComputedStyle(button).backgroundColor).toBe(shown)
})

test.each([
  ['info', 'visible'],
  ['danger', 'hidden'],
])('in a question of the tone "%s", the hint that Enter confirms is %s', (tone, visibility) => {
  const elements = [element('box', 'message-box'), element('spring-book-message-enter-label', 'text')]
  const { frame } = mountTestPage(elements, { services: { invocationProps: { mode: 'confirm', tone } } })
  expect(getComputedStyle(frame('spring-book-message-enter-label', '.vui-css')).visibility).toBe(visibility)
})
