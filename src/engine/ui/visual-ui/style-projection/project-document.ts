/*
 * Turns an authored style document into records for the dialogue box, the portrait, the paragraph
 * and the supplementary elements, plus a motion plan. The raw value is parsed once, and the parsed
 * document then goes through each projector in turn. The box record is merged with the text and
 * wait cursor timing, which is read from a separate part of the document. The motion plan depends
 * on the box projection having given a record.
 */
import { createLogger } from '@engine/base/log'
import type {
  DialogueBoxOverride,
  DialoguePortraitOverride,
  VisualUISupplementalProjection,
} from '@engine/types/dialogue-style'
import type { VisualUIDocument } from '@engine/types/visual-ui'
import { shouldForceFrameLessDialogueProjection } from '../document/dialogue-layers'
import { parseVisualUIDocument } from '../document/parse-document'
import { parsedDialogueBoxVisualUIToOverride } from './box'
import { createDialogueMotionPlan, type DialogueMotionPlan } from './motion-plan'
import { type ParagraphVisualUIProjection, paragraphVisualUIToProjection } from './paragraph'
import { parsedDialoguePortraitVisualUIToOverride } from './portrait'
import { parsedDialogueSupplementalVisualUI } from './supplemental'
import { writtenFields } from './values'

const log = createLogger('[dialogue-box]')

/** A style document is not drawn as a screen. It becomes these records, which the box and its neighbours apply. */
export interface DialogueVisualUIProjection {
  dialogue: DialogueBoxOverride | null
  portrait: DialoguePortraitOverride | null
  paragraph: ParagraphVisualUIProjection | null
  supplemental: VisualUISupplementalProjection | null
  /** Only for a document that draws the box. */
  motion: DialogueMotionPlan | null
}

/** Takes a document as authored. A corrupt one is logged and gives null, which leaves the slot's style in force. */
export function visualUIDocumentToProjection(
  raw: unknown,
  { forceDialogueProjection: force = false } = {},
): DialogueVisualUIProjection | null {
  // Parsing and every projector run inside the one try, so a failure in the last of them also
  // discards the records already built. The caller gets a full projection or null, not a
  // half-applied one.
  try {
    const parsed = parseVisualUIDocument(raw)
    const { document } = parsed
    // The layer test runs only when the caller forces the projection; otherwise this is false at
    // once.
    const frameLess = force && shouldForceFrameLessDialogueProjection(parsed)
    const box = parsedDialogueBoxVisualUIToOverride(document, force, frameLess)
    const behavior = parsedDialogueBehaviorToOverride(document)
    // Spreading a null box adds no fields, so a document that sets timing but draws no box still
    // gives a dialogue record with just `behavior`. Its motion stays null, because that test looks
    // at the box and not at the merged record.
    return {
      dialogue: behavior ? { ...box, behavior } : box,
      portrait: parsedDialoguePortraitVisualUIToOverride(document),
      paragraph: paragraphVisualUIToProjection(document),
      supplemental: parsedDialogueSupplementalVisualUI(document),
      motion: box && createDialogueMotionPlan(document),
    }
  } catch (error) {
    log.warn('忽略损坏的样式 UI 文档，回退原样式', error)
    return null
  }
}

function parsedDialogueBehaviorToOverride({
  dialogueBehavior: behavior = {},
}: VisualUIDocument): DialogueBoxOverride['behavior'] | null {
  const text = writtenFields({
    char_interval: behavior.text_speed,
    char_fade_in: behavior.char_fade_in_duration,
    reveal_effect: behavior.text_reveal_effect,
    reveal_parameters: behavior.text_reveal_parameters,
  })
  const waitCursor = writtenFields({ delay_after_text: behavior.wait_for_icon_delay })
  // A group with nothing written arrives as null and is turned into undefined, so it counts as
  // absent. With both groups empty the result is null, and the caller then leaves `behavior` out.
  return writtenFields({ text: text ?? undefined, wait_cursor: waitCursor ?? undefined })
}
