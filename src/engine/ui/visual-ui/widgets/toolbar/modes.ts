import type { VisualUIRuntimeServices, VisualUIToolbarAction } from '@engine/types/visual-ui-runtime'

type ToolbarModes = ReturnType<VisualUIRuntimeServices['useToolbarModes']>

/** Whether the mode that an action toggles is on. Undefined for an action that toggles none. */
export function modeOf(action: VisualUIToolbarAction | undefined, modes: ToolbarModes): boolean | undefined {
  if (action === 'skip' || action === 'auto') return modes[action]
  return action === 'mute' ? modes.muted : undefined
}
