import type { VisualUIElement, VisualUIProps, VisualUIRect, VisualUIStyle } from '@engine/types/visual-ui'

export interface ElementPatch {
  /** Replaces the coordinates that it has. */
  rect?: Partial<VisualUIRect>
  style?: VisualUIStyle
  props?: VisualUIProps
  hidden?: boolean
}

/** Lays rules over an element's own values. Unlike `patchThemeElement`, it replaces custom CSS as well. */
export function dress(element: VisualUIElement, { rect, style, props, ...fields }: ElementPatch): VisualUIElement {
  return {
    ...element,
    ...fields,
    ...(rect && { rect: { ...element.rect, ...rect } }),
    ...(style && { style: { ...element.style, ...style } }),
    ...(props && { props: { ...element.props, ...props } }),
  }
}

/** Maps a list, and returns the list itself when every item stays, so that unchanged branches are shared. */
export function mapShared<Item>(items: Item[], change: (item: Item) => Item): Item[] {
  const changed = items.map(change)
  return changed.every((item, index) => item === items[index]) ? items : changed
}

export function withChildren(element: VisualUIElement, children: VisualUIElement[]): VisualUIElement {
  return children === element.children ? element : { ...element, children }
}
