import type { ChapterBlock } from '@engine/types/chapter'
import { readList, readRecord, readText } from './read'

/** A block's content as plain text. */
export function getTextFromContent(content: unknown): string {
  return readList(content)
    .map((run) => readText(readRecord(run).text))
    .join('')
}

/** Any value of "modal" counts but an empty one and the text "false". */
export function isModalExtensionUIBlock({ type, props }: ChapterBlock): boolean {
  return type === 'showExtensionUI' && Boolean(props?.modal) && props?.modal !== 'false'
}
