/*
 * Replaces the demo game with a single chapter made of the given blocks, by changing its manifest
 * and the file of its entry chapter.
 */
import type { Page } from 'playwright'
import manifest from '../../samples/demo/assets/manifest.json'
import { changeFile } from './player'

export const ENTRY = manifest.entryChapter
const ENTRY_FILE = `assets/${manifest.chapters.find(({ id }) => id === ENTRY)?.file}`

/**
 * The text is also the id, so two lines of one story need different texts.
 */
export const say = (text: string) => ({ id: text, type: 'narration', props: {}, content: [{ type: 'text', text }] })

/** Makes these blocks the whole game. Returns the way to take them back. */
export async function tell(page: Page, blocks: object[]): Promise<() => Promise<void>> {
  const chapters = manifest.chapters.filter(({ id }) => id === ENTRY)
  await changeFile(page, 'assets/manifest.json', { chapters, schedule: undefined, preprocessingChapterId: undefined })
  // The returned function covers the chapter file only.
  return changeFile(page, ENTRY_FILE, { fragments: [{ id: 'main', blocks }], fragmentFlow: undefined })
}
