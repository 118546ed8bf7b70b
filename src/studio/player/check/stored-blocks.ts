import type { UnknownRecord } from '@engine/base/records'
import { readId, readList, readRecord } from '@engine/content/read'

interface StoredBlock {
  block: Readonly<UnknownRecord>
  /** Tells an author where it stands. */
  place: string
}

/** The blocks of a chapter, as its file has them. */
export function storedBlocksOf(chapter: unknown): StoredBlock[] {
  return readList(readRecord(chapter).fragments).flatMap((fragment, position) =>
    readList(readRecord(fragment).blocks).map((stored, index) => {
      const block = readRecord(stored)
      return { block, place: `${describeFragment(fragment, position)}，块 "${readId(block.id) || index + 1}"` }
    }),
  )
}

export function describeFragment(fragment: unknown, position: number): string {
  return `片段 "${readId(readRecord(fragment).id) || position + 1}"`
}
