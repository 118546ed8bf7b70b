// How the spring-book design builds and changes elements. Stored pages are compared with the result.
import { ownValue } from '@engine/base/records'
import { presentMembers } from '@engine/content/members'
import type { VisualUIElement, VisualUIProps, VisualUIStyle } from '@engine/types/visual-ui'
import {
  VISUAL_UI_SUB_TEMPLATE_APPEARANCE_PROP,
  VISUAL_UI_SUB_TEMPLATE_KIND_PROP,
  VISUAL_UI_SUB_TEMPLATE_ROLE_PROP,
} from '../../document/template-markers'
import { type RectRow, rectOf } from '../../templates/trees/part'

/**
 * The id is left out because it is the key under which a patch is found, and changing it would
 * break later lookups.
 */
export type ElementPatch = Partial<Omit<VisualUIElement, 'id'>>
export type ElementPatches = Readonly<Record<string, ElementPatch>>

/** A patch's style and props are laid over the element's, and `undefined` clears a key. Other fields replace. */
export function applyElementPatches(elements: readonly VisualUIElement[], patches: ElementPatches): VisualUIElement[] {
  // Order and length stay as they are. A patch whose id is not in the list has no effect, and an
  // element without a patch is returned as the same object.
  return elements.map((element) => {
    // Ids come from a document, and plain indexing would also find inherited members, for instance
    // with an id of "toString".
    const patch = ownValue(patches, element.id)
    if (!patch) return element
    // Style and props are split off because spreading them with the other fields would replace the
    // stored objects whole.
    const { style, props, ...fields } = patch
    // A stored style { color: 'red', fontSize: 20, customCss: 'x' } under the patch { fontSize:
    // 28, customCss: undefined } becomes { color: 'red', fontSize: 28 }. Nested objects are not
    // merged but replaced.
    return {
      ...element,
      ...fields,
      ...(style && { style: presentMembers({ ...element.style, ...style }) }),
      ...(props && { props: presentMembers({ ...element.props, ...props }) }),
    }
  })
}

export function rect(id: string, name: string, row: RectRow, style: VisualUIStyle): VisualUIElement {
  return { id, type: 'rect', name, rect: rectOf(row), anchor: 'tl', style }
}

export function text(
  id: string,
  name: string,
  content: string,
  row: RectRow,
  style: VisualUIStyle,
  tab?: VisualUIElement['tab'],
): VisualUIElement {
  const element = { id, type: 'text', name, rect: rectOf(row), anchor: 'tl', style, props: { text: content } } as const
  // The key is left out when there is no tab, since an undefined member could count as a
  // difference when stored pages are compared.
  return tab ? { ...element, tab } : element
}

export function image(id: string, name: string, asset: string, row: RectRow, style: VisualUIStyle): VisualUIElement {
  return { id, type: 'image', name, rect: rectOf(row), anchor: 'tl', style, props: { asset } }
}

export function button(
  id: string,
  name: string,
  label: string,
  row: RectRow,
  style: VisualUIStyle,
  { events, props }: Pick<VisualUIElement, 'events' | 'props'> = {},
): VisualUIElement {
  // Given props come after the label, so a text among them wins.
  return {
    id,
    type: 'button',
    name,
    rect: rectOf(row),
    anchor: 'tl',
    style,
    props: { text: label, ...props },
    ...(events && { events }),
  }
}

export function templateRole(element: VisualUIElement, role: string): VisualUIElement {
  // The role is written last and replaces one that the element already had.
  const props: VisualUIProps = { ...element.props, [VISUAL_UI_SUB_TEMPLATE_ROLE_PROP]: role }
  return { ...element, props }
}

/** The container of a widget's template. The rects of its children are in its own width and height. */
export function templateGroup(
  id: string,
  name: string,
  kind: string,
  width: number,
  height: number,
  children: VisualUIElement[],
): VisualUIElement {
  return {
    id,
    type: 'group',
    name,
    rect: { x: 0, y: 0, w: width, h: height },
    anchor: 'tl',
    props: { [VISUAL_UI_SUB_TEMPLATE_KIND_PROP]: kind, [VISUAL_UI_SUB_TEMPLATE_APPEARANCE_PROP]: 'spring-book' },
    children,
  }
}
