import { ownValue } from '@engine/base/records'
import type { PersonalizationShellThemeId } from '@engine/types/theme'
import type { VisualUIDocument, VisualUIElement } from '@engine/types/visual-ui'
import { isColorKey } from '../data/color-keys'
import { collectElementsById } from '../data/document-tools'
import { detectVisualUIThemePage } from '../data/page-kind'
import { GALGAME_SYSTEM_RECIPES } from '../data/recipes'
import type { ShellRecipe } from '../data/shell-recipe'
import { selectedThemeReferenceDocument } from '../families/base-page'
import { mapShared, withChildren } from '../families/element-patch'
import { alignSelectedThemeReferenceIdentity } from '../merge/identity'
import { ensureSubTemplates } from '../merge/sub-templates'
import { transformThemeValue } from '../recolor/recolor-element'

/** Presets and older projects bring these in looks of their own, whose colours are no edits of the default page. */
const PAGES_WITH_STYLES = ['dialogue', 'paragraph', 'toolbar']

type Look = Readonly<Record<string, unknown>>

/**
 * The galgame designs paint a page anew. A colour that differs from the default page is the author's, and takes its
 * counterpart in the theme's palette.
 */
export function keepChangedColors(
  rendered: VisualUIDocument,
  canonical: VisualUIDocument,
  themeId: PersonalizationShellThemeId,
): VisualUIDocument {
  const recipe = ownValue<ShellRecipe>(GALGAME_SYSTEM_RECIPES, themeId)
  const reference = selectedThemeReferenceDocument(canonical)
  if (!recipe || !reference || PAGES_WITH_STYLES.includes(detectVisualUIThemePage(canonical.elements))) return rendered
  const aligned = alignSelectedThemeReferenceIdentity(reference.elements.map(ensureSubTemplates), canonical.elements, {
    selectorIds: true,
  })
  const defaults = collectElementsById(aligned)
  const authored = collectElementsById(canonical.elements)

  const visit = (element: VisualUIElement): VisualUIElement => {
    const original = authored.get(element.id)
    const painted = original ? paint(element, original, defaults.get(element.id), recipe) : element
    return painted.children ? withChildren(painted, mapShared(painted.children, visit)) : painted
  }
  const elements = mapShared(rendered.elements, visit)
  return elements === rendered.elements ? rendered : { ...rendered, elements }
}

function paint(
  element: VisualUIElement,
  original: VisualUIElement,
  standard: VisualUIElement | undefined,
  recipe: ShellRecipe,
): VisualUIElement {
  const changed = (field: 'style' | 'props'): Look | undefined => {
    const colors = Object.entries(original[field] ?? {}).flatMap(([key, value]) => {
      if (typeof value !== 'string' || !isColorKey(key) || value === standard?.[field]?.[key]) return []
      const counterpart = transformThemeValue(value, [field, key], original, recipe)
      return counterpart === value ? [] : [[key, counterpart]]
    })
    return colors.length > 0 ? { ...element[field], ...Object.fromEntries(colors) } : undefined
  }
  const style = changed('style')
  const props = changed('props')
  return style || props ? { ...element, ...(style && { style }), ...(props && { props }) } : element
}
