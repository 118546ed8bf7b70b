import type { ChapterBlock } from '@engine/types/chapter'
import { type OPNode, OPType } from '@engine/types/operation'
import { OPSetCharacterVisibility } from '../operations/character/character-presentation'

/** Whether the operation tidies up after a line: the box closes, the speaker leaves or is shown on stage again. */
export function isDialogueWrapUpOp(block: ChapterBlock, node: OPNode | undefined): boolean {
  if (node?.type === OPType.OP_DestroyDialogue) return block.type === 'dialogue' || block.type === 'narration'
  if (block.type !== 'dialogue') return false
  return node?.type === OPType.OP_DestroyCharacter || (node instanceof OPSetCharacterVisibility && node.data.visible)
}

/** Where a seek to the block stops: on its line, before the wrap-up. A block of nothing else stops just before it. */
export function getPreviewRepresentativeOpIndex(
  block: ChapterBlock,
  nodes: readonly OPNode[],
  first: number,
  last: number,
): number {
  const lowest = Math.max(0, first - 1)
  let index = last
  while (index > lowest && isDialogueWrapUpOp(block, nodes[index])) index--
  return index
}
