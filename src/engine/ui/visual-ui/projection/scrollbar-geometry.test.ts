/*
 * Checks the thumb's place and length for given scroll metrics on a track that starts at 4 and is
 * 352 long.
 */
import { expect, test } from 'vitest'
import { visualUISubTemplateRole } from '../document/template-markers'
import { createDefaultVisualUISubTemplate } from '../templates/sub-templates'
import { materializeVisualUISmartScrollbar } from './scrollbar-geometry'

// A quarter of the content in view gives 352 / 4 = 88. An eighth would give 44, so the authored 72
// holds, and halfway down it stands at 4 + 280 / 2 = 144.
test.each([
  ['at the top', 1200, 0, { y: 4, h: 88 }],
  ['at the end', 1200, 900, { y: 268, h: 88 }],
  ['pulled past the end', 1200, 950, { y: 268, h: 88 }],
  ['no shorter than authored', 2400, 1050, { y: 144, h: 72 }],
  ['over the whole track without content', 0, 0, { y: 4, h: 352 }],
])('the thumb stands %s', (_, scrollHeight, scrollTop, expected) => {
  const [, thumb] = materializeVisualUISmartScrollbar(
    createDefaultVisualUISubTemplate('save-grid', 'save-scrollbar'),
    { width: 24, height: 360 },
    visualUISubTemplateRole,
    { clientHeight: 300, scrollHeight, scrollTop },
  )
  expect(thumb?.rect).toMatchObject(expected)
})
