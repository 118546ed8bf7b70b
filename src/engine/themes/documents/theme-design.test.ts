/*
 * Builds one set of finished pages that both tests draw from, so a page made in the first test
 * would still be cached in the second. Covered are lazy making, deep freezing and the stability of
 * element and selector ids.
 */
import { expect, test } from 'vitest'
import { collectElementsById } from '../data/document-tools'
import { createFinishedPages } from './theme-design'

/**
 * The toolbar entry drops a part that its page lacks. That error must surface when the toolbar is
 * asked for, not while the set is created.
 */
const { getDocument, getMessageDocument } = createFinishedPages({
  themeId: 'campus-notes',
  isDressedByRules: false,
  pages: {
    'message-alert': { firstTemplateId: 'mtxhmjxd-310', drop: ['message-cancel'] },
    'message-confirm': { firstTemplateId: 'mtxhmjxd-310' },
    toolbar: { drop: ['no-such-part'] },
  },
})

test('a page is made once, and only when it is asked for', () => {
  const title = getDocument('title-screen')
  expect(getDocument('title-screen')).toBe(title)
  expect(Object.isFrozen(title.elements[0]?.rect)).toBe(true)
  expect(() => getDocument('toolbar')).toThrow('no-such-part')
})

test('elements keep the ids and selector ids that stored pages name', () => {
  const alert = getMessageDocument('alert')
  const confirm = getMessageDocument('confirm')
  expect(alert.themeRecipeBase).toEqual(confirm.themeRecipeBase)

  const elements = collectElementsById(confirm.elements)
  const base = collectElementsById(confirm.themeRecipeBase?.elements ?? [])
  expect(elements.get('message-box-standard')?.selectorId).toBe('vui-fafb80b418d75170b8b116520df6623c')
  expect(elements.get('button-mtxhmjxd-319')?.props?.__smartTemplateRole).toBe('message-confirm')
  // Compares pairs in order, so a part that was moved, lost or renamed against the recipe base
  // fails too.
  expect([...elements].map(([id, { selectorId }]) => [id, selectorId])).toEqual(
    [...base].map(([id, { selectorId }]) => [id, selectorId]),
  )
  expect(getDocument('paragraph').elements[1]?.selectorId).toBe('vui-bc36f232a7945604a246d416eac0b855')
})
