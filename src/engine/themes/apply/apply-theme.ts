import { presentMembers } from '@engine/content/members'
import type { PersonalizationShellThemeId } from '@engine/types/theme'
import type { VisualUIDocument, VisualUIElement } from '@engine/types/visual-ui'
import { enforceVisualUIMessageMode } from '@engine/ui/visual-ui/document/message-variants'
import { applyVisualUIThemeOverrides } from '@engine/ui/visual-ui/document/theme-overrides'
import { mapShared } from '../data/document-tools'
import { uneditedElementsOf } from '../families/default-page'
import { withDistinctSiblingIds } from '../merge/identity'
import { sameValue } from '../merge/same-value'
import { keepStoredStructure } from '../merge/stored-structure'
import { ensureSubTemplates } from '../merge/sub-templates'
import { THEMES } from '../themes'
import { redrawnPage } from './drawn-elsewhere'
import { dressPage, recordedElementsOf } from './dress-page'
import { drawnMessageMode, messageMode } from './find-finished-page'
import { loadFinishedPages, type PagesByTheme } from './finished-pages'
import { undressPage } from './undress-page'
import { inValuesFromHere } from './worded-elsewhere'

/** Fetches the finished pages of the page's old and its new theme, and then applies the new one. */
export async function applyThemeWithPages(
  document: VisualUIDocument,
  themeId: PersonalizationShellThemeId,
): Promise<VisualUIDocument> {
  return applyPersonalizationShellTheme(document, themeId, await loadFinishedPages([themeId, document.themePreset]))
}

/**
 * Dresses a page in a theme. What the author changed by hand stays, also in a page that was stored in another theme.
 * `pagesByTheme` must hold both themes, as far as they bring finished pages: see `loadFinishedPages`.
 *
 * For example, the line "Save / Load" of the save page has the font size 15, and 24 in the theme "axis-original". There
 * its author sets 60, and then chooses "weave":
 *
 * 1. The stored page says 60, and its `themeRecipeBase`, the page without a theme, says 15.
 * 2. `undressPage` dresses the latter in "axis-original" again and gets 24. So the 60 is an edit, and the canonical page
 *    has it too.
 * 3. `dressPage` dresses the canonical page in "weave". The line takes the theme's colour and keeps the 60.
 */
export function applyPersonalizationShellTheme(
  document: VisualUIDocument,
  themeId: PersonalizationShellThemeId,
  pagesByTheme: PagesByTheme,
): VisualUIDocument {
  const worded = document.themePreset === themeId ? document : inValuesFromHere(document)
  const current = withoutPageOfOtherMode(ofCurrentRelease(withDistinctIds(worded), pagesByTheme), pagesByTheme)
  const redrawn = redrawnPage(current, pagesByTheme)
  if (redrawn && current.themePreset === themeId) {
    return { ...current, elements: mapShared(current.elements, ensureSubTemplates) }
  }
  const stored = redrawn ?? current
  const { canonical, dressed } = undressPage(stored, pagesByTheme)
  const restored =
    dressed && stored.themePreset === themeId
      ? {
          ...dressed,
          elements: keepStoredStructure({
            themed: dressed.elements,
            stored: stored.elements,
            canonical: canonical.elements,
            recorded: (stored.themeRecipeBase?.elements ?? []).map(ensureSubTemplates),
          }),
        }
      : dressPage(canonical, themeId, { pagesByTheme, stored })
  return applyVisualUIThemeOverrides(
    presentMembers<VisualUIDocument>({
      ...updated(restored, { stored, themeId, pagesByTheme }),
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
function ofCurrentRelease(stored: VisualUIDocument, pagesByTheme: PagesByTheme): VisualUIDocument {
  const themeId = stored.themePreset
  return themeId ? updated(stored, { stored, themeId, pagesByTheme }) : stored
}

interface UpdateOptions {
  /** The page before it was themed anew. */
  stored: VisualUIDocument
  themeId: PersonalizationShellThemeId
  pagesByTheme: PagesByTheme
}

/** Brings over what the theme itself knows of its earlier pages. */
function updated(page: VisualUIDocument, { stored, themeId, pagesByTheme }: UpdateOptions): VisualUIDocument {
  const finished = pagesByTheme[themeId]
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
function withoutPageOfOtherMode(stored: VisualUIDocument, pagesByTheme: PagesByTheme): VisualUIDocument {
  const { themePreset, themeRecipeBase } = stored
  const theme = themePreset && pagesByTheme[themePreset]
  const mode = messageMode(stored)
  const drawnMode = theme && drawnMessageMode(stored, theme)
  if (!drawnMode || drawnMode === mode || !themeRecipeBase) return stored
  const drawn = {
    ...enforceVisualUIMessageMode(stored, drawnMode),
    themeRecipeBase: enforceVisualUIMessageMode(themeRecipeBase, drawnMode),
  }
  return enforceVisualUIMessageMode(undressPage(drawn, pagesByTheme).canonical, mode)
}
