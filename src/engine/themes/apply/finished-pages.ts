import { importChecked } from '@engine/base/late-code'
import { getOrCreate } from '@engine/base/maps'
import type { MessageMode } from '@engine/types/system-slots'
import type { PersonalizationShellThemeId } from '@engine/types/theme'
import type { VisualUIDocument } from '@engine/types/visual-ui'
import type { ThemePageFile } from '../data/base-documents'
import { createFinishedPages } from '../documents/theme-design'
import { THEMES } from '../themes'

/**
 * Finished pages, made when asked for and then shared. Each is in its theme, and its `themeRecipeBase` holds the
 * unthemed elements that it was made from.
 */
export interface FinishedPages {
  getDocument(file: Exclude<ThemePageFile, 'message-box'>): VisualUIDocument
  getMessageDocument(mode: MessageMode): VisualUIDocument
}

export type PagesByTheme = Readonly<Partial<Record<PersonalizationShellThemeId, FinishedPages>>>

/** All who ask share the pages of a theme, which take long to make. */
const madeThemes = new Map<PersonalizationShellThemeId, FinishedPages>()

/** Fetches what the themes bring. Theming a page takes the new theme and the one that the page is stored in. */
export async function loadFinishedPages(
  themeIds: readonly (PersonalizationShellThemeId | undefined)[],
): Promise<PagesByTheme> {
  const themes: Partial<Record<PersonalizationShellThemeId, FinishedPages>> = {}
  const load = async (themeId: PersonalizationShellThemeId | undefined) => {
    const documents = themeId && THEMES[themeId].documents
    if (!documents || documents === 'none') return
    const design = await importChecked(documents)
    themes[themeId] = getOrCreate(madeThemes, themeId, () => createFinishedPages(design))
  }
  await Promise.all(themeIds.map(load))
  return themes
}
