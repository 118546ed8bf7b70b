// Pages that another program has drawn in a theme, where every program draws in its own way. Held against the drawing
// from here, all of such a page would pass for the author's edits.
import { deepEqual } from '@engine/base/records'
import type { VisualUIDocument, VisualUIElement } from '@engine/types/visual-ui'
import { applyVisualUIThemeOverrides } from '@engine/ui/visual-ui/document/theme-overrides'
import { isGeneratedElementId } from '@engine/ui/visual-ui/elements/element-id'
import { collectElementsById, mapShared } from '../data/document-tools'
import { preserveThemeElementSemantics } from '../merge/semantics'
import { ensureSubTemplates } from '../merge/sub-templates'
import { clearThemeMetadata } from '../merge/theme-fields'
import { byId } from '../merge/values'
import { THEMES } from '../themes'
import { dressPage } from './dress-page'
import { pageFileOf } from './find-finished-page'
import type { PagesByTheme } from './finished-pages'

type Elements = readonly VisualUIElement[]

/** The stored page in the drawing from here. Undefined when it is in that already. */
export function redrawnPage(stored: VisualUIDocument, pagesByTheme: PagesByTheme): VisualUIDocument | undefined {
  const { themePreset, themeRecipeBase, elements } = stored
  const file = pageFileOf(stored)
  if (!themePreset || !themeRecipeBase || !file || !THEMES[themePreset].freelyDrawn?.includes(file)) return undefined
  const recorded = mapShared(themeRecipeBase.elements, ensureSubTemplates)
  const recordedById = collectElementsById(recorded)
  const hasParts = elements.some(({ id }) => !recordedById.has(id) && !isGeneratedElementId(id))
  // From a release of the theme that only gave colours.
  if (!hasParts && isMostly(elements, recordedById, isPlacedAs)) return undefined

  const page = { ...clearThemeMetadata(stored), elements: recorded }
  const drawn = dressPage(page, themePreset, { pagesByTheme, stored }).elements
  const drawnById = collectElementsById(drawn)
  const isLike = (element: VisualUIElement, other: VisualUIElement) =>
    isPlacedAs(element, other) || deepEqual(element.style, other.style)
  // A dialog has so few elements that only the parts of its template tell.
  const all = [...collectElementsById(elements).values()]
  if (isMostly(elements, drawnById, isLike) && isMostly(all, drawnById, isLike)) return undefined
  return applyVisualUIThemeOverrides({ ...stored, elements: redraw(elements, drawn, recordedById) })
}

function isMostly(
  elements: Elements,
  others: ReadonlyMap<string, VisualUIElement>,
  isLike: (element: VisualUIElement, other: VisualUIElement) => boolean,
): boolean {
  const pairs = elements.flatMap((element) => {
    const other = others.get(element.id)
    return other ? [[element, other] as const] : []
  })
  return pairs.filter(([element, other]) => isLike(element, other)).length * 2 >= pairs.length
}

function isPlacedAs({ rect }: VisualUIElement, other: VisualUIElement): boolean {
  return deepEqual(rect, other.rect)
}

/** A theme's ornaments go. What the author added has its name from an editor. */
function redraw(stored: Elements, drawn: Elements, recordedById: ReadonlyMap<string, unknown>): VisualUIElement[] {
  const drawnById = byId(drawn)
  return stored.flatMap((element) => {
    const here = recordedById.has(element.id) ? drawnById.get(element.id) : undefined
    if (!here) return isGeneratedElementId(element.id) ? element : []
    const children = redraw(element.children ?? [], here.children ?? [], recordedById)
    const redrawn = preserveThemeElementSemantics({ ...element, children: [] }, { ...here, children: [] })
    return { ...redrawn, ...(here.children && { children }) }
  })
}
