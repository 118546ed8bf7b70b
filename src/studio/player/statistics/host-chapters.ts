import { isFiniteNumber } from '@engine/base/numbers'
import { isFilledText } from '@engine/content/members'

/** A start chapter in the main operation list. */
export interface HostChapter {
  id: string
  startOpIndex: number
}

export interface ChapterSpan {
  id: string
  start: number
  /** The first operation that is no longer the chapter's. */
  end: number
}

/** The start chapters in the order of the list, where each ends as the next begins. */
export function chapterSpans(
  chapters: readonly HostChapter[],
  rangeEnd: number | undefined,
  resolveId: (id: string) => string,
): ChapterSpan[] {
  const end = isFiniteNumber(rangeEnd) ? rangeEnd : Infinity
  const sorted = chapters
    .filter(({ id, startOpIndex }) => isFilledText(id) && isFiniteNumber(startOpIndex))
    .toSorted((one, other) => one.startOpIndex - other.startOpIndex)
  return sorted.map(({ id, startOpIndex }, index) => ({
    id: resolveId(id),
    start: startOpIndex,
    end: Math.min(end, sorted[index + 1]?.startOpIndex ?? end),
  }))
}

export function chapterAt(spans: readonly ChapterSpan[], cursor: number): ChapterSpan | undefined {
  const span = spans.findLast(({ start }) => start <= cursor)
  return span && cursor < span.end ? span : undefined
}
