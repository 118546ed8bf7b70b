// A theme changes how an element looks, never what it is or does.
import { presentMembers, unlessEmpty } from '@engine/content/members'
import type { VisualUIDocument, VisualUIElement, VisualUIProps } from '@engine/types/visual-ui'
import { VISUAL_UI_SUB_TEMPLATE_APPEARANCE_PROP } from '@engine/ui/visual-ui/document/template-markers'
import { byId } from './values'
import { isVisualProp } from './visual-props'

/** A theme may hide these, but no element that the player reads or uses. */
const HIDEABLE_TYPES = ['rect', 'line', 'background-mask', 'dialogue-backdrop', 'choice-indicator']

export function preserveThemeSemantics(authored: VisualUIDocument, themed: VisualUIDocument): VisualUIDocument {
  return { ...themed, elements: preserveAll(authored.elements, themed.elements) }
}

/** The author's elements that the theme dropped come last. */
function preserveAll(authored: readonly VisualUIElement[], themed: readonly VisualUIElement[]): VisualUIElement[] {
  const authoredById = byId(authored)
  const themedById = byId(themed)
  const merged = themed.map((element) => {
    const original = authoredById.get(element.id)
    return original ? preserveThemeElementSemantics(original, element) : asDecoration(element)
  })
  return [...merged, ...authored.filter(({ id }) => !themedById.has(id))]
}

export function preserveThemeElementSemantics(authored: VisualUIElement, themed: VisualUIElement): VisualUIElement {
  if (authored === themed) return themed
  const { id, selectorId, type, name, refId, events, visibleIf, tab, locked } = authored
  const children = preserveAll(authored.children ?? [], themed.children ?? [])
  const isHidden = authored.hidden || (themed.hidden && HIDEABLE_TYPES.includes(themed.type))
  return presentMembers<VisualUIElement>({
    ...themed,
    ...{ id, selectorId, type, name, refId, events, visibleIf, tab, locked },
    hidden: isHidden ? true : undefined,
    props: preserveProps(authored, themed),
    children: children.length > 0 || authored.children || themed.children ? children : undefined,
  })
}

function preserveProps(authored: VisualUIElement, themed: VisualUIElement): VisualUIProps | undefined {
  const { type, props = {} } = authored
  if (themed.props === authored.props) return unlessEmpty(props)
  const look = Object.entries(themed.props ?? {}).filter(
    ([key]) => key === VISUAL_UI_SUB_TEMPLATE_APPEARANCE_PROP || isVisualProp(type, key),
  )
  return unlessEmpty({ ...props, ...Object.fromEntries(look) })
}

/** An element that only the theme has does nothing. */
function asDecoration(element: VisualUIElement): VisualUIElement {
  const { refId, events, visibleIf, locked, ...decoration } = element
  return element.children ? { ...decoration, children: element.children.map(asDecoration) } : decoration
}
