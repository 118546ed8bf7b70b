/*
 * Mounts default pages in a browser and reads computed styles, to see that the themes' CSS reaches
 * the inner parts of the widgets. `mountThemed` renders a page's document with a theme and keeps
 * its canvas, and the tests then look up parts by data attribute or class.
 */
import { mountTestPage } from '@engine/testing/rigs/test-page'
import type { PersonalizationShellThemeId } from '@engine/types/theme'
import { expect, test } from 'vitest'
import { type BasePageKind, baseDocument } from '../data/base-documents'
import { renderLegacyCanonicalDocument } from './render-by-rule'

function mountThemed(page: BasePageKind, themeId: PersonalizationShellThemeId) {
  const { elements, canvas } = renderLegacyCanonicalDocument(baseDocument(page), themeId)
  return mountTestPage(
    elements.map((element) => ({ ...element })),
    { document: { canvas } },
  )
}

// The themes' CSS finds these parts by their places in the widget.
test.each([
  ['literary', '0px 8px 0px 0px'],
  ['scene-original', '0px'],
  ['travel', '24px 32px 28px'],
] as const)('%s draws the history without its line, and pads it by %s', (themeId, padding) => {
  const { find } = mountThemed('history', themeId)
  const styleOf = (part: string) => getComputedStyle(find(`[data-visual-ui-smart="history-list"] > ${part}`))
  expect(styleOf('[aria-hidden]').display).toBe('none')
  expect(styleOf('.vui-history-scroll').padding).toBe(padding)
})

test('the tabs of a galgame theme stand in a column', () => {
  const { find } = mountThemed('settings', 'sharp')
  expect(getComputedStyle(find('[data-visual-ui-tabs-bar]')).flexDirection).toBe('column')
})

test.each(['number', 'indicator'])('a galgame theme hides the %s of a choice in every state', (part) => {
  const layer = mountThemed('choice', 'literary').find(
    `[data-visual-ui-choice-template="choice-${part}"] [data-visual-ui-choice-presence-layer]`,
  )
  // Visibility is inherited, so the computed value covers a rule set on an ancestor, while a layer
  // that made itself visible again would fail here.
  expect(getComputedStyle(layer).visibility).toBe('hidden')
})
