import type { BlockProps, ChapterBlock, ChapterCompileContext } from '@engine/types/chapter'
import type { CharacterRecord } from '@engine/types/character-record'
import type { ManifestDataSource } from '@engine/types/project'
import { convertBlocksToOPNodes } from '../compile'

/** Two still pictures. */
export function stillCharacter(changes: Partial<CharacterRecord> = {}): CharacterRecord {
  const expressions = ['calm', 'smile'].map((name) => ({
    name,
    assetPath: `${name}.png`,
    skinAssetPaths: { winter: `winter-${name}.png` },
  }))
  return { id: 'ann', name: 'Ann', expressions, ...changes }
}

export function projectOf(character: CharacterRecord, more: ManifestDataSource = {}): ChapterCompileContext {
  const characters = [character]
  return { dataSource: { getCharacters: () => characters, ...more } }
}

export function textBlock(type: string, text: string, props: BlockProps = {}, id?: string): ChapterBlock {
  return { id, type, props, content: [{ type: 'text', text }] }
}

export function compileToData(context: ChapterCompileContext | undefined, ...blocks: ChapterBlock[]): unknown[] {
  return convertBlocksToOPNodes(blocks, context).map(({ data }) => data)
}
