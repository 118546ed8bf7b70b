// The unthemed elements below the finished pages of all themes.
import { getOrCreate } from '@engine/base/maps'
import { deepFreeze } from '@engine/base/records'
import type { VisualUIElement } from '@engine/types/visual-ui'
import { baseDocumentOfFile, type ThemePageFile } from '../data/base-documents'
import { ensureSubTemplates } from '../merge/sub-templates'
import { RECIPE_BASE_VARIANTS, type RecipeBaseVariant } from './recipe-base-variants'

const recipeBases = new Map<string, VisualUIElement[]>()

/** Made on first use, then shared and frozen. */
export function recipeBase(file: ThemePageFile, variant?: RecipeBaseVariant): VisualUIElement[] {
  return getOrCreate(recipeBases, variant ?? file, () => {
    const elements = baseDocumentOfFile(file).elements.map(ensureSubTemplates)
    return deepFreeze(variant ? elements.map(RECIPE_BASE_VARIANTS[variant]) : elements)
  })
}
