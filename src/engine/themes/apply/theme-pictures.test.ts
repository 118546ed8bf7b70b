import { readdirSync } from 'node:fs'
import { PERSONALIZATION_SHELL_THEME_IDS } from '@engine/types/theme'
import { createPresetVisualUISubTemplateContainer } from '@engine/ui/visual-ui/style-preset/containers'
import { visualUISubTemplateDefinitions } from '@engine/ui/visual-ui/templates/catalogue'
import { expect, test } from 'vitest'
import { baseDocumentOfFile, THEME_PAGE_FILES } from '../data/base-documents'
import { CURATED_SHELL_DESIGNS, curatedAssetPath } from '../data/curated-shell-designs'
import { applyThemeWithPages } from './apply-theme'

/** What the player serves under a project's assets. */
const SERVED = new URL('../../../../public/assets/', import.meta.url)
const IMAGE_PATH = /[\w./-]+\.(?:png|svg|webp|jpe?g|gif)\b/g

test('every picture that a themed page or layout names comes with the player, and no other does', async () => {
  const pages = await Promise.all(
    PERSONALIZATION_SHELL_THEME_IDS.flatMap((themeId) =>
      THEME_PAGE_FILES.map((file) => applyThemeWithPages(baseDocumentOfFile(file), themeId)),
    ),
  )
  // What spring-book draws save slots from where a page has no template of its own.
  const templates = visualUISubTemplateDefinitions('save-grid').map(({ kind }) =>
    createPresetVisualUISubTemplateContainer('save-grid', kind, 'spring-book'),
  )
  const onPages = JSON.stringify([pages, templates]).match(IMAGE_PATH) ?? []
  const inLayouts = Object.values(CURATED_SHELL_DESIGNS).flatMap(({ surface, dialogue, ornament }) =>
    [surface, dialogue, ornament].flatMap((name) => (name ? [curatedAssetPath(name)] : [])),
  )
  const served = readdirSync(SERVED, { recursive: true, encoding: 'utf8' })
    .map((file) => file.replaceAll('\\', '/'))
    .filter((file) => file.match(IMAGE_PATH))
  expect([...new Set([...onPages, ...inLayouts])].sort()).toEqual(served.sort())
})
