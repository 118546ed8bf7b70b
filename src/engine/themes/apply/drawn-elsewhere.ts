// Pages that another program has drawn in a theme, where every program draws in its own way. Held against the drawing
// from here, all of such a page would pass for the author's edits.
import { deepEqual, isRecord } from '@engine/base/records'
import { unlessEmpty } from '@engine/content/members'
import type { VisualUIDocument, VisualUIElement } from '@engine/types/visual-ui'
import { applyVisualUIThemeOverrides } from '@engine/ui/visual-ui/document/theme-overrides'
import { isGeneratedElementId } from '@engine/ui/visual-ui/elements/element-id'
import { collectElementsById, mapShared } from '../data/document-tools'
import { renderLegacyCanonicalDocument } from '../families/render-by-rule'
import { sameValue } from '../merge/same-value'
import { preserveThemeElementSemantics } from '../merge/semantics'
import { ensureSubTemplates } from '../merge/sub-templates'
import { clearThemeMetadata } from '../merge/theme-fields'
import { byId, memberOf, presentKeys } from '../merge/values'
import { isVisualProp } from '../merge/visual-props'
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
  const page = { ...clearThemeMetadata(stored), elements: recorded }
  const drawn = dressPage(page, themePreset, { pagesByTheme, stored }).elements
  if (isDrawnAs(drawn, elements, recordedById)) return undefined

  // An earlier release of the theme had no parts, and gave the recorded page no more than colours.
  const hasParts = elements.some(({ id }) => !recordedById.has(id) && !isGeneratedElementId(id))
  const earlier = hasParts ? [] : [recorded, renderLegacyCanonicalDocument(page, themePreset).elements]
  if (earlier.some((drawing) => isDrawnAs(drawing, elements, recordedById))) return undefined
  return applyVisualUIThemeOverrides({ ...stored, elements: redraw(elements, drawn, recordedById) })
}

/**
 * Whether the stored elements come from this drawing of the recorded ones. Their author may have moved all of them, or
 * restyled all, or changed something of each: one of the two tests still holds.
 */
function isDrawnAs(drawn: Elements, stored: Elements, recordedById: ReadonlyMap<string, VisualUIElement>): boolean {
  const drawnById = collectElementsById(drawn)
  const statesOf = (elements: Elements) =>
    elements.flatMap((element): DrawnValue<VisualUIElement>[] => {
      const drawing = drawnById.get(element.id)
      return drawing ? [{ recorded: recordedById.get(element.id), drawn: drawing, stored: element }] : []
    })
  // A dialog has so few elements that only the parts of its template tell.
  const lists = [stored, [...collectElementsById(stored).values()]].map(statesOf)
  return (
    lists.every((states) => states.filter(isPlacedOrStyledAsDrawn).length * 2 >= states.length) ||
    lists.every((states) => states.reduce((kept, state) => kept + countKeptValues(state), 0) > 0)
  )
}

/** Three states of one value: before the theme, as the theme drew it, and as it is stored. */
interface DrawnValue<Value> {
  recorded: Value | undefined
  drawn: Value
  stored: Value
}

function isPlacedOrStyledAsDrawn({ drawn, stored }: DrawnValue<VisualUIElement>): boolean {
  return deepEqual(stored.rect, drawn.rect) || deepEqual(stored.style, drawn.style)
}

/** How many of the values that the drawing changed are still stored, less those that are not. */
function countKeptValues({ recorded, drawn, stored }: DrawnValue<unknown>): number {
  if (sameValue(recorded, drawn)) return 0
  if (!isRecord(drawn)) return sameValue(drawn, stored) ? 1 : -1
  return presentKeys(recorded, drawn)
    .filter((key) => key !== 'children')
    .map((key) => ({ recorded: memberOf(recorded, key), drawn: memberOf(drawn, key), stored: memberOf(stored, key) }))
    .reduce((kept, member) => kept + countKeptValues(member), 0)
}

/**
 * A theme's ornaments go. What the author added has its name from an editor, as have some elements of the default page.
 * Where the drawing from here leaves one of those out, it comes back as it was recorded.
 */
function redraw(
  stored: Elements,
  drawn: Elements,
  recordedById: ReadonlyMap<string, VisualUIElement>,
): VisualUIElement[] {
  const drawnById = byId(drawn)
  return stored.flatMap((element): VisualUIElement[] => {
    const recorded = recordedById.get(element.id)
    if (!recorded) return isGeneratedElementId(element.id) ? [element] : []
    const here = drawnById.get(element.id) ?? recorded
    const children = unlessEmpty(redraw(element.children ?? [], here.children ?? [], recordedById))
    const props = Object.entries(element.props ?? {}).filter(([key]) => !isVisualProp(element.type, key))
    const redrawn = preserveThemeElementSemantics(
      { ...element, props: Object.fromEntries(props), children: undefined },
      { ...here, children: undefined },
    )
    return [{ ...redrawn, ...(children && { children }) }]
  })
}
