import { resolveCharacterDistances, resolveCharacterLayoutSettings } from '@engine/content/character/layout'
import { readCharacters } from '@engine/content/character/record'
import { skinVariableKey } from '@engine/content/character/skin'
import { readId, recordsOf } from '@engine/content/read'
import { blockSkinsOf } from '@engine/scripting/compiler/converters/character/skins'
import type { PlayerManifest } from '@engine/types/project'
import type { ProjectMeta } from '@engine/types/project-meta'
import { nearestName } from './nearest-name'

/** What the blocks of a project may name. */
export interface ProjectNames {
  /** The layers of each scene, by its id. */
  scenes: ReadonlyMap<string, readonly string[]>
  /** By the character's id. */
  characters: ReadonlyMap<string, CharacterNames>
  /** The skins that the value of a variable may name, by the variable. */
  skinsOfVariables: ReadonlyMap<string, readonly string[]>
  voices: readonly string[]
}

export interface CharacterNames {
  expressions: readonly string[]
  skins: readonly string[]
  distances: readonly string[]
  /** Those of all distances. */
  positions: readonly string[]
}

export function readProjectNames(meta: ProjectMeta, { assets }: Pick<PlayerManifest, 'assets'>): ProjectNames {
  const records = readCharacters(meta.characters?.characters)
  const characters = records.map((character): [string, CharacterNames] => {
    const layout = resolveCharacterLayoutSettings(character, meta.characters?.globalSettings)
    const distances = resolveCharacterDistances(layout)
    const positions = distances.flatMap((distance) => recordsOf(distance.positions).map(({ id }) => id))
    const expressions = character.expressions.map(({ name }) => name)
    return [
      character.id,
      {
        expressions,
        skins: blockSkinsOf(character),
        distances: distances.map(({ id }) => id),
        positions: [...new Set(positions)],
      },
    ]
  })
  return {
    scenes: new Map(
      recordsOf(meta.scenes?.scenes).map(({ id, layers }) => [
        readId(id),
        recordsOf(layers).map((layer, index) => readId(layer.id) || `layer-${index}`),
      ]),
    ),
    characters: new Map(characters),
    skinsOfVariables: new Map(
      records.flatMap(({ id, portraitSkinConfig: config }): [string, readonly string[]][] => {
        const variable = skinVariableKey(id, config)
        return variable && config?.skins?.length ? [[variable, config.skins]] : []
      }),
    ),
    voices: Object.keys(assets),
  }
}

/** Says that a name leads nowhere, and which one was probably meant. */
export function unknownName(kind: string, name: string, known: readonly string[]): string {
  const nearest = nearestName(name, known)
  return `没有名为 "${name}" 的${kind}${nearest === undefined ? '' : `，是否想写 "${nearest}"？`}`
}

/** For a name that may be left out. */
export function checkName(kind: string, name: string, known: readonly string[]): string[] {
  return name === '' || known.includes(name) ? [] : [unknownName(kind, name, known)]
}
