/*
 * Works out what a converted line occupies on stage from its operations, not from the block's
 * properties. The exported function looks for box operations and collects character ids through
 * the helper, which answers for one operation at a time and gives an empty list for a type it
 * doesn't handle. Segment packing uses the result as the object keys of a line's cue.
 */
import { isFilledText } from '@engine/content/members'
import { characterObjectKey, DIALOGUE_BOX_OBJECT_KEY } from '@engine/content/performance/object-keys'
import type { OPNode } from '@engine/types/operation'
import { OPChangeCharacter } from '../../operations/character/change-character'
import { OPSetCharacterVisibility } from '../../operations/character/character-presentation'
import { OPDestroyCharacter } from '../../operations/character/destroy-character'
import { OPDialogue } from '../../operations/dialogue/dialogue'
import { OPDestroyDialogue } from '../../operations/stage/destroy-dialogue'

/** What a line claims on stage: the box, its speaker, and everyone whose face its tags change. */
export function performanceDialogueObjectKeys(operations: readonly OPNode[]): string[] {
  const usesBox = operations.some((node) => node instanceof OPDialogue || node instanceof OPDestroyDialogue)
  // A character that enters, speaks and leaves is named by several operations; the set leaves one
  // key for it, and undefined ids drop out first.
  const characterIds = new Set(operations.flatMap(characterIdsOf).filter(isFilledText))
  return [...(usesBox ? [DIALOGUE_BOX_OBJECT_KEY] : []), ...[...characterIds].map(characterObjectKey)]
}

function characterIdsOf(node: OPNode): (string | undefined)[] {
  if (node instanceof OPDialogue) {
    const { stageCharacterVisibility, inlineExpressionChanges, runtimeSkin } = node.data
    // The line's own changes and those under the runtime skin are merged, so a face is claimed
    // even if just one of the sets changes it.
    const changes = [inlineExpressionChanges, ...Object.values(runtimeSkin?.inlineExpressionChanges ?? {})]
    return [
      stageCharacterVisibility?.id,
      ...changes.flatMap((byExpression) => Object.values(byExpression ?? {}).map(({ id }) => id)),
    ]
  }
  if (node instanceof OPDestroyCharacter) return [node.data.id, ...(node.data.targets ?? []).map(({ id }) => id)]
  if (node instanceof OPChangeCharacter || node instanceof OPSetCharacterVisibility) return [node.data.id]
  return []
}
