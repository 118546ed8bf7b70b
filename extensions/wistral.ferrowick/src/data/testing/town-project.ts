/*
 * Supplies tests with a project held in memory, reduced to the parts of the SDK context that the
 * data readers use. Resolved addresses start with project: or package:, so a test can tell a
 * project asset from a bundled image.
 */
import { fake } from '@engine/testing/fakes/fake'
import type { ChapterBlock, ChapterDocument, DatabaseAPI, EngineSDKContext, SDKCharacterInfo } from '@qev-studio/sdk'

type Row = Record<string, unknown> & { id: string }

interface TownProject {
  collections?: Partial<Record<'items' | 'roles' | 'events', Row[]>>
  /** By character id. */
  characters?: Record<string, string>
  /** By the id that the story lists. */
  chapters?: Record<string, ChapterDocument & { disabled?: boolean }>
}

/** A context over a project's data. A collection that the project lacks cannot be read. */
export function townProject({ collections = {}, characters = {}, chapters = {} }: TownProject): EngineSDKContext {
  const rowsOf = new Map<string, Row[]>(Object.entries(collections))
  // Asking for a collection works for any alias; only find rejects, so the failure reaches a
  // reader when it awaits the rows.
  const collection = (alias: string) => ({
    async find() {
      const rows = rowsOf.get(alias)
      if (!rows) throw new Error(`${alias} is not bound`)
      return rows
    },
  })
  const list = () => Object.entries(characters).map(([id, name]) => fake<SDKCharacterInfo>({ id, name }))
  return fake<EngineSDKContext>({
    database: fake<DatabaseAPI>({ collection: collection as DatabaseAPI['collection'] }),
    character: fake({ list }),
    story: fake({
      // The key becomes the listed id, and also the name of a chapter that has none.
      listChapters: () => Object.entries(chapters).map(([id, { name = id, disabled }]) => ({ id, name, disabled })),
      getChapter: async (id) => chapters[id] ?? null,
    }),
    asset: { resolve: (path) => ({ url: `project:${path}` }) },
    extensionResource: fake({ url: (path) => `package:${path}` }),
  })
}

/** A fragment in which these characters speak. */
export function talk(id: string, speakers: readonly string[] = [], name?: string) {
  const blocks: ChapterBlock[] = speakers.map((characterId) => ({ type: 'dialogue', props: { characterId } }))
  // The closing narration keeps a fragment without speakers from being empty, since the readers
  // skip fragments without blocks.
  return { id, name, blocks: [...blocks, { type: 'narration' }] }
}
