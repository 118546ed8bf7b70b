import { isRecord } from '@engine/base/records'
import type { ChapterBlock, ChapterDocument } from '@engine/types/chapter'
import { recordsOf } from './read'

/** Leaves out fragments and blocks that are no records, and reads such props as empty, so that no converter checks. */
export function withoutUnusableEntries(chapter: ChapterDocument): ChapterDocument {
  const fragments = recordsOf(chapter.fragments).map((fragment) => ({
    ...withTextId(fragment),
    blocks: recordsOf(fragment.blocks).map((block) => withUsableProps(withTextId(block))),
  }))
  return { ...chapter, fragments }
}

/** The answer of each is remembered under its id. */
const CONDITION_TYPES = new Set(['if', 'conditionStart', 'conditionElse'])

/** Gives an id to the conditions that were written without one, so that none takes the answer of another. */
export function withConditionIds(chapter: ChapterDocument, chapterId: string): ChapterDocument {
  const fragments = chapter.fragments.map((fragment) => {
    // They are numbered among themselves: lines that an update adds between them change no id.
    let count = 0
    const withId = (block: ChapterBlock) =>
      block.id || !CONDITION_TYPES.has(block.type) ? block : { ...block, id: `${chapterId}/${fragment.id}/${++count}` }
    return { ...fragment, blocks: fragment.blocks.map(withId) }
  })
  return { ...chapter, fragments }
}

/** Authors may number their blocks, but saves name them by text. */
function withTextId<Entry extends { id?: string }>(entry: Entry): Entry {
  const id: unknown = entry.id
  if (id === undefined || typeof id === 'string') return entry
  return { ...entry, id: typeof id === 'number' ? String(id) : undefined }
}

function withUsableProps(block: ChapterBlock): ChapterBlock {
  return block.props === undefined || isRecord(block.props) ? block : { ...block, props: {} }
}
