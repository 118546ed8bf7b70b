import { deepEqual } from '@engine/base/records'
import { presentMembers } from '@engine/content/members'
import type { PersonalizationShellThemeId } from '@engine/types/theme'
import type { VisualUIDocument, VisualUIElement } from '@engine/types/visual-ui'
import { enforceVisualUIMessageMode } from '@engine/ui/visual-ui/document/message-variants'
import { applyVisualUIThemeOverrides } from '@engine/ui/visual-ui/document/theme-overrides'
import { collectElementsById } from '../data/document-tools'
import { PERSONALIZATION_SHELL_THEME_RECIPES } from '../data/theme-recipes'
import { alignSelectedThemeReferenceIdentity, withDistinctSiblingIds } from '../merge/identity'
import { restoreAuthoredThemeOverrides } from '../merge/restore-edits'
import { keepStoredStructure } from '../merge/stored-structure'
import { ensureSubTemplates } from '../merge/sub-templates'
import { clearThemeMetadata } from '../merge/theme-fields'
import { renderCanonicalThemeSemantics } from '../recolor/recolor-element'
import { migrateCampusNotesPage } from './campus-notes-migrations'
import { canonicalDocument, renderCanonicalDocument } from './canonical-document'
import type { DocumentTheme, DocumentThemes } from './document-themes'
import { keepPageEdits } from './page-edits'
import { drawnMessageMode, finishedPageOf, messageMode } from './render-document-theme'

/** Under these, a colour that the author chose takes its counterpart in the palette. The others keep it as written. */
const RECOLORING_THEMES: readonly PersonalizationShellThemeId[] = [
  'cinematic',
  'cinematic-centered',
  'literary',
  'sharp',
  'handwritten',
  'campus-notes',
  'grassland',
  'mascot',
]

/**
 * Dresses a page in a theme. What the author changed by hand stays, also in a page that was stored in another theme.
 * `documentThemes` must hold both themes, as far as they bring finished pages: see `loadDocumentThemes`.
 */
export function applyPersonalizationShellTheme(
  document: VisualUIDocument,
  themeId: PersonalizationShellThemeId,
  documentThemes: DocumentThemes,
): VisualUIDocument {
  const stored = withoutPageOfOtherMode(withDistinctIds(document), documentThemes)
  const theme = documentThemes[themeId]
  const canonical = canonicalDocument(stored, documentThemes)
  const plain = clearThemeMetadata(renderCanonicalDocument(canonical, themeId, documentThemes))
  const rendered = theme ? plain : keepPageEdits(plain, canonical, themeId)
  const themed = restoreEdits(stored, canonical, { themeId, themed: rendered.elements, theme })
  const elements =
    stored.themePreset === themeId
      ? keepStoredStructure({ themed, stored: stored.elements, canonical: canonical.elements })
      : themed
  const restored = { ...rendered, elements }
  return applyVisualUIThemeOverrides(
    presentMembers<VisualUIDocument>({
      ...(themeId === 'campus-notes' && theme ? migrateCampusNotesPage(restored, stored, theme) : restored),
      themePreset: themeId,
      themeRecipeBase: { elements: canonical.elements },
      themeOverrides: canonical.themeOverrides,
    }),
  )
}

function withDistinctIds(document: VisualUIDocument): VisualUIDocument {
  const { elements, themeRecipeBase } = document
  return {
    ...document,
    elements: withDistinctSiblingIds(elements),
    ...(themeRecipeBase && { themeRecipeBase: { elements: withDistinctSiblingIds(themeRecipeBase.elements) } }),
  }
}

/**
 * A stored alert also serves for questions, and the other way round. A theme has a page for each, so the one that was
 * drawn comes off. Else the buttons that only the other has would pass for deleted.
 */
function withoutPageOfOtherMode(stored: VisualUIDocument, documentThemes: DocumentThemes): VisualUIDocument {
  const { themePreset, themeRecipeBase } = stored
  const theme = themePreset && documentThemes[themePreset]
  const mode = messageMode(stored)
  const drawnMode = theme && drawnMessageMode(stored, theme)
  if (!drawnMode || drawnMode === mode || !themeRecipeBase) return stored
  const drawn = {
    ...enforceVisualUIMessageMode(stored, drawnMode),
    themeRecipeBase: enforceVisualUIMessageMode(themeRecipeBase, drawnMode),
  }
  return enforceVisualUIMessageMode(canonicalDocument(drawn, documentThemes), mode)
}

interface NewRendering {
  themeId: PersonalizationShellThemeId
  themed: VisualUIElement[]
  theme: DocumentTheme | undefined
}

/** Lays the edits that a page brings from its earlier theme over the new rendering. */
function restoreEdits(
  { themePreset, themeRecipeBase }: VisualUIDocument,
  canonical: VisualUIDocument,
  { themeId, themed, theme }: NewRendering,
): VisualUIElement[] {
  if (themeId === 'spring-book' || !themePreset || !themeRecipeBase) return themed
  // A template that the stored page lacked stands in both lists, but could be the author's by its ids.
  const base = alignSelectedThemeReferenceIdentity(
    themeRecipeBase.elements.map(ensureSubTemplates),
    canonical.elements,
    { selectorIds: true },
  )
  const ownPage = themePreset === themeId && theme ? finishedPageOf(canonical, theme) : undefined
  const current = ownPage ? withoutThemeParts(canonical.elements, base, ownPage.elements) : canonical.elements
  if (deepEqual(base, current)) return themed
  const pick = RECOLORING_THEMES.includes(themeId)
    ? renderCanonicalThemeSemantics(canonical, { ...PERSONALIZATION_SHELL_THEME_RECIPES[themeId], ignoresTints: true })
        .elements
    : current
  return restoreAuthoredThemeOverrides({ base, current, pick, themed }, { strict: theme !== undefined })
}

/** What only the theme has is in its colours already, and the new rendering holds the author's edits of it. */
function withoutThemeParts(
  elements: VisualUIElement[],
  base: VisualUIElement[],
  themed: VisualUIElement[],
): VisualUIElement[] {
  const [inBase, inTheme] = [collectElementsById(base), collectElementsById(themed)]
  const withoutParts = (list: VisualUIElement[]): VisualUIElement[] =>
    list
      .filter(({ id }) => inBase.has(id) || !inTheme.has(id))
      .map((element) => (element.children ? { ...element, children: withoutParts(element.children) } : element))
  return withoutParts(elements)
}
