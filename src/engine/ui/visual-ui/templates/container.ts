import { dropAbsent } from '@engine/base/records'
import type { VisualUIElement, VisualUIProps } from '@engine/types/visual-ui'
import { createVisualUISelectorId } from '../document/selector-id'
import { createVisualUIElementId } from '../elements/element-id'
import type { TemplateCanvas, TemplatePart } from './trees/part'

export interface TemplateDefinition<Kind extends string> {
  readonly kind: Kind
  /** The name of the kind's containers. */
  readonly label: string
  readonly canvas: TemplateCanvas
}

/** A template sets every field that the element catalogue has defaults for, so only the identity is made here. */
function newElement(type: string): Pick<VisualUIElement, 'id' | 'selectorId' | 'type' | 'anchor' | 'events'> {
  return { id: createVisualUIElementId(type), selectorId: createVisualUISelectorId(), type, anchor: 'c', events: {} }
}

/** An element with fresh ids that shares no record with the part. */
export function createTemplateElement({ role, ...part }: TemplatePart, roleProp: string): VisualUIElement {
  return {
    ...newElement(part.type),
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
    ...newElement('group'),
    name: label,
    rect: { x: 0, y: 0, w: canvas.width, h: canvas.height },
    style: { opacity: 100 },
    props: markers,
    children,
  }
}

export function findTemplateContainer(owner: VisualUIElement, kindProp: string, kind: string): VisualUIElement | null {
  return owner.children?.find((child) => child.type === 'group' && child.props?.[kindProp] === kind) ?? null
}
