/*
 * A style passes through here in two stages: it is stored as the slot's data, then read back,
 * converted to V2, laid under the binding's overrides and given to the dialogue system with its
 * size and position in pixels. Callers that have only changed an override skip the first stage.
 * The text speed of the last style injected without `preserveTextSpeed` is remembered per engine,
 * apart from the slot.
 */
import { pairV2ToString, QEVPoint, QEVSize } from '@engine/base/coordinates'
import { createLogger } from '@engine/base/log'
import { nonNegativeNumberOr } from '@engine/base/numbers'
import { perEngine } from '@engine/base/per-engine'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import type { DialogueBoxConfig, DialogueBoxV2Config } from '@engine/types/slot-styles'
import { QEVSlotType } from '@engine/types/slots'
import { DEFAULT_DIALOGUE_BOX_V2_CONFIG } from '@engine/ui/built-in/default-styles'
import { dialogueV1ToV2 } from '../../slots/styles/dialogue-style'
import { applyDialogueBoxVisualUIOverride } from './binding'
import { normalizeDialogueBoxPositionsForRuntime } from './legacy-positions'

const log = createLogger('[personalization]')

const DEFAULT_TEXT_SPEED = DEFAULT_DIALOGUE_BOX_V2_CONFIG.behavior.text.char_interval

const activeStyleOf = perEngine(() => ({ textSpeed: DEFAULT_TEXT_SPEED }))

interface InjectionOptions {
  /** The slot keeps the text speed it has. */
  preserveTextSpeed?: boolean
  /** Only publishes the style anew, after one of its overrides has changed. */
  preserveSlotData?: boolean
}

/** Milliseconds between glyphs, as the injected style has them, whatever was done to the slot since. */
export function getEngineActiveStyleTextSpeed(engine: QEVEngine): number {
  return activeStyleOf(engine).textSpeed
}

/** Makes a style the dialogue-box slot's own and shows it, under the overrides in force. Never throws. */
export function injectDialogueBoxToEngine(
  engine: QEVEngine,
  slot: DialogueBoxConfig | null | undefined,
  { preserveTextSpeed = false, preserveSlotData = false }: InjectionOptions = {},
): void {
  try {
    // Has to come first, since the next step reads the slot's data back.
    if (!preserveSlotData) storeSlotData(engine, slot ?? null, preserveTextSpeed)
    const base = engine.getSubSystem(QEVEngineSubSystem.CustomSlotSystem).getSlotBaseData(QEVSlotType.DialogueBox)
    const style = applyDialogueBoxVisualUIOverride(engine, dialogueV1ToV2(base))
    engine.getSubSystem(QEVEngineSubSystem.DialogueSystem).setBoxStyle(style)
    syncDialogueBoxPosSize(engine, style)
  } catch (error) {
    log.warn('注入 dialogueBox 失败', error)
  }
}

function storeSlotData(engine: QEVEngine, slot: DialogueBoxConfig | null, preserveTextSpeed: boolean): void {
  const slots = engine.getSubSystem(QEVEngineSubSystem.CustomSlotSystem)
  // A null style, or one without a usable speed, resets the remembered value to the default.
  if (!preserveTextSpeed) activeStyleOf(engine).textSpeed = nonNegativeNumberOr(slot?.text_speed, DEFAULT_TEXT_SPEED)
  // The current speed is read before `replaceSlotData` discards it, and overrides the one in the
  // new style.
  const data = preserveTextSpeed
    ? { ...slot, text_speed: slots.getSlotBaseData(QEVSlotType.DialogueBox).text_speed }
    : slot
  slots.replaceSlotData(QEVSlotType.DialogueBox, normalizeDialogueBoxPositionsForRuntime(data) ?? {})
}

function syncDialogueBoxPosSize(engine: QEVEngine, { layout }: DialogueBoxV2Config): void {
  // Caught separately, so that an unreadable size or position leaves the style just set in place.
  try {
    const dialogue = engine.getSubSystem(QEVEngineSubSystem.DialogueSystem)
    const { width, height } = engine.getUIViewport()
    const size = new QEVSize(pairV2ToString(layout.box.size)).transform(width, height)
    dialogue.setBoxSize(size)
    // The position needs the finished size: a box 960 wide, centred in 1920, starts at 480.
    dialogue.setBoxPos(new QEVPoint(pairV2ToString(layout.box.position), size).transform(width, height))
  } catch (error) {
    log.warn('sync pos/size failed', error)
  }
}
