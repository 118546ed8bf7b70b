// Pages that another program has drawn in a theme, where every program draws in its own way. Held against the drawing
// from here, all of such a page would pass for the author's edits.
import { deepEqual, isRecord } from '@engine/base/records'
import { distinctBy, unlessEmpty } from '@engine/content/members'
import type { VisualUIDocument, VisualUIElement } from '@engine/types/visual-ui'
import { visualUISubTemplateKind, visualUISubTemplateRole } from '@engine/ui/visual-ui/document/template-markers'
import { applyVisualUIThemeOverrides } from '@engine/ui/visual-ui/document/theme-overrides'
import { isGeneratedElementId } from '@engine/ui/visual-ui/elements/element-id'
import { interactionOf } from '@engine/ui/visual-ui/widgets/interaction'
import { collectElementsById, mapShared } from '../data/document-tools'
import { renderLegacyCanonicalDocument } from '../families/render-by-rule'
import { sameValue } from '../merge/same-value'
import { preserveThemeElementSemantics } from '../merge/semantics'
import { ensureSubTemplates } from '../merge/sub-templates'
import { clearThemeMetadata } from '../merge/theme-fields'
import { byId, listOf, memberOf, presentKeys } from '../merge/values'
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
 * Where the drawing from here leaves one of those out, it comes back as it was recorded. A control without a counterpart
 * here stays as it is, and one that the theme has hidden behind its own comes back. As the places are those from here, so
 * are the tabs that the elements stand on.
 */
function redraw(
  stored: Elements,
  drawn: Elements,
  recordedById: ReadonlyMap<string, VisualUIElement>,
): VisualUIElement[] {
  const drawnById = byId(drawn)
  const replaced = [...collectElementsById(stored).values()]
    .filter(({ id, hidden }) => !hidden && !recordedById.has(id) && !isGeneratedElementId(id))
    .map(purposeOf)
    .filter(Boolean)
  const redrawn = stored.flatMap((element): Elements => {
    const { id, type, props = {}, events, children = [] } = element
    const recorded = recordedById.get(id)
    if (!recorded) {
      if (isGeneratedElementId(id)) return [element]
      const purpose = purposeOf(element)
      const sameHere = drawn.filter((here) => purpose && deepEqual(purposeOf(here), purpose))
      if (sameHere.length > 0) return sameHere
      const isControl = interactionOf(type).takesInput || events?.onClick
      return isControl ? [element] : redraw(children, drawn, recordedById)
    }
    const here = drawnById.get(id) ?? recorded
    const parts = unlessEmpty(redraw(children, here.children ?? [], recordedById))
    const isReplaced = type === 'tabs' || replaced.some((purpose) => deepEqual(purpose, purposeOf(element)))
    const lacksTabs = listOf(props.tabs).length < listOf(here.props?.tabs).length
    const edits = Object.entries(props).filter(
      ([key, value]) =>
        !isVisualProp(type, key) && !sameValue(value, memberOf(recorded.props, key)) && !(key === 'tabs' && lacksTabs),
    )
    const themed = preserveThemeElementSemantics(
      {
        ...element,
        tab: isOnAddedTab(element, drawnById) ? element.tab : here.tab,
        hidden: isReplaced ? here.hidden : element.hidden,
        props: { ...here.props, ...Object.fromEntries(edits) },
        children: undefined,
      },
      { ...here, children: undefined },
    )
    return [{ ...themed, ...(parts && { children: parts }) }]
  })
  return distinctBy(redrawn, ({ id }) => id)
}

function isOnAddedTab({ tab }: VisualUIElement, drawnById: ReadonlyMap<string, VisualUIElement>): boolean {
  if (!tab) return false
  const bar = drawnById.get(tab.of)
  return bar !== undefined && tab.index >= listOf(bar.props?.tabs).length
}

/** What an element does or shows. Other programs may have it under an id of their own. */
function purposeOf(element: VisualUIElement): unknown {
  const { type, props = {}, events } = element
  const action = props.bind ?? props.toolbarAction ?? events?.onClick
  const part = visualUISubTemplateRole(element) ?? visualUISubTemplateKind(element)
  return action ?? part ?? (type === 'tabs' ? type : props.text)
}
