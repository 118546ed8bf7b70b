import { block } from '@engine/testing/fixtures/blocks'
import type { ChapterBlock, ChapterDocument } from '@engine/types/chapter'
import type { PlayerManifest } from '@engine/types/project'

/** Adds its text to the variable "trail", which thereby lists what was played. */
export const step = (text: string) => block('setver', { key: 'trail', op: '+=', aLit: text }, `step-${text}`)

/** Waits for the player, who has one option. */
export const halt = (id: string) => block('branch', { choices: [{ text: 'on', mode: 'vars' }] }, id)

export function chapter(
  id: string,
  fragments: Record<string, ChapterBlock[]>,
  fragmentFlow?: unknown,
): ChapterDocument {
  return { id, fragments: Object.entries(fragments).map(([name, blocks]) => ({ id: name, blocks })), fragmentFlow }
}

/** A project whose manifest lists these chapters under their keys. */
export function storyProject(documents: Record<string, ChapterDocument>, changes: Partial<PlayerManifest> = {}) {
  const ids = Object.keys(documents)
  const manifest: PlayerManifest = {
    version: 1,
    gameId: 'test',
    entryChapter: ids[0] ?? '',
    chapters: ids.map((id) => ({ id, name: id.toUpperCase(), file: `${id}.json` })),
    assets: {},
    meta: { file: 'meta.json' },
    ...changes,
  }
  async function load(id: string): Promise<ChapterDocument> {
    const document = documents[id]
    if (!document) throw new Error(`No chapter ${id}`)
    return document
  }
  return { manifest, chapters: { load }, dataSource: {}, voiceResolver: { resolve: () => '' } }
}
