/*
 * Connects extensions to the engine's input actions: they register actions, listen to them and
 * list them with their keys. Ids carry the ownership, since `describe` derives the source and the
 * extension from the id alone.
 */
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import type { InputAction } from '@engine/types/input'
import type { InputActionInfo, InputAPI } from '../../../sdk/api/input'
import { bindShortcutGlobal } from '../services/shortcut-dispatcher'

export function createInputAPI(engine: QEVEngine): InputAPI {
  const input = engine.getSubSystem(QEVEngineSubSystem.DeviceInputSystem)

  function describe({ id, label, default_keys }: InputAction): InputActionInfo {
    const action = { id, label, defaultKeys: [...default_keys], activeKeys: input.getActiveKeysForAction(id) }
    if (id.startsWith('internal.')) return { ...action, source: 'engine' }
    // The id "my.ext.jump" has its last dot at 6 and gives the extension "my.ext". Without a dot,
    // or with only a leading one, `extensionId` is left out.
    const lastDot = id.lastIndexOf('.')
    return { ...action, source: 'extension', ...(lastDot > 0 && { extensionId: id.slice(0, lastDot) }) }
  }

  return {
    bindShortcut: bindShortcutGlobal,
    // An author's program is not type-checked, and one action without keys would fail `listActions` for everyone.
    registerAction: ({ id, label, defaultKeys = [] }) =>
      input.registerAction({
        id,
        channels: ['dialogue', 'paragraph'],
        label,
        default_keys: defaultKeys,
        multi_bind: true,
      }),
    unregisterAction: (id) => input.unregisterAction(id),
    onAction(id, handler) {
      // A new owner for each call keeps two subscriptions of one handler apart; removal must pass
      // the same object.
      const owner = { __extensionActionSentinel: true }
      input.onAction(id, owner, handler)
      return () => input.offAction(id, owner, handler)
    },
    listActions: () => input.listActions().map(describe),
    getActiveKeys: (id) => input.getActiveKeysForAction(id),
  }
}
