import { presentMembers } from '@engine/content/members'
import type { PersonalizationShellThemeId } from '@engine/types/theme'
import type { VisualUIDocument, VisualUIElement } from '@engine/types/visual-ui'
import { enforceVisualUIMessageMode } from '@engine/ui/visual-ui/document/message-variants'
import { applyVisualUIThemeOverrides } from '@engine/ui/visual-ui/document/theme-overrides'
import { uneditedElementsOf } from '../families/default-page'
import { withDistinctSiblingIds } from '../merge/identity'
import { sameValue } from '../merge/same-value'
import { keepStoredStructure } from '../merge/stored-structure'
import { THEMES } from '../themes'
import type { DocumentThemes } from './document-themes'
import { dressPage, recordedElementsOf } from './dress-page'
import { drawnMessageMode, messageMode } from './render-document-theme'
import { undressPage } from './undress-page'

/**
 * Dresses a page in a theme. What the author changed by hand stays, also in a page that was stored in another theme.
 * `documentThemes` must hold both themes, as far as they bring finished pages: see `loadDocumentThemes`.
 */
export function applyPersonalizationShellTheme(
  document: VisualUIDocument,
  themeId: PersonalizationShellThemeId,
  documentThemes: DocumentThemes,
): VisualUIDocument {
  const stored = withoutPageOfOtherMode(ofCurrentRelease(withDistinctIds(document), documentThemes), documentThemes)
  const { canonical, dressed } = undressPage(stored, documentThemes)
  const restored =
    dressed && stored.themePreset === themeId
      ? {
          ...dressed,
          elements: keepStoredStructure({
            themed: dressed.elements,
            stored: stored.elements,
            canonical: canonical.elements,
          }),
        }
      : dressPage(canonical, themeId, { documentThemes, stored })
  return applyVisualUIThemeOverrides(
    presentMembers<VisualUIDocument>({
      ...updated(restored, { stored, themeId, documentThemes }),
      themePreset: themeId,
      themeRecipeBase: presentMembers({ elements: canonical.elements, unedited: uneditedRecord(canonical, stored) }),
      themeOverrides: canonical.themeOverrides,
    }),
  )
}

/** Without it, the next theme would take the edits of a page in an unknown look for the page itself. */
function uneditedRecord(canonical: VisualUIDocument, stored: VisualUIDocument): VisualUIElement[] | undefined {
  const recorded = recordedElementsOf(stored)
  if (!recorded || sameValue(recorded, canonical.elements) || uneditedElementsOf(canonical)) return undefined
  return recorded
}

/** What an earlier release of the page's theme drew is no edit of the author's. */
function ofCurrentRelease(stored: VisualUIDocument, documentThemes: DocumentThemes): VisualUIDocument {
  const themeId = stored.themePreset
  return themeId ? updated(stored, { stored, themeId, documentThemes }) : stored
}

interface UpdateOptions {
  /** The page before it was themed anew. */
  stored: VisualUIDocument
  themeId: PersonalizationShellThemeId
  documentThemes: DocumentThemes
}

/** Brings over what the theme itself knows of its earlier pages. */
function updated(page: VisualUIDocument, { stored, themeId, documentThemes }: UpdateOptions): VisualUIDocument {
  const finished = documentThemes[themeId]
  const { updatePage } = THEMES[themeId]
  return finished && updatePage ? updatePage(page, stored, finished) : page
}

function withDistinctIds(document: VisualUIDocument): VisualUIDocument {
  const { elements, themeRecipeBase } = document
  return {
    ...document,
    elements: withDistinctSiblingIds(elements),
    ...(themeRecipeBase && {
      themeRecipeBase: { ...themeRecipeBase, elements: withDistinctSiblingIds(themeRecipeBase.elements) },
    }),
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
  return enforceVisualUIMessageMode(undressPage(drawn, documentThemes).canonical, mode)
}
