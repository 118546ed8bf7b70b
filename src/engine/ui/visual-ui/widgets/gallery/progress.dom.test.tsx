import type { UnknownRecord } from '@engine/base/records'
import { element, mountTestPage } from '@engine/testing/rigs/test-page'
import { expect, test } from 'vitest'

const MUSIC_TAB = { tab: { of: 'tabs', index: 1 } }
const shellList = (name: string) => `qev.internal.default-shell.unlocked${name}`

const entry = (entryId: string, coverImage?: string) => ({ entryId, coverImage })
const VARIABLES = {
  [shellList('Shared')]: [entry('a', 'evening/1.png'), entry('b', 'evening/2.png')],
  [shellList('Slot')]: [entry('b'), entry('c'), { visualUIPlaceholder: true }],
  [shellList('MusicShared')]: [entry('song')],
}

function counterText(id: string, text: string, gallery: UnknownRecord, tab: UnknownRecord = {}): string | null {
  const { frame } = mountTestPage(
    [
      element('tabs', 'tabs', { props: { activeIndex: 1 } }),
      element('box', 'group', { children: [element('other', 'music-gallery', { tab: { of: 'tabs', index: 0 } })] }),
      element('gallery', 'cg-gallery', gallery),
      element(id, 'text', { props: { text }, ...tab }),
    ],
    { variables: VARIABLES },
  )
  return frame(id).textContent
}

test.each([
  ['已解锁  6 / 12', {}, '已解锁  3 / 3'],
  ['6/12 ', { props: { totalItems: 30.5 } }, '3 / 30 '],
  ['6 / 12', { props: { totalItems: '30', minimumItems: '20' } }, '3 / 20'],
  ['6 / 12', { props: { imagePathIncludes: 'evening/' } }, '2 / 2'],
  ['6 / 12', { props: { imagePathIncludes: 'evening/', excludeImagePath: true } }, '1 / 1'],
  ['6 / 12 pictures', {}, '6 / 12 pictures'],
  ['6 / 12', { type: 'save-grid' }, '6 / 12'],
  ['6 / 12', MUSIC_TAB, '6 / 12'],
])('%j counts the gallery %o as %j', (text, gallery, expected) => {
  expect(counterText('footer-right', text, gallery)).toBe(expected)
})

test('a counter belongs to the gallery of its own tab', () => {
  const music = { type: 'music-gallery', ...MUSIC_TAB }
  expect(counterText('spring-book-music-unlock', '6 / 6', music, MUSIC_TAB)).toBe('1 / 1')
})

test('a new unlock changes the count', () => {
  const { frame, setVariable } = mountTestPage(
    [element('gallery', 'cg-gallery'), element('footer-right', 'text', { props: { text: '6 / 12' } })],
    { variables: VARIABLES },
  )
  setVariable(shellList('Slot'), [entry('c'), entry('d')])
  expect(frame('footer-right').textContent).toBe('4 / 4')
})
