/*
 * Draws the inside of one save slot, either from a card template or in a built-in look. The design
 * shared by the grid supplies the settings and renderers, while the slot's own values arrive as
 * separate props. The templated path fills the template with those values and wraps the summary
 * text in a box that controls its overflow. The built-in path shows a thumbnail with a number
 * badge and an optional footer, or a short note for an empty slot.
 */
import type { VisualUIElement } from '@engine/types/visual-ui'
import { memo, type ReactNode } from 'react'
import { usePageLook } from '../../contexts'
import { VisualUISmartTemplateProjection } from '../../projection/projection'
import { Picture } from '../controls'
import { RoleText } from '../text/role-text'
import { useVisualUIInterfaceTranslator } from '../use-interface-translator'
import type { ControlProps, WidgetProps } from '../widget'
import { pad2 } from './formats'
import type { SaveGrid } from './read-save-grid'
import type { SlotContent } from './slots'
import { type CardTemplate, fillCard, type SaveGridTemplates } from './templates'

/** What all parts of one grid are drawn with. It keeps its identity while the element does. */
export interface GridDesign extends ControlProps, Pick<WidgetProps, 'renderTemplateElement'> {
  grid: SaveGrid
  templates: SaveGridTemplates
}

/**
 * The slot's fields are spread into the props rather than passed as one object, so `memo` compares
 * them one by one. A new slot object with equal values does not redraw the card.
 */
interface Props extends SlotContent {
  design: GridDesign
  template: CardTemplate | undefined
  /** The card's place in the grid. */
  index: number
}

export const SlotCard = memo(function SlotCard({ design, template, index, ...slot }: Props) {
  const look = usePageLook()
  if (!template) return <BuiltInCard design={design} slot={slot} />

  const { wrapsText, scrollsTextOnHover } = design.grid
  // Wraps only the element with the role `slot-text` and returns undefined for other roles.
  function boxSummary(role: string | null, _element: VisualUIElement, node: ReactNode) {
    if (role !== 'slot-text') return undefined
    // Without wrapping the text gets the single-line class, whatever the hover setting says. With
    // wrapping, scrolling on hover adds its own class, and otherwise no extra class is set.
    const overflow = wrapsText ? (scrollsTextOnHover ? 'vui-save-text-scrolling' : '') : 'vui-save-text-line'
    return (
      <div className={`vui-fill ${overflow}`} data-visual-ui-save-slot-text="">
        {node}
      </div>
    )
  }
  return (
    <VisualUISmartTemplateProjection
      canvas={template.canvas}
      elements={fillCard(template, slot, look)}
      itemIndex={index}
      renderTemplateElement={design.renderTemplateElement}
      renderRole={boxSummary}
    />
  )
})

function BuiltInCard({ design, slot }: { design: GridDesign; slot: SlotContent }) {
  const translate = useVisualUIInterfaceTranslator(design.services)
  const { showTime, showText } = design.grid
  // An empty slot ends here, so the number, time and text below are only drawn for occupied ones.
  if (!slot.occupied) {
    return (
      <span className="vui-save-empty">
        <RoleText of={design} textRole="empty" pale color="rgba(245,245,240,0.25)" text={translate('空')} />
      </span>
    )
  }
  // The footer disappears when both time and text are switched off. When text is on but blank, a
  // non-breaking space stands in, so the line still has content.
  return (
    <>
      <span className="vui-save-thumbnail">
        <Picture src={slot.image} />
        <span className="vui-save-badge">
          <RoleText of={design} textRole="slotNumber" color="#eaf1f7" text={`#${pad2(slot.id)}`} />
        </span>
      </span>
      {(showTime || showText) && (
        <span className="vui-save-footer vui-save-text-line">
          {showTime && <RoleText of={design} textRole="time" pale color="rgba(245,245,240,0.85)" text={slot.time} />}
          {showText && (
            <RoleText
              of={design}
              textRole="description"
              pale
              color="rgba(245,245,240,0.5)"
              text={slot.text || '\u00a0'}
            />
          )}
        </span>
      )}
    </>
  )
}
