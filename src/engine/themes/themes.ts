// What each theme has of its own. General code asks these records and names no theme.
import type { PersonalizationShellThemeId } from '@engine/types/theme'
import type { VisualUIDocument } from '@engine/types/visual-ui'
import { migrateCampusNotesPage } from './apply/campus-notes-migrations'
import type { FinishedPages } from './apply/finished-pages'
import type { ThemePageFile } from './data/base-documents'
import type { CuratedShellThemeId } from './data/curated-shell-designs'
import { applyGalgameDialogueTheme } from './data/galgame-dialogue'
import type { GALGAME_SYSTEM_RECIPES } from './data/recipes'
import type { SelectedShellThemeId } from './data/selected-shell-designs'
import type { ShellRecipe } from './data/shell-recipe'
import { PERSONALIZATION_SHELL_THEME_RECIPES as RECIPES } from './data/theme-recipes'
import type { ThemeDesign } from './documents/theme-design'
import { applyClassicShellTheme } from './families/classic'
import { applyCuratedShellTheme } from './families/curated-shell'
import { applyGalgameSystemTheme } from './families/galgame-system'
import { applySelectedDialogueTheme } from './families/selected-dialogue'
import { applySelectedSystemTheme } from './families/selected-shell'

/**
 * A colour starts in `recipe` and takes one of two roads to the screen.
 *
 * - Into stored pages: `painting`, or the `look.ts` beside the theme's finished pages, writes it into the `style` and
 *   `props` of each element, which its widget reads.
 * - While a page is drawn: what no element says comes from the page look that `data/theme-looks.ts` names for the theme.
 *   The save and gallery layouts of some themes read their recipe or design themselves.
 */
interface Theme {
  readonly recipe: ShellRecipe
  /** How the theme dresses a page that it has no document for. */
  readonly painting: ThemePainting
  /** Fetches the pages that the theme brings finished, in a chunk of their own. "none" leaves all to the painting. */
  readonly documents: 'none' | (() => Promise<ThemeDesign>)
  /** Finished pages that every program draws in its own way. */
  readonly freelyDrawn?: readonly ThemePageFile[]
  /** Brings a page up to date that was stored with an earlier release. `stored` is the page before it was themed anew. */
  readonly updatePage?: (
    document: VisualUIDocument,
    stored: VisualUIDocument,
    finished: FinishedPages,
  ) => VisualUIDocument
}

export type ThemePainting =
  /** Changes single values. Colours that an author chose stay as written, as under a design. */
  | { readonly kind: 'values'; readonly layout: ThemeLayout }
  /** Lays the page out anew, and the author's edits over the result. */
  | { readonly kind: 'design'; readonly layout: ThemeLayout }
  /**
   * Gives every colour its counterpart in the palette, the author's too. Without a layout, nothing paints the panels
   * and their text anew, so tints are ignored.
   */
  | { readonly kind: 'palette'; readonly layout?: ThemeLayout }
  /** Turns the page to the look "spring-book", whose pages and templates are drawn anew. */
  | { readonly kind: 'paper' }

interface ThemeLayout {
  page(document: VisualUIDocument): VisualUIDocument
  dialogue(document: VisualUIDocument): VisualUIDocument
}

export const THEMES: Readonly<Record<PersonalizationShellThemeId, Theme>> = {
  classic: {
    recipe: RECIPES.classic,
    painting: { kind: 'values', layout: { page: applyClassicShellTheme, dialogue: applyClassicShellTheme } },
    documents: async () => (await import('./documents/classic/classic')).classic,
  },
  'scene-original': {
    recipe: RECIPES['scene-original'],
    painting: selectedShell('scene-original'),
    documents: 'none',
  },
  'axis-original': {
    recipe: RECIPES['axis-original'],
    painting: selectedShell('axis-original'),
    documents: 'none',
  },
  'scene-vivid': {
    recipe: RECIPES['scene-vivid'],
    painting: selectedShell('scene-vivid'),
    documents: async () => (await import('./documents/scene-vivid/scene-vivid')).sceneVivid,
    freelyDrawn: ['gallery-screen', 'settings-screen', 'toolbar'],
  },
  'scene-electric': {
    recipe: RECIPES['scene-electric'],
    painting: selectedShell('scene-electric'),
    documents: async () => (await import('./documents/scene-electric/scene-electric')).sceneElectric,
    freelyDrawn: ['gallery-screen'],
  },
  travel: {
    recipe: RECIPES.travel,
    painting: curatedShell('travel'),
    documents: 'none',
  },
  weave: {
    recipe: RECIPES.weave,
    painting: curatedShell('weave'),
    documents: async () => (await import('./documents/weave/weave')).weave,
    freelyDrawn: ['gallery-screen'],
  },
  cinematic: {
    recipe: RECIPES.cinematic,
    painting: galgameShell('cinematic'),
    documents: 'none',
  },
  'cinematic-centered': {
    recipe: RECIPES['cinematic-centered'],
    painting: galgameShell('cinematic-centered'),
    documents: async () => (await import('./documents/cinematic-centered/cinematic-centered')).cinematicCentered,
    freelyDrawn: ['gallery-screen', 'settings-screen', 'toolbar'],
  },
  literary: {
    recipe: RECIPES.literary,
    painting: galgameShell('literary'),
    documents: 'none',
  },
  sharp: {
    recipe: RECIPES.sharp,
    painting: galgameShell('sharp'),
    documents: 'none',
  },
  handwritten: {
    recipe: RECIPES.handwritten,
    painting: galgameShell('handwritten'),
    documents: 'none',
  },
  'spring-book': {
    recipe: RECIPES['spring-book'],
    painting: { kind: 'paper' },
    documents: async () => (await import('./documents/spring-book/spring-book')).springBook,
    freelyDrawn: ['gallery-screen', 'settings-screen', 'title-screen', 'toolbar'],
  },
  'campus-notes': {
    recipe: RECIPES['campus-notes'],
    painting: { kind: 'palette' },
    documents: async () => (await import('./documents/campus-notes/campus-notes')).campusNotes,
    freelyDrawn: ['gallery-screen', 'settings-screen', 'title-screen', 'toolbar'],
    updatePage: migrateCampusNotesPage,
  },
  grassland: {
    recipe: RECIPES.grassland,
    painting: { kind: 'palette' },
    documents: async () => (await import('./documents/grassland/grassland')).grassland,
    freelyDrawn: [
      'gallery-screen',
      'history-screen',
      'input-dialog',
      'save-screen',
      'settings-screen',
      'title-screen',
      'toolbar',
    ],
  },
  mascot: {
    recipe: RECIPES.mascot,
    painting: { kind: 'palette' },
    documents: async () => (await import('./documents/mascot/mascot')).mascot,
    freelyDrawn: ['gallery-screen', 'toolbar'],
  },
}

function selectedShell(themeId: SelectedShellThemeId): ThemePainting {
  return {
    kind: 'design',
    layout: {
      page: (document) => applySelectedSystemTheme(document, themeId),
      dialogue: (document) => applySelectedDialogueTheme(document, themeId),
    },
  }
}

function curatedShell(themeId: CuratedShellThemeId): ThemePainting {
  const page = (document: VisualUIDocument) => applyCuratedShellTheme(document, themeId)
  return { kind: 'design', layout: { page, dialogue: page } }
}

function galgameShell(themeId: keyof typeof GALGAME_SYSTEM_RECIPES): ThemePainting {
  return {
    kind: 'palette',
    layout: {
      page: (document) => applyGalgameSystemTheme(document, themeId),
      dialogue: (document) => applyGalgameDialogueTheme(document, themeId),
    },
  }
}
