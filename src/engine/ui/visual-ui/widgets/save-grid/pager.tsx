/*
 * Draws the controls that change the page of a save grid, in one of three forms: a row of page
 * numbers, a pager built from the design's pagination template, or a plain pair of arrows around a
 * counter. The last two share the same previous and next bindings, so their limits and busy state
 * agree. The current page comes from the shared slot state and changes through its onPage
 * callback. Pages count from 0 in the code and from 1 on screen.
 */
import type { VisualUITemplateActionBinding } from '../../projection/action-button'
import { VisualUISmartTemplateProjection } from '../../projection/projection'
import { visualUIRoleTextAppearance } from '../../styles/text-style'
import { materializeVisualUISubTemplate } from '../../templates/materialize'
import { RoleText } from '../text/role-text'
import { useVisualUIInterfaceTranslator } from '../use-interface-translator'
import type { GridDesign } from './card'
import { pad2 } from './formats'
import type { SaveSlots } from './use-save-slots'

interface Props {
  design: GridDesign
  state: SaveSlots
}

export function SaveGridPager({ design, state }: Props) {
  // Called before the early return, so that the hook order stays the same when the pagination
  // style changes.
  const translate = useVisualUIInterfaceTranslator(design.services)
  const { totalPages, numberedPages } = design.grid
  if (numberedPages) return <PageNumbers design={design} state={state} />

  const { page, busy, onPage } = state
  // The target must lie between 0 and totalPages - 1. With 2 pages, page 1 asks for target 2 and
  // its next button is disabled.
  const step = (label: string, target: number): VisualUITemplateActionBinding => ({
    label: translate(label),
    className: 'vui-save-pager-step',
    disabled: busy || target < 0 || target >= totalPages,
    onClick: () => onPage(target),
  })
  const previous = step('上一页', page - 1)
  const next = step('下一页', page + 1)

  const template = design.templates.pagination
  if (!template) {
    return (
      <div className="vui-save-pager">
        <SaveGridPagerButton design={design} binding={previous} glyph="‹" />
        <RoleText
          of={design}
          textRole="pager"
          pale
          color="rgba(245,245,240,0.75)"
          text={`${page + 1} / ${totalPages}`}
        />
        <SaveGridPagerButton design={design} binding={next} glyph="›" />
      </div>
    )
  }
  // The template's texts receive the page through these tokens, and its elements receive the
  // clicks through the action names below.
  const tokens = { 'pagination.current': String(page + 1), 'pagination.total': String(totalPages) }
  return (
    <div className="vui-save-pager-template" style={template.canvas}>
      <VisualUISmartTemplateProjection
        canvas={template.canvas}
        elements={materializeVisualUISubTemplate(template.elements, { tokens })}
        renderTemplateElement={design.renderTemplateElement}
        actions={{ 'pagination-previous': previous, 'pagination-next': next }}
      />
    </div>
  )
}

function SaveGridPagerButton(props: { design: GridDesign; binding: VisualUITemplateActionBinding; glyph: string }) {
  const { design, glyph } = props
  const { label, disabled, onClick } = props.binding
  const color = disabled ? 'rgba(200,215,230,0.25)' : 'rgba(220,232,242,0.85)'
  // Without a text appearance for the pagerArrow role the bare glyph is drawn, so its colour is
  // left to the style sheet and the computed one goes unused.
  const isPainted = visualUIRoleTextAppearance(design.el.props, 'pagerArrow') !== undefined
  return (
    <button type="button" className="vui-save-pager-button" aria-label={label} disabled={disabled} onClick={onClick}>
      {isPainted ? <RoleText of={design} textRole="pagerArrow" pale color={color} text={glyph} /> : glyph}
    </button>
  )
}

/**
 * While busy the buttons are disabled. In a grid that is not interactive they keep their normal
 * look but have no click handler.
 */
function PageNumbers({ design, state }: Props) {
  const pages = Array.from({ length: design.grid.totalPages }, (_, page) => page)
  return (
    <div className="vui-save-pager vui-save-pages" data-visual-ui-save-pages="">
      {pages.map((page) => (
        <button
          key={page}
          type="button"
          className="vui-save-pager-button"
          aria-label={String(page + 1)}
          aria-current={page === state.page ? 'page' : undefined}
          disabled={state.busy}
          onClick={state.interactive ? () => state.onPage(page) : undefined}
        >
          {pad2(page + 1)}
        </button>
      ))}
    </div>
  )
}
