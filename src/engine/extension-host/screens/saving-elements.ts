import { readOneOf, readRecord } from '@engine/content/read'
import type { VisualUIDocument, VisualUIElement } from '@engine/types/visual-ui'
import type { VisualUIGridMode } from '@engine/types/visual-ui-runtime'

const SAVING_ACTIONS: readonly unknown[] = ['archive.save', 'archive.quickSave']

/** Whether the player can save on the document itself, without opening another. */
export function visualUIDocumentCanSave(
  { elements }: Pick<VisualUIDocument, 'elements'>,
  gridMode: VisualUIGridMode,
): boolean {
  function canSave({ type, props = {}, events = {}, children = [] }: VisualUIElement): boolean {
    // Whatever a grid's cards hold acts as the grid does.
    if (type === 'save-grid') return readOneOf(props.mode, ['save', 'load'], gridMode) === 'save'
    if (type === 'toolbar' || props.toolbarAction === 'quickSave') return true
    return SAVING_ACTIONS.includes(readRecord(events.onClick).type) || children.some(canSave)
  }
  return elements.some(canSave)
}
