/*
 * Registers a middle-click action that opens the History slot as a modal screen, and supplies the
 * view for that slot. The action id starts with the manifest's id, and registering and listening
 * must use the same one, hence the shared constant.
 */
import { type EngineSDKContext, Extension, extension, INTERNAL_SYSTEM_SLOT } from '@qev-studio/sdk'
import { manifest } from '../manifest'
import { openSystemSlot } from '../system-slots'
import { HISTORY_SCREEN_ID, HistoryScreenView } from '../unopened-views/views'

@extension({
  id: HISTORY_SCREEN_ID,
  label: '历史画面',
  exposeUI: false,
  autonomous: true,
  supportsSlot: INTERNAL_SYSTEM_SLOT.History,
})
export class HistoryScreen extends Extension {
  static override onRegister(context: EngineSDKContext): void {
    const id = `${manifest.id}.open-history`
    context.input.registerAction({ id, label: '呼出历史画面', defaultKeys: ['middleclick'] })
    context.input.onAction(id, () => openSystemSlot(context, { slot: INTERNAL_SYSTEM_SLOT.History, modal: true }))
  }

  override render() {
    return { component: HistoryScreenView, props: {} }
  }
}
