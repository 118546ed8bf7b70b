import type { VisualUIElement, VisualUIProps, VisualUIRect, VisualUIStyle } from '@engine/types/visual-ui'

/**
 * One element of a default tree, as data without ids. Stored templates count as untouched only while they equal these
 * values, down to the blanks inside a colour, so no value may be tidied.
 *
 * A style key whose value is `undefined` is left out of the built element. It tells the upgrade that the generator
 * owns the key although this appearance does not set it.
 */
export interface TemplatePart extends Pick<VisualUIElement, 'events' | 'hidden'> {
  type: 'rect' | 'text' | 'image' | 'button' | 'cg-album' | 'tabs'
  name: string
  role: string | null
  rect: VisualUIRect
  style: VisualUIStyle
  props: VisualUIProps
}

export interface TemplateCanvas {
  readonly width: number
  readonly height: number
}

export type RectRow = readonly [x: number, y: number, w: number, h: number]

export function rectOf([x, y, w, h]: RectRow): VisualUIRect {
  return { x, y, w, h }
}

/** One row of a tree's table. The part is fully opaque. */
export function part(
  type: TemplatePart['type'],
  name: string,
  role: string | null,
  rect: RectRow,
  style: VisualUIStyle,
  props: VisualUIProps = {},
): TemplatePart {
  return { type, name, role, rect: rectOf(rect), style: { ...style, opacity: 100 }, props }
}

export function textPart(name: string, role: string, rect: RectRow, text: string, style: VisualUIStyle): TemplatePart {
  return part('text', name, role, rect, style, { text })
}

export function buttonPart(
  name: string,
  role: string | null,
  rect: RectRow,
  text: string,
  style: VisualUIStyle,
  props?: VisualUIProps,
): TemplatePart {
  return part('button', name, role, rect, style, { text, ...props })
}

export function hiddenWhen(hidden: boolean, shown: TemplatePart): TemplatePart {
  return hidden ? { ...shown, hidden } : shown
}

export function partWithRole(parts: readonly TemplatePart[], role: string | null): TemplatePart | undefined {
  return role === null ? undefined : parts.find((candidate) => candidate.role === role)
}
