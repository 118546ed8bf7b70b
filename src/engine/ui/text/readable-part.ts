import { ParseMode } from '@engine/types/text-reveal'
import { dialogueContentParser } from './markup'

/** More than any screen holds, and as much as a page can lay out without standing still for long. */
const MOST_CHARACTERS = 30_000
const BRACKETED = /\[[^[\]]+\]/g

/**
 * A text may hold what a player pasted. Each of its characters gets a place of its own, so a book would freeze the page.
 * Tags do not count: one for the camera may be thousands of characters long.
 */
export function readablePart(text = ''): string {
  if (text.length <= MOST_CHARACTERS) return text
  let end = MOST_CHARACTERS
  for (const { index, 0: tag } of text.matchAll(BRACKETED)) {
    if (index >= end) break
    if (!dialogueContentParser.parse(tag, ParseMode.Erase)) end += tag.length
  }
  return text.slice(0, end)
}
