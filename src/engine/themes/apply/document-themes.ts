import type { MessageMode } from '@engine/types/system-slots'
import type { PersonalizationShellThemeId } from '@engine/types/theme'
import type { VisualUIDocument } from '@engine/types/visual-ui'

/** The pages that a document theme brings. Of the paragraph pages, the first whose base has the page's name serves. */
export const THEME_PAGE_FILES = [
  'loading-screen',
  'choice-dialog',
  'dialogue-box',
  'dialogue-layout',
  'gallery-screen',
  'history-screen',
  'input-dialog',
  'message-box',
  'paragraph',
  'paragraph-cinematic-centered',
  'paragraph-handwritten',
  'paragraph-literary',
  'paragraph-sharp',
  'save-screen',
  'settings-screen',
  'title-screen',
  'toolbar',
] as const
export type ThemePageFile = (typeof THEME_PAGE_FILES)[number]

/** Finished pages. Each is in its theme, and its `themeRecipeBase` holds the unthemed elements that it was made from. */
export interface DocumentTheme {
  readonly documents: Readonly<Record<ThemePageFile, VisualUIDocument>>
  readonly messageDocuments: Readonly<Record<MessageMode, VisualUIDocument>>
}

export type DocumentThemes = Readonly<Partial<Record<PersonalizationShellThemeId, DocumentTheme>>>

/** One chunk each. The rules dress the pages of every theme that is not listed. */
const LOADERS: Readonly<Partial<Record<PersonalizationShellThemeId, () => Promise<DocumentTheme>>>> = {}

/** Fetches what the themes bring. Theming a page takes the new theme and the one that the page is stored in. */
export async function loadDocumentThemes(
  themeIds: readonly (PersonalizationShellThemeId | undefined)[],
): Promise<DocumentThemes> {
  const loads = [...new Set(themeIds)].map(async (themeId) => {
    const load = themeId && LOADERS[themeId]
    return load ? [[themeId, await load()]] : []
  })
  return Object.fromEntries((await Promise.all(loads)).flat())
}
