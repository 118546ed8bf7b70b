// How a theme's page is written: as what differs from the elements that it starts from.
import { presentMembers } from '@engine/content/members'
import type { VisualUIElement, VisualUIRect } from '@engine/types/visual-ui'
import { visualUISubTemplateKind, visualUISubTemplateRole } from '@engine/ui/visual-ui/document/template-markers'

/**
 * Which element is meant: its id; a template's kind, such as "save-slot"; the role of a part of a template, such as
 * "slot-time"; or both, as in "save-slot/surface", where several templates have such a part.
 */
export type ElementKey = string

/** A field replaces the element's own, and `undefined` removes it. In `rect`, `style` and `props`, each member does. */
export type ElementEdit = Partial<Omit<VisualUIElement, 'id' | 'rect' | 'children'>> & {
  rect?: Partial<VisualUIRect>
  /** These start empty, so that they hold only what the edit names. */
  clear?: readonly ('style' | 'props')[]
}

export type Placement = (
  | { before: ElementKey }
  | { after: ElementKey }
  /** As the last children of this element. */
  | { into: ElementKey }
  /** Behind or in front of the whole page. */
  | { at: 'back' | 'front' }
) & {
  /** New elements, or the keys of existing ones, which are moved. New ones get their selector ids from their ids. */
  elements: readonly (VisualUIElement | ElementKey)[]
}

/** Applied in this order. A key without an element throws, as the page would silently lack the edit. */
export interface PageEdits {
  drop?: readonly ElementKey[]
  place?: readonly Placement[]
  /** Of several edits for one element, that for its role comes first, then that for kind and role, then for its id. */
  change?: Readonly<Record<ElementKey, ElementEdit>>
}

export function editPage(elements: readonly VisualUIElement[], edits: PageEdits): VisualUIElement[] {
  const { drop = [], place = [], change = {} } = edits
  const placed = place.reduce(placeElements, dropElements(elements, drop))
  const keys = Object.keys(change)
  return keys.length === 0 ? placed : rewriteMatches(placed, keys, (element, key) => editElement(element, change[key]))
}

function editElement(element: VisualUIElement, edit: ElementEdit = {}): VisualUIElement[] {
  const { clear = [], rect, style, props, ...fields } = edit
  const ownStyle = clear.includes('style') ? undefined : element.style
  const ownProps = clear.includes('props') ? undefined : element.props
  const edited: VisualUIElement = { ...element, ...fields, rect: { ...element.rect, ...rect } }
  return [
    presentMembers({
      ...edited,
      style: style ? presentMembers({ ...ownStyle, ...style }) : ownStyle,
      props: props ? presentMembers({ ...ownProps, ...props }) : ownProps,
    }),
  ]
}

function dropElements(elements: readonly VisualUIElement[], keys: readonly ElementKey[]): VisualUIElement[] {
  return keys.length === 0 ? [...elements] : rewriteMatches(elements, keys, () => [])
}

function placeElements(elements: readonly VisualUIElement[], placement: Placement): VisualUIElement[] {
  const moved = placement.elements.filter((item) => typeof item === 'string')
  const found = new Map<ElementKey, VisualUIElement>()
  const rest =
    moved.length === 0
      ? [...elements]
      : rewriteMatches(elements, moved, (element, key) => {
          found.set(key, element)
          return []
        })
  const items = placement.elements.flatMap((item) => (typeof item === 'string' ? (found.get(item) ?? []) : item))
  if ('at' in placement) return placement.at === 'back' ? [...items, ...rest] : [...rest, ...items]
  if ('before' in placement) return rewriteMatches(rest, [placement.before], (element) => [...items, element])
  if ('after' in placement) return rewriteMatches(rest, [placement.after], (element) => [element, ...items])
  return rewriteMatches(rest, [placement.into], (element) => [
    { ...element, children: [...(element.children ?? []), ...items] },
  ])
}

/** Replaces every element that a key stands for, once for each key. */
function rewriteMatches(
  elements: readonly VisualUIElement[],
  keys: readonly ElementKey[],
  replace: (element: VisualUIElement, key: ElementKey) => VisualUIElement[],
): VisualUIElement[] {
  const wanted = new Set(keys)
  const unused = new Set(keys)

  const rewrite = (siblings: readonly VisualUIElement[], template?: string): VisualUIElement[] =>
    siblings.flatMap((element) => {
      const { children } = element
      const matches = elementKeys(element, template).filter((key) => wanted.has(key))
      const inner = children && rewrite(children, visualUISubTemplateKind(element) ?? template)
      return matches.reduce<VisualUIElement[]>(
        (replaced, key) => {
          unused.delete(key)
          return replaced.flatMap((current) => (current.id === element.id ? replace(current, key) : current))
        },
        [inner ? { ...element, children: inner } : element],
      )
    })

  const rewritten = rewrite(elements)
  if (unused.size > 0) throw new Error(`A theme's page has no element ${[...unused].join(', ')}`)
  return rewritten
}

function elementKeys(element: VisualUIElement, template: string | undefined): ElementKey[] {
  const kind = visualUISubTemplateKind(element)
  const role = visualUISubTemplateRole(element)
  return [...(kind ? [kind] : []), ...(role ? [role, `${template}/${role}`] : []), element.id]
}
