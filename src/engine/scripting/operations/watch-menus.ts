import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'

/** Tells at once and at every change whether a menu lies over the story. Returns the remover. */
export function watchMenus(engine: QEVEngine, listener: (isOpen: boolean) => void): () => void {
  const screens = engine.getSubSystem(QEVEngineSubSystem.UISystem)
  let isOpen = screens.hasInteractiveModal()
  listener(isOpen)
  // Containers also come and go for texts and widgets.
  return screens.watchContainers(() => {
    if (screens.hasInteractiveModal() === isOpen) return
    isOpen = !isOpen
    listener(isOpen)
  })
}
