/*
 * Mounts the finished input dialog in a browser and compares the computed colours of field and
 * placeholder.
 */
import { mountTestPage } from '@engine/testing/rigs/test-page'
import { expect, test } from 'vitest'
import { createFinishedPages } from '../theme-design'
import { sceneVivid } from './scene-vivid'

test('an empty field on its light ground shows the placeholder as paler text, not in white', () => {
  const { elements, canvas } = createFinishedPages(sceneVivid).getDocument('input-dialog')
  const { find } = mountTestPage(
    elements.map((element) => ({ ...element })),
    { document: { canvas } },
  )
  expect(getComputedStyle(find('input')).color).toBe('rgb(35, 72, 84)')
  // The red of 35 is 35 / 255 = 0.137, so the placeholder has the text's red at 65% opacity.
  expect(getComputedStyle(find('input'), '::placeholder').color).toMatch(/^color\(srgb 0\.137.+ \/ 0\.65\)$/)
})
