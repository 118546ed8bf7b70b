/** More than any screen holds, and as much as a page can lay out without standing still for long. */
const MOST_CHARACTERS = 30_000

/** A text may hold what a player pasted. Each of its characters gets a place of its own, so a book would freeze the page. */
export function readablePart(text = ''): string {
  return text.slice(0, MOST_CHARACTERS)
}
