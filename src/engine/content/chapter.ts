import { isRecord } from '@engine/base/records'
import type { ChapterBlock, ChapterDocument } from '@engine/types/chapter'
import { readId, recordsOf } from './read'

/**
 * Leaves out fragments and blocks that are no records, reads such props as empty, and makes every id a text, so that no
 * converter checks.
 */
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

function withTextId<Entry extends { id?: string }>(entry: Entry): Entry {
  const id: unknown = entry.id
  return id === undefined || typeof id === 'string' ? entry : { ...entry, id: readId(id) || undefined }
}

function withUsableProps(block: ChapterBlock): ChapterBlock {
  const { props } = block
  if (props === undefined) return block
  if (!isRecord(props)) return { ...block, props: {} }
  const numbered = Object.entries(props).filter(([name, value]) => name.endsWith('Id') && typeof value === 'number')
  if (numbered.length === 0) return block
  return { ...block, props: { ...props, ...Object.fromEntries(numbered.map(([name, id]) => [name, readId(id)])) } }
}
