import type { VisualUIDocument } from '@engine/types/visual-ui'
import type { VisualUIRuntimeServices } from '@engine/types/visual-ui-runtime'

/** The screen presents a choice of the running story. */
export function isRuntimeChoiceInvocation(services: VisualUIRuntimeServices): boolean {
  return services.mode === 'runtime' && Object.hasOwn(services.invocationProps, 'choices')
}

export function isHudPassthroughDocument(document: VisualUIDocument): boolean {
  return document.container?.pointerEventsPassthrough === true
}

/** Whether the pointer reaches what lies below the screen's empty parts. A choice leaves the toolbar usable. */
export function letsPointerThrough(
  document: VisualUIDocument,
  services: VisualUIRuntimeServices,
  requested = false,
): boolean {
  if (services.mode !== 'runtime') return false
  return requested || isRuntimeChoiceInvocation(services) || isHudPassthroughDocument(document)
}
