/*
 * Mounts one gallery at a time from the finished page and checks the unlocked label on its cards.
 */
import { mountTestPage } from '@engine/testing/rigs/test-page'
import { expect, test } from 'vitest'
import { createFinishedPages } from '../theme-design'
import { springBook } from './spring-book'

test.each([
  ['cg-gallery', 'unlockedShared', '.vui-cg-card'],
  ['fragment-gallery', 'unlockedFragmentsShared', '.vui-fragment-card'],
])('only the unlocked cards of %s say that they are', (id, variable, card) => {
  const gallery = createFinishedPages(springBook)
    .getDocument('gallery-screen')
    .elements.find((element) => element.id === id)
  if (!gallery) throw new Error(`No ${id}`)
  // Two items but one unlocked entry give one card of each kind, hence the expected true, then
  // false. The entry carries the ids for both galleries, so one shape serves both rows.
  const { container } = mountTestPage([{ ...gallery, tab: undefined, props: { ...gallery.props, totalItems: 2 } }], {
    variables: {
      [`qev.internal.default-shell.${variable}`]: [{ entryId: 'one:a', chapterId: 'one', fragmentId: 'a' }],
    },
  })
  const cards = [...container.querySelectorAll(card)]
  expect(cards.map(({ textContent }) => textContent?.includes('已解锁'))).toEqual([true, false])
})
