import type { VisualUIElement } from '@engine/types/visual-ui'
import type { CSSProperties, ReactNode } from 'react'
import type { VisualUITemplateActionBinding } from '../../projection/action-button'
import { VisualUISmartTemplateProjection } from '../../projection/projection'
import type { VisualUISubTemplate } from '../../style-preset/containers'
import { MONOSPACE_FONT } from '../../styles/font-stacks'
import { materializeVisualUISubTemplate } from '../../templates/materialize'
import { RoleText } from '../text/role-text'
import { useVisualUIInterfaceTranslator } from '../use-interface-translator'
import type { ControlProps } from '../widget'
import { musicAccentWithAlpha } from './accent'
import './gallery.css'

const COUNTER_STYLE: CSSProperties = {
  minWidth: 64,
  fontFamily: MONOSPACE_FONT,
  fontSize: 12,
  letterSpacing: 3,
  textAlign: 'center',
}

interface Props {
  /** The gallery, which may paint the roles "pager" and "pagerArrow". */
  of: ControlProps
  /** From 0, and in range: the pager does not clamp it. */
  page: number
  totalPages: number
  onChange(page: number): void
  accentColor: string
  /** Shows the pager of a single page too. */
  showSinglePage?: boolean
  /** A button for each page, in place of the arrows. */
  presentation?: 'numbers'
  /** The author's pager, in place of the built-in one. */
  template?: VisualUISubTemplate
  renderTemplateElement(el: VisualUIElement): ReactNode
}

/** Switches between the pages of a gallery. */
export function GalleryPager(props: Props) {
  const { of, page, totalPages, onChange, template, renderTemplateElement } = props
  const translate = useVisualUIInterfaceTranslator(of.services)
  if (totalPages <= 1 && !props.showSinglePage) return null
  if (props.presentation === 'numbers') return <PageNumbers {...props} />

  const step = (label: string, target: number): VisualUITemplateActionBinding => ({
    label: translate(label),
    disabled: target < 0 || target >= totalPages,
    onClick: () => onChange(target),
  })
  const previous = step('上一页', page - 1)
  const next = step('下一页', page + 1)

  if (template) {
    const tokens = { 'pagination.current': String(page + 1), 'pagination.total': String(totalPages) }
    return (
      <div className="vui-gallery-pager-template" style={template.canvas}>
        <VisualUISmartTemplateProjection
          canvas={template.canvas}
          elements={materializeVisualUISubTemplate(template.elements, { tokens })}
          renderTemplateElement={renderTemplateElement}
          actions={{ 'pagination-previous': previous, 'pagination-next': next }}
        />
      </div>
    )
  }
  return (
    <div className="vui-gallery-pager">
      <ArrowButton {...props} binding={previous} glyph="←" />
      <RoleText
        of={of}
        textRole="pager"
        pale
        color="rgba(222,226,213,0.66)"
        style={COUNTER_STYLE}
        text={`${pageNumber(page + 1)} / ${pageNumber(totalPages)}`}
      />
      <ArrowButton {...props} binding={next} glyph="→" />
    </div>
  )
}

function ArrowButton({
  of,
  accentColor,
  binding,
  glyph,
}: Props & { binding: VisualUITemplateActionBinding; glyph: string }) {
  const { label, disabled, onClick } = binding
  return (
    <button
      type="button"
      className="vui-gallery-pager-arrow"
      aria-label={label}
      disabled={disabled}
      onClick={onClick}
      style={disabled ? undefined : { borderColor: musicAccentWithAlpha(accentColor, 0.4) }}
    >
      <RoleText of={of} textRole="pagerArrow" color={disabled ? 'rgba(210,215,200,0.2)' : accentColor} text={glyph} />
    </button>
  )
}

function PageNumbers({ page, totalPages, onChange }: Props) {
  return (
    <div className="vui-gallery-pages" data-visual-ui-gallery-pages="">
      {Array.from({ length: totalPages }, (_, target) => (
        <button
          // biome-ignore lint/suspicious/noArrayIndexKey: a page is its number.
          key={target}
          type="button"
          className="vui-gallery-page"
          aria-current={target === page ? 'page' : undefined}
          onClick={() => onChange(target)}
        >
          {pageNumber(target + 1)}
        </button>
      ))}
    </div>
  )
}

function pageNumber(number: number): string {
  return String(number).padStart(2, '0')
}
