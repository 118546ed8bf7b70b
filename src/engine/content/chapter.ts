import { isRecord } from '@engine/base/records'
import type { ChapterBlock, ChapterDocument } from '@engine/types/chapter'
import { recordsOf } from './read'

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
