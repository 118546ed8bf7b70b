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
