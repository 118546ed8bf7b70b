import { isRecord } from '@engine/base/records'
import type { ChapterBlock, ChapterDocument } from '@engine/types/chapter'

/** The records of an authored list. A file may hold anything where its type promises records, or no list at all. */
export function recordsOf<Entry extends object>(list: readonly Entry[] | undefined): Entry[] {
  return Array.isArray(list) ? list.filter((entry): boolean => isRecord(entry)) : []
}

/** An authored record; nothing when the file holds something else in its place. */
export function recordOf<Entry extends object>(value: Entry | null | undefined): Entry | undefined {
  return isRecord(value) ? value : undefined
}

/** Leaves out fragments and blocks that are no records, and reads such props as empty, so that no converter checks. */
export function withoutUnusableEntries(chapter: ChapterDocument): ChapterDocument {
  if (chapter.fragments === undefined) return chapter
  const fragments = recordsOf(chapter.fragments).map((fragment) => ({
    ...fragment,
    blocks: recordsOf(fragment.blocks).map(withUsableProps),
  }))
  return { ...chapter, fragments }
}

function withUsableProps(block: ChapterBlock): ChapterBlock {
  return block.props === undefined || isRecord(block.props) ? block : { ...block, props: {} }
}
