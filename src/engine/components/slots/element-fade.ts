import { createLogger } from '@engine/base/log'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import { QEVSlotType } from '@engine/types/slots'

const log = createLogger('[CustomSlot]')

const SHOWN_AFTER = {
  [QEVSlotType.ShowDialogueBox]: true,
  [QEVSlotType.DestroyDialogueBox]: false,
  [QEVSlotType.ShowBackdrop]: true,
  [QEVSlotType.DestroyBackdrop]: false,
  [QEVSlotType.DestroyParagraph]: false,
}

/** Resolves at the end of the fade. Most callers do not wait, so a failure is logged, and the end is reached even so. */
export async function playElementFade(
  engine: QEVEngine,
  slot: keyof typeof SHOWN_AFTER,
  element: HTMLElement,
  animated: boolean,
): Promise<void> {
  const slots = engine.getSubSystem(QEVEngineSubSystem.CustomSlotSystem)
  try {
    await slots.useSlot(slot, { element, animated })
    await slots.waitForHTMLElementAnimation(element)
  } catch (error) {
    log.warn(`槽位 ${slot} 的动画失败:`, error)
    element.style.opacity = SHOWN_AFTER[slot] ? '1' : '0'
  }
}
