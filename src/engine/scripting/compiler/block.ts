import { isRecord } from '@engine/base/records'
import type { ChapterBlock } from '@engine/types/chapter'
import type { OPNode } from '@engine/types/operation'

export function isBlockDisabled(block: ChapterBlock | undefined): boolean {
  return block?.props?.disabled === true
}

/** A prop that may have been written as a number or a flag, as text. A record is no text. */
export function propAsText(value: unknown, fallback = ''): string {
  return isRecord(value) ? fallback : String(value ?? fallback)
}

export function setOpBlockSource(node: OPNode, fragmentId: string | undefined, blockId: string | undefined): void {
  node.blockSource = { fragmentId, blockId }
}
