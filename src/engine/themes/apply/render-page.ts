import type { PersonalizationShellThemeId } from '@engine/types/theme'
import type { VisualUIDocument } from '@engine/types/visual-ui'
import { visualUISubTemplateKind } from '@engine/ui/visual-ui/document/template-markers'
import { collectElementsById, mapShared } from '../data/document-tools'
import { renderLegacyCanonicalDocument } from '../families/render-by-rule'
import { themeCGCharacterTabs } from '../recolor/character-tabs'
import type { PagesByTheme } from './finished-pages'
import { renderJsonShellTheme } from './render-finished-page'

/** Renders a canonical page: as the theme's finished page where it has one, else by the rules of its family. */
export function renderCanonicalDocument(
  canonical: VisualUIDocument,
  themeId: PersonalizationShellThemeId,
  pagesByTheme: PagesByTheme,
): VisualUIDocument {
  const finished = renderJsonShellTheme(canonical, themeId, pagesByTheme)
  const document = finished?.document ?? renderLegacyCanonicalDocument(canonical, themeId)
  const authored = new Map(
    [...collectElementsById(canonical.elements)].filter(
      ([, element]) => visualUISubTemplateKind(element) === 'cg-character-tabs',
    ),
  )
  const context = { authored, finished: finished?.characterTabTemplateIds }
  const elements = mapShared(document.elements, (element) => themeCGCharacterTabs(element, themeId, context))
  return { ...document, elements }
}
