import type { OpBlockSource } from '@engine/types/operation'

interface AuthoredPlace extends Pick<OpBlockSource, 'fragmentId' | 'blockId'> {
  chapterId?: string
}

/** Ends a message to whoever writes the story; empty where nothing is known. */
export function describePlace({ chapterId, fragmentId, blockId }: AuthoredPlace = {}): string {
  const place = Object.entries({ 章节: chapterId, 片段: fragmentId, 块: blockId })
    .flatMap(([kind, id]) => (id ? `${kind} "${id}"` : []))
    .join('，')
  return place && `（${place}）`
}
