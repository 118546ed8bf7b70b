import { ownValue } from '@engine/base/records'
import { readStrictNumber, readText } from '@engine/content/read'
import type { VisualUIElement } from '@engine/types/visual-ui'
import { type CSSProperties, type ReactNode, useId } from 'react'
import { type InlineStyle, px } from '../../text/paint/css-values'
import { visualUISubTemplateRole } from '../document/template-markers'
import { VisualUITemplateList } from '../presence/template-list'
import { VisualUITemplateMotion } from '../presence/template-motion'
import type { TemplateCanvas } from '../templates/trees/part'
import { isImageButton, TemplateActionButton, type VisualUITemplateActionBinding } from './action-button'
import { visualUISmartTemplateProjectionKeys } from './keys'
import { visualUISmartTemplateElementStyle } from './placement'
import { attributeSelector, ScopedCss } from './scoped-css'
import type { RoleReader } from './scrollbar-geometry'
import { useTemplateInstance } from './shared-sheets'
import './projection.css'

export interface VisualUISmartTemplateProjectionProps {
  canvas: TemplateCanvas
  /** Already filled with the item's data. */
  elements: readonly VisualUIElement[]
  /** Staggers the motion of the elements. */
  itemIndex?: number
  renderTemplateElement(element: VisualUIElement): ReactNode
  /** For a family of templates that keeps its roles under a marker of its own. */
  roleOf?: RoleReader
  /** Laid over the percent placement of an element that is not bound. A binding has its own `style`. */
  placeElement?(element: VisualUIElement): CSSProperties | undefined
  /** Bindings by role. */
  actions?: Readonly<Record<string, VisualUITemplateActionBinding | undefined>>
  /** Asked before `actions`. */
  actionForElement?(element: VisualUIElement, role: string | null): VisualUITemplateActionBinding | undefined
  /** Replaces an element's content. Undefined leaves it as it is. */
  renderRole?(role: string | null, element: VisualUIElement, defaultNode: ReactNode): ReactNode
  /** Roles whose elements take the pointer although they are not bound. */
  interactiveRoles?: ReadonlySet<string>
}

/** Draws a template's elements over the nearest positioned box, and makes buttons of the bound ones. */
export function VisualUISmartTemplateProjection(props: VisualUISmartTemplateProjectionProps) {
  const instance = useId()
  const keys = visualUISmartTemplateProjectionKeys(props.elements, props.roleOf)
  return (
    <VisualUITemplateList index={props.itemIndex}>
      {props.elements.map((element, index) =>
        element.hidden ? null : (
          <ProjectedElement key={keys[index]} element={element} ownInstance={instance} projection={props} />
        ),
      )}
    </VisualUITemplateList>
  )
}

interface ElementProps {
  element: VisualUIElement
  ownInstance: string
  projection: VisualUISmartTemplateProjectionProps
}

function ProjectedElement({ element, ownInstance, projection }: ElementProps) {
  const instance = useTemplateInstance(element, ownInstance)
  const {
    canvas,
    roleOf = visualUISubTemplateRole,
    actions = {},
    actionForElement,
    renderRole,
    interactiveRoles,
  } = projection
  const role = roleOf(element) ?? null
  const binding = actionForElement?.(element, role) ?? (role === null ? undefined : ownValue(actions, role))
  const defaultNode = projection.renderTemplateElement(element)
  const replacement = renderRole?.(role, element, defaultNode)

  if (binding) {
    const isTextButton = element.type === 'button' && !isImageButton(element)
    return (
      <TemplateActionButton element={element} canvas={canvas} instance={instance} binding={binding}>
        {replacement ?? (isTextButton ? <span>{readText(element.props?.text)}</span> : defaultNode)}
      </TemplateActionButton>
    )
  }

  const scope =
    attributeSelector('data-visual-ui-template-instance', instance) +
    attributeSelector('data-visual-ui-template-element', element.id)
  const pointerEvents = role !== null && interactiveRoles?.has(role) ? 'auto' : 'none'
  return (
    <>
      <ScopedCss element={element} scope={scope} />
      <div
        data-visual-ui-template-instance={instance}
        data-visual-ui-template-element={element.id}
        data-visual-ui-template-role={role ?? undefined}
        className={element.type === 'rect' ? 'vui-template-rect' : undefined}
        style={{
          ...(element.type === 'rect' && cornersOf(element)),
          ...visualUISmartTemplateElementStyle(element, canvas),
          ...projection.placeElement?.(element),
          cursor: 'default',
          pointerEvents,
        }}
      >
        <VisualUITemplateMotion element={element}>{replacement ?? defaultNode}</VisualUITemplateMotion>
      </div>
    </>
  )
}

/** Not as a plain radius, which would overrule the custom CSS. */
function cornersOf({ style }: VisualUIElement): InlineStyle {
  return { '--vui-template-radius': px(readStrictNumber(style?.radius, 0, 0)) }
}
