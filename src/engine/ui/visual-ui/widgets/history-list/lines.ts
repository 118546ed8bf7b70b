import type { HistoryEntrySummary } from '@engine/types/visual-ui-runtime'

/** What a row shows. Every member is a plain value, so a memoised row outlives a fresh copy of the history. */
export interface HistoryLine {
  /** The entry's place in the whole history, with at least two digits. */
  number: string
  /** Empty where nobody speaks. */
  speaker: string
  text: string
  /** Empty for an entry without a voice. */
  voiceUri: string
  isChoice: boolean
}

/** The newest entries, oldest first. `choiceSpeaker` stands as the speaker of a chosen option. */
export function historyLines(entries: readonly HistoryEntrySummary[], maxEntries: number, choiceSpeaker: string) {
  const skipped = Math.max(0, entries.length - maxEntries)
  return entries.slice(skipped).map(({ uuid, name = '', text, voiceUri = '', isChoice = false }, index) => {
    const number = String(skipped + index + 1).padStart(2, '0')
    const line: HistoryLine = { number, speaker: isChoice ? choiceSpeaker : name.trim(), text, voiceUri, isChoice }
    return { key: `${number}-${uuid ?? text}`, line }
  })
}
