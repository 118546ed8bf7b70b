import { visualUIDocumentToProjection } from '@engine/ui/visual-ui/style-projection/project-document'
import { expect, test } from 'vitest'
import { createFinishedPages } from '../theme-design'
import { classic } from './classic'

test('the dialogue box has no panel and leaves the stage bright, and its text lies over a shade', () => {
  const projection = visualUIDocumentToProjection(createFinishedPages(classic).getDocument('dialogue-box'), {
    forceDialogueProjection: true,
  })
  expect(projection?.dialogue).toMatchObject({
    appearance: { box: { extra_css: 'display: none;', backdrop_opacity: 0, layer_order: { text: 2, name: 3 } } },
    behavior: { text: { char_interval: 30 } },
  })
  expect(Object.values(projection?.supplemental?.zIndexByElementId ?? {})).toEqual([1])
})
