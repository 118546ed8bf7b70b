import { type EngineSDKContext, Extension, extension, INTERNAL_SYSTEM_SLOT } from '@qev-studio/sdk'
import { documentName } from '../documents'
import { SETTINGS_SCREEN_ID, SettingsScreenView } from '../unopened-views/views'
import { resetSettings } from './reset-settings'

/** Reference ids of the full-screen row. A project's replacement for the document may lack any of them. */
export const FULLSCREEN_ROW = ['display-card', 'display-title', 'display-label', 'display-switch']
/** The sign that some themes put beside that row. */
const FULLSCREEN_SYMBOL = 'display-symbol'
export const RESET_BUTTON = 'reset-btn'

@extension({ id: SETTINGS_SCREEN_ID, label: '设置画面', exposeUI: false, supportsSlot: INTERNAL_SYSTEM_SLOT.Settings })
export class SettingsScreen extends Extension {
  static override onRegister({ visualUI, game, config }: EngineSDKContext): void {
    visualUI.onOpen(documentName('settings-screen'), (page) => {
      if (!game.window.canFullscreen()) {
        for (const refId of [...FULLSCREEN_ROW, FULLSCREEN_SYMBOL]) page.get(refId)?.setHidden(true)
      }
      // The built-in button has a reset action too. A running reset is shared, so one click still resets once.
      page.get(RESET_BUTTON)?.on('click', () => resetSettings(config))
    })
  }

  override render() {
    return { component: SettingsScreenView, props: {} }
  }
}
