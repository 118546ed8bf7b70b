import type { PersonalizationShellThemeId } from '@engine/types/theme'
import { CAMPUS_NOTES_SHELL_RECIPE, GRASSLAND_SHELL_RECIPE, MASCOT_SHELL_RECIPE } from './authored-theme-recipes'
import { CURATED_SHELL_RECIPES } from './curated-shell-designs'
import {
  CLASSIC_SHELL_RECIPE,
  GALGAME_SYSTEM_RECIPES,
  SELECTED_SHELL_THEME_RECIPES,
  SPRING_BOOK_SHELL_RECIPE,
} from './recipes'
import type { ShellRecipe } from './shell-recipe'

/** The order matters: of the recipes that fit unmarked character tabs equally well, the first is taken. */
export const PERSONALIZATION_SHELL_THEME_RECIPES: Readonly<Record<PersonalizationShellThemeId, ShellRecipe>> = {
  ...GALGAME_SYSTEM_RECIPES,
  'spring-book': SPRING_BOOK_SHELL_RECIPE,
  'campus-notes': CAMPUS_NOTES_SHELL_RECIPE,
  grassland: GRASSLAND_SHELL_RECIPE,
  mascot: MASCOT_SHELL_RECIPE,
  ...SELECTED_SHELL_THEME_RECIPES,
  ...CURATED_SHELL_RECIPES,
  classic: CLASSIC_SHELL_RECIPE,
}
