/*
 * Settles the box style for one line: awaits the slot style picked for its speaker and text, then
 * layers the override and the hooks on it.
 */
import type { OPDialogue_NodeData } from '@engine/types/dialogue'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import type { DialogueBoxV2Config } from '@engine/types/slot-styles'
import { applyDialogueBoxVisualUIOverride } from './style/binding'
import { applyDialogueStyleHooksToV2 } from './style/style-hooks'

/** The slot's style under the style document in force, under the extensions' hooks. */
export async function resolveLineStyle(
  engine: QEVEngine,
  { characterId, name, text }: Pick<OPDialogue_NodeData, 'characterId' | 'name' | 'text'>,
): Promise<DialogueBoxV2Config> {
  // A missing name or text becomes '', so slot lookup and hooks see the same strings.
  const line = { characterId, name: name ?? '', text: text ?? '' }
  const slotStyle = await engine.getSubSystem(QEVEngineSubSystem.CustomSlotSystem).useDialogueBoxSlotV2(line)
  // Order matters: the hooks receive the overridden style and so have the last word.
  return applyDialogueStyleHooksToV2(engine, line, applyDialogueBoxVisualUIOverride(engine, slotStyle))
}
