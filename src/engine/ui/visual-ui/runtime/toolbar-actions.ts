import { INTERNAL_SYSTEM_SLOT } from '@engine/types/system-slots'
import type { VisualUIHost, VisualUIToolbarAction } from '@engine/types/visual-ui-runtime'
import { quickLoadWithNotice, quickSaveWithNotice } from './archive-operations'
import { log } from './log'

/** Resolves with "empty" when a quick load finds no quick save. An action that opens a screen lasts until it closes. */
export async function runVisualUIToolbarAction(
  action: VisualUIToolbarAction,
  host: VisualUIHost,
): Promise<'done' | 'empty'> {
  if (action === 'quickLoad') return (await quickLoadWithNotice(host)) ? 'done' : 'empty'
  await run(action, host)
  return 'done'
}

function run(action: Exclude<VisualUIToolbarAction, 'quickLoad'>, host: VisualUIHost): void | Promise<void> {
  const openModal = (slot: string, payload?: object) => host.invokeSlot(slot, payload, { modal: true })
  switch (action) {
    case 'skip':
      return host.dialogue.toggleSkipMode()
    case 'jumpToChoice':
      return host.dialogue.skipToNextChoice()
    case 'auto':
      return host.dialogue.toggleAutoMode()
    case 'save':
      return openModal(INTERNAL_SYSTEM_SLOT.Save, { mode: 'save' })
    case 'load':
      return openModal(INTERNAL_SYSTEM_SLOT.Load, { mode: 'load', source: 'game' })
    case 'quickSave':
      return quickSaveWithNotice(host)
    case 'history':
      return openModal(INTERNAL_SYSTEM_SLOT.History)
    case 'settings':
      return openModal(INTERNAL_SYSTEM_SLOT.Settings)
    case 'mute':
      return host.toggleMute ? host.toggleMute() : log.warn('当前宿主不支持静音切换，动作已忽略')
    case 'hide':
      return host.dialogue.hideBox()
  }
}
