import { type EngineSDKContext, Extension, extension, INTERNAL_SYSTEM_SLOT } from '@qev-studio/sdk'
import { SAVE_SCREEN_ID, SaveScreenView, type SaveScreenViewProps } from '../unopened-views/views'
import { registerQuickActions } from './quick-save'

/** What the Save and Load slots are opened with. */
type OpenPayload = Readonly<Record<string, unknown>> | undefined

/** With `reuseSnapshot` the opener has cached the game's picture itself, and also drops it. */
const ownsSnapshot = (payload: OpenPayload) => payload?.reuseSnapshot !== true
const needsCapture = (payload: OpenPayload) => ownsSnapshot(payload) && payload?.mode !== 'load'

@extension({
  id: SAVE_SCREEN_ID,
  label: '存档画面',
  exposeUI: false,
  autonomous: true,
  supportsSlot: [INTERNAL_SYSTEM_SLOT.Save, INTERNAL_SYSTEM_SLOT.Load],
})
export class SaveScreen extends Extension<OpenPayload> {
  static override onRegister(context: EngineSDKContext): void {
    context.archive.preloadSlots()
    registerQuickActions(context)
  }

  override onInit(): void {
    // The capture logs its own failures and never rejects.
    if (needsCapture(this.data)) void this.context.archive.cacheGameSnapshot()
  }

  override onClose(): void {
    if (ownsSnapshot(this.data)) this.context.archive.clearGameSnapshot()
  }

  override render() {
    const props: SaveScreenViewProps = {
      mode: this.data?.mode === 'load' ? 'load' : 'save',
      source: this.data?.source === 'title' ? 'title' : 'game',
    }
    return { component: SaveScreenView, props }
  }
}
