/*
 * Binds a quick save to F5 and a quick load to F9 through the engine's input system, in the
 * `dialogue` and `paragraph` channels.
 */
import { createLogger } from '@engine/base/log'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import { DEFAULT_SHELL_EXTENSION_ID } from '@engine/types/extension'

const log = createLogger('[save-screen]')

/** The ids are the default shell's, so that keys bound to them by an author or a player stay valid under it. */
export function registerQuickSaveKeys(engine: QEVEngine): void {
  const input = engine.getSubSystem(QEVEngineSubSystem.DeviceInputSystem)
  const archive = engine.getSubSystem(QEVEngineSubSystem.ArchiveSystem)

  function register(name: string, label: string, key: string, act: () => void): void {
    const id = `${DEFAULT_SHELL_EXTENSION_ID}.${name}`
    input.registerAction({ id, label, default_keys: [key], channels: ['dialogue', 'paragraph'], multi_bind: true })
    input.onAction(id, engine, (event) => {
      // A held key keeps sending events marked `repeat`. Dropping them makes one press one action;
      // events from other devices pass.
      if (!(event instanceof KeyboardEvent && event.repeat)) act()
    })
  }

  register('quick-save', '快速存档', 'F5', () => {
    // Nothing awaits this promise, so a failure is logged here instead of becoming an unhandled
    // rejection.
    archive.quickSave().catch((error: unknown) => log.error('quickSave failed', error))
  })
  register('quick-load', '快速读档', 'F9', () => {
    archive.quickLoad().catch((error: unknown) => log.error('quickLoad failed', error))
  })
}
