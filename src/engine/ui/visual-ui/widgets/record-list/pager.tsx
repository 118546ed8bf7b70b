/*
 * Draws the controls that move a paged record list between its pages. Both looks share the same
 * two bindings for the previous and next page: without a template they drive plain arrow buttons
 * around a page count, and with one they are attached to the template's elements by role. The page
 * itself is held by the caller, which is told the wanted index through `onPage`.
 */
import type { VisualUIElement } from '@engine/types/visual-ui'
import type { VisualUITemplateActionBinding } from '../../projection/action-button'
import { VisualUISmartTemplateProjection } from '../../projection/projection'
import type { RoleReader } from '../../projection/scrollbar-geometry'
import type { VisualUISubTemplate } from '../../style-preset/containers'
import type { VisualUITemplatePager } from '../../templates/lists/list-values'
import { RoleText } from '../text/role-text'
import { useVisualUIInterfaceTranslator } from '../use-interface-translator'
import type { WidgetProps } from '../widget'
import './record-list.css'

interface Props {
  of: Pick<WidgetProps, 'el' | 'services' | 'renderTemplateElement'>
  template: VisualUISubTemplate | undefined
  roleOf: RoleReader
  fill(element: VisualUIElement, pager: VisualUITemplatePager): VisualUIElement
  /** Counted from 0. */
  page: number
  pageCount: number
  onPage(page: number): void
}

/** Draws nothing for a single page. */
export function RecordPager({ of, template, roleOf, fill, page, pageCount, onPage }: Props) {
  const translate = useVisualUIInterfaceTranslator(of.services)
  // This return has to stay below the translator hook, since hooks must run in the same order on
  // each render, even when the page count drops to one.
  if (pageCount <= 1) return null

  // Builds the binding for one direction. On page 0 of 3 the previous target is -1 and therefore
  // disabled, while the next target is 1 and enabled. On page 2 the next target is 3, which equals
  // the count and is disabled.
  const step = (label: string, target: number): VisualUITemplateActionBinding => ({
    label: translate(label),
    disabled: target < 0 || target >= pageCount,
    onClick: () => onPage(target),
  })
  const previous = step('上一页', page - 1)
  const next = step('下一页', page + 1)
  if (!template) {
    return (
      <div className="vui-records-pager">
        <Arrow of={of} binding={previous} glyph="‹" />
        <RoleText of={of} textRole="pager" pale color="rgba(245,245,247,0.75)" text={`${page + 1} / ${pageCount}`} />
        <Arrow of={of} binding={next} glyph="›" />
      </div>
    )
  }
  // Templates count pages from 1, unlike `page`, so index 0 of 3 is filled in as 1 of 3.
  const pager = { currentPage: page + 1, totalPages: pageCount }
  return (
    <div className="vui-records-pager-template" style={template.canvas}>
      <VisualUISmartTemplateProjection
        canvas={template.canvas}
        elements={template.elements.map((element) => fill(element, pager))}
        roleOf={roleOf}
        renderTemplateElement={of.renderTemplateElement}
        actions={{ 'pagination-previous': previous, 'pagination-next': next }}
      />
    </div>
  )
}

/**
 * The glyph is only decoration for the eye. The translated label gives the button its accessible
 * name, and the paler colour marks the disabled state.
 */
function Arrow({ of, binding, glyph }: Pick<Props, 'of'> & { binding: VisualUITemplateActionBinding; glyph: string }) {
  const { label, disabled, onClick } = binding
  const color = disabled ? 'rgba(200,215,230,0.25)' : 'rgba(220,232,242,0.85)'
  return (
    <button type="button" className="vui-records-arrow" aria-label={label} disabled={disabled} onClick={onClick}>
      <RoleText of={of} textRole="pagerArrow" pale color={color} text={glyph} />
    </button>
  )
}
