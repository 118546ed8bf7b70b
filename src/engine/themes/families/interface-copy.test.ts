/*
 * Checks that default labels are swapped on a gallery whose title was edited beforehand, and that
 * a page without short labels comes back as the same object.
 */
import { expect, test } from 'vitest'
import { baseDocument } from '../data/base-documents'
import { applyGalgameSystemCopy } from './interface-copy'

test('short labels replace the default ones and not those of the author', () => {
  const gallery = baseDocument('gallery')
  // Only the title differs from the default page, so it alone must keep its text.
  const elements = gallery.elements.map((element) =>
    element.id === 'title' ? { ...element, props: { text: 'My pictures' } } : element,
  )
  const copied = new Map(applyGalgameSystemCopy({ ...gallery, elements }).elements.map(({ id, props }) => [id, props]))
  expect(copied.get('title')).toEqual({ text: 'My pictures' })
  expect(copied.get('close-btn')).toMatchObject({ text: '返回' })
  expect(copied.get('gallery-tabs')).toMatchObject({ tabs: ['图片', '音乐', '回想'] })
  // An empty string counts as a replacement like any other text.
  expect(copied.get('music-gallery')).toMatchObject({ playerMissingDescription: '' })
  expect(applyGalgameSystemCopy(baseDocument('title'))).toBe(baseDocument('title'))
})
