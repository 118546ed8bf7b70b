/*
 * Builds one cell of the save grid: a button that covers the card and, for an occupied slot under
 * management, a delete control beside it. The grid's state decides whether the cell can be
 * activated and supplies the handlers for holding and deleting. The card and a templated delete
 * control are both projected from the same slot template.
 */
import { clickOnceByKey } from '../../keyboard-controls'
import type { VisualUITemplateActionBinding } from '../../projection/action-button'
import { VisualUISmartTemplateProjection } from '../../projection/projection'
import { resolveVisualUIOpacity } from '../../styles/element-style'
import { materializeVisualUISubTemplate } from '../../templates/materialize'
import type { InterfaceTranslator } from '../use-interface-translator'
import { type GridDesign, SlotCard } from './card'
import { cardHoverHandlers } from './hover'
import { type SaveSlot, SLOT_ID_ATTRIBUTE, saveSlotLabel } from './slots'
import { slotTokens } from './templates'
import type { DeleteControl, SaveSlots } from './use-save-slots'

interface Props {
  slot: SaveSlot
  index: number
  design: GridDesign
  state: SaveSlots
  translate: InterfaceTranslator
}

export function SlotCell({ slot, index, design, state, translate }: Props) {
  const { grid, templates } = design
  // `isLatest` and `action` are taken out so that the memoised card does not receive them, and a
  // change in either alone leaves it as it is. The wrapper and the label still read them from the
  // slot.
  const { isLatest, action, ...content } = slot
  const { id, occupied } = slot
  const template = occupied ? templates.occupied : templates.empty
  // An empty slot can be activated only in save mode, as there is nothing in it to load. An
  // occupied one can be activated in any mode, but not while the state is busy or not interactive.
  const clickable = state.interactive && !state.busy && (grid.mode === 'save' || occupied)
  const classes = [
    'vui-save-cell',
    template ? 'vui-save-cell-templated' : !occupied && 'vui-save-cell-empty',
    occupied && state.interactive && 'vui-save-cell-preview',
    clickable && 'vui-save-cell-interactive',
  ]
  // The outer element is a plain div because the delete button must be a sibling of the activation
  // button: buttons may not be nested in HTML. The slot id attribute sits here, on the whole cell.
  // Vertical panning by touch stays possible until this slot is the held one.
  return (
    <div
      className={classes.filter(Boolean).join(' ')}
      style={{ borderRadius: grid.radius, touchAction: state.heldSlot === id ? 'none' : 'pan-y' }}
      data-visual-ui-save-latest={isLatest || undefined}
      {...{ [SLOT_ID_ATTRIBUTE]: id }}
      {...state.management?.slotProps(id, occupied)}
      {...cardHoverHandlers(grid)}
    >
      <button
        type="button"
        className="vui-save-activation"
        aria-label={saveSlotLabel(slot, translate)}
        aria-busy={state.working || undefined}
        disabled={!clickable}
        onKeyDown={clickOnceByKey}
        onClick={() => state.onActivate(id)}
      >
        <SlotCard {...content} design={design} template={template} index={index} />
      </button>
      {occupied && grid.allowManagement && <DeleteButton {...{ slot, index, design, state }} />}
    </div>
  )
}

/**
 * Chooses between the template's own delete element and the fallback button. Without either a
 * template element or a control, nothing is drawn.
 */
function DeleteButton({ slot, index, design, state }: Omit<Props, 'translate'>) {
  const control = state.management?.deleteControl(slot.id)
  const template = design.templates.occupied
  if (!template?.deleteElement) return control && <FallbackDeleteButton {...control} />
  // Only the editor shows the element without an action.
  if (!control && state.interactive) return null

  const { canvas, deleteElement } = template
  // The element's opacity is handed over as a custom property and the inline `opacity` is left
  // unset, because an inline value would override the style sheet's rules. Without a control the
  // binding is undefined, and the element is drawn with no action.
  const binding: VisualUITemplateActionBinding | undefined = control && {
    ...control,
    className: 'vui-save-delete',
    style: { opacity: undefined, '--vui-save-delete-opacity': resolveVisualUIOpacity(deleteElement.style ?? {}) },
  }
  // Projects the delete element alone, on the full canvas of the card, so it keeps the position it
  // has in the template.
  return (
    <div className="vui-save-delete-layer">
      <VisualUISmartTemplateProjection
        canvas={canvas}
        elements={materializeVisualUISubTemplate([deleteElement], { tokens: slotTokens(slot) })}
        itemIndex={index}
        renderTemplateElement={design.renderTemplateElement}
        actionForElement={() => binding}
      />
    </div>
  )
}

/** For a slot whose look brings no delete button. */
export function FallbackDeleteButton({ label, ...control }: DeleteControl) {
  // The label is taken out of the control to become the accessible name, since the visible × says
  // little to a screen reader. The remaining properties go onto the button unchanged.
  return (
    <button type="button" className="vui-save-delete vui-save-delete-fallback" aria-label={label} {...control}>
      ×
    </button>
  )
}
