import { dropAbsent } from '@engine/base/records'
import type { VisualUIElement, VisualUIProps } from '@engine/types/visual-ui'
import { createVisualUIElement } from '../elements/create-element'
import type { TemplateCanvas, TemplatePart } from './trees/part'

export interface TemplateDefinition<Kind extends string> {
  readonly kind: Kind
  /** The name of the kind's containers. */
  readonly label: string
  readonly canvas: TemplateCanvas
}

/** An element with fresh ids that shares no record with the part. The type's default style and props are not kept. */
export function createTemplateElement({ role, ...part }: TemplatePart, roleProp: string): VisualUIElement {
  return {
    ...createVisualUIElement(part.type, 0, 0),
    ...dropAbsent({ ...part, props: { ...part.props, [roleProp]: role ?? undefined } }),
  }
}

interface ContainerContent {
  label: string
  canvas: TemplateCanvas
  markers: VisualUIProps
  children: VisualUIElement[]
}

export function createTemplateContainer({ label, canvas, markers, children }: ContainerContent): VisualUIElement {
  return {
    ...createVisualUIElement('group', 0, 0),
    name: label,
    rect: { x: 0, y: 0, w: canvas.width, h: canvas.height },
    props: markers,
    children,
  }
}

/** The id of a container that a theme added to a page, by which it is told from one that the page's author made. */
export function defaultTemplateContainerId(owner: VisualUIElement, kind: string): string {
  return `${owner.id}-${kind}`
}

export function findTemplateContainer(owner: VisualUIElement, kindProp: string, kind: string): VisualUIElement | null {
  return owner.children?.find((child) => child.type === 'group' && child.props?.[kindProp] === kind) ?? null
}
