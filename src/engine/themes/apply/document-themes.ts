import type { MessageMode } from '@engine/types/system-slots'
import type { PersonalizationShellThemeId } from '@engine/types/theme'
import type { VisualUIDocument } from '@engine/types/visual-ui'
import type { ThemePageFile } from '../data/base-documents'

/**
 * Finished pages, made when asked for and then shared. Each is in its theme, and its `themeRecipeBase` holds the
 * unthemed elements that it was made from.
 */
export interface DocumentTheme {
  getDocument(file: Exclude<ThemePageFile, 'message-box'>): VisualUIDocument
  getMessageDocument(mode: MessageMode): VisualUIDocument
}

export type DocumentThemes = Readonly<Partial<Record<PersonalizationShellThemeId, DocumentTheme>>>

/** One chunk each. The rules dress the pages of every theme that is not listed. */
const LOADERS: Readonly<Partial<Record<PersonalizationShellThemeId, () => Promise<DocumentTheme>>>> = {
  'campus-notes': async () => (await import('../documents/campus-notes/campus-notes')).campusNotes,
  'cinematic-centered': async () =>
    (await import('../documents/cinematic-centered/cinematic-centered')).cinematicCentered,
  classic: async () => (await import('../documents/classic/classic')).classic,
  grassland: async () => (await import('../documents/grassland/grassland')).grassland,
  mascot: async () => (await import('../documents/mascot/mascot')).mascot,
  'scene-electric': async () => (await import('../documents/scene-electric/scene-electric')).sceneElectric,
  'scene-vivid': async () => (await import('../documents/scene-vivid/scene-vivid')).sceneVivid,
  'spring-book': async () => (await import('../documents/spring-book/spring-book')).springBook,
  weave: async () => (await import('../documents/weave/weave')).weave,
}

/** Fetches what the themes bring. Theming a page takes the new theme and the one that the page is stored in. */
export async function loadDocumentThemes(
  themeIds: readonly (PersonalizationShellThemeId | undefined)[],
): Promise<DocumentThemes> {
  const themes: Partial<Record<PersonalizationShellThemeId, DocumentTheme>> = {}
  const load = async (themeId: PersonalizationShellThemeId | undefined) => {
    if (themeId) themes[themeId] = await LOADERS[themeId]?.()
  }
  await Promise.all(themeIds.map(load))
  return themes
}
