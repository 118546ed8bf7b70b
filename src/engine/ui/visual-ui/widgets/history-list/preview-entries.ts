/*
 * Builds sample history entries from pairs of speaker and text when the module loads. The position
 * in `LINES` gives each entry its `uuid` and the number in its voice address, so moving a line
 * changes both.
 */
import type { HistoryEntrySummary } from '@engine/types/visual-ui-runtime'

/**
 * Compared by value below: lines under this name get no voice, so the sample covers rows with and
 * without one.
 */
const NARRATOR = '旁白'
const LINES = [
  ['小满', '你看，窗外的樱花已经开了。'],
  ['阿澈', '比去年早了整整一个星期。'],
  ['小满', '那本借了很久的书，你读完了吗？'],
  [NARRATOR, '风翻过书页，一片花瓣落在字里行间。'],
  ['阿澈', '还剩最后一章，有点舍不得读。'],
  ['小满', '那就留到放学以后，我们一起读吧。'],
  [NARRATOR, '远处传来午后的钟声。'],
  ['阿澈', '好，老地方见。'],
] as const

/** What the editor shows in a history list of the paper layout. */
export const SPRING_BOOK_HISTORY_PREVIEW_ENTRIES: readonly HistoryEntrySummary[] = LINES.map(([name, text], index) => ({
  uuid: `spring-preview-${index + 1}`,
  name,
  text,
  voiceUri: name === NARRATOR ? undefined : `preview://voice/${index + 1}`,
}))
