import { dropAbsent } from '@engine/base/records'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import { UI_EXTENSION_HOST_KEY, type UIHostContainerOptions } from '@engine/types/extension'
import { makeVisualUIBinding } from '@engine/ui/visual-ui/document/names'
import type { ShowOptions, SystemAPI, UIAPI, VisualUIAPI } from '../../../sdk/api/screens'

// The hosts are registered after the context is made, so each call looks its host up.

function containerOptionsOf({ size, position, interactable, pointerEventsPassthrough }: ShowOptions) {
  return dropAbsent<UIHostContainerOptions>({
    layer: 'topmost',
    size,
    position,
    interactable,
    pointerEventsPassthrough,
  })
}

export function createUIAPI(engine: QEVEngine): UIAPI {
  const ui = engine.getSubSystem(QEVEngineSubSystem.UISystem)
  const host = () => engine.getExtension(UI_EXTENSION_HOST_KEY)
  return {
    async show(id, props, options = {}) {
      await host()?.open(id, props ?? {}, containerOptionsOf(options), options.modal === true)
    },
    hide: async (id) => host()?.close(id) ?? ui.closeUI(id, true),
    hideAll: () => ui.closeAllContainers(),
    isVisible: (id) => ui.getUIContainer(id) !== undefined,
  }
}

export function createVisualUIAPI(engine: QEVEngine): VisualUIAPI {
  const host = () => engine.getExtension(UI_EXTENSION_HOST_KEY)
  return {
    async open(name, options = {}) {
      const screens = host()
      if (!screens) throw new Error('[sdk] 当前 UI host 不支持可视化界面')
      const openOptions = dropAbsent({ waitForClose: false, closeOnContextMenu: options.closeOnContextMenu })
      await screens.openVisualUI(
        makeVisualUIBinding(name),
        {},
        containerOptionsOf(options),
        options.modal === true,
        openOptions,
      )
      const handle = screens.getVisualUIHandle(name)
      if (!handle) throw new Error(`[sdk] 可视化界面 "${name}" 打开后未取到句柄`)
      return handle
    },
    attach: (name) => host()?.getVisualUIHandle(name) ?? null,
    onBeforeOpen: (name, listener) => host()?.onVisualUIBeforeOpen(name, listener) ?? (() => {}),
    onOpen: (name, listener) => host()?.onVisualUIOpen(name, listener) ?? (() => {}),
  }
}

export function createSystemAPI(engine: QEVEngine): SystemAPI {
  const host = () => engine.getInternalSystemSlotHost()
  return {
    invoke: (slot, payload, options) =>
      host().invoke(slot, payload, options && { modal: options.modal, containerOptions: options.containerOptions }),
    close: (slot) => host().close(slot),
    getBinding: (slot) => host().getBinding(slot),
    listSlots: () => host().listSlots(),
  }
}
