import { unlessFailing } from '@engine/base/errors'
import { readCharacters } from '@engine/content/character/record'
import type { CharacterRecord } from '@engine/types/character-record'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import type { CharacterAPI, SDKCharacterInfo } from '../../../sdk/api/stage'
import { createCharacterPlacementAPI } from '../services/use-stage-placement'
import { inertMember } from './inert-member'
import { type ChangeSource, useReading } from './use-reading'

export interface CharacterProvider {
  getCharacters?(): readonly CharacterRecord[]
  /** Only where characters can be edited while the game runs. */
  subscribe?: ChangeSource
}

export function findCharacter(provider: CharacterProvider, idOrName: string): CharacterRecord | undefined {
  return readCharacters(provider.getCharacters?.()).find(({ id, name }) => id === idOrName || name === idOrName)
}

export function createCharacterAPI(engine: QEVEngine, provider: CharacterProvider): CharacterAPI {
  const assets = engine.getSubSystem(QEVEngineSubSystem.AssetsServerSystem)
  const addressOf = (path: string) => path && (unlessFailing(() => assets.getURL(path)) || path)
  const changes: ChangeSource = (listener) => provider.subscribe?.(listener) ?? (() => {})

  function describe({ id, name, expressions, attributeValues, themeColor }: CharacterRecord): SDKCharacterInfo {
    const portraits = expressions.map((expression) => ({
      id: expression.name,
      uri: addressOf(expression.assetPath),
      name: expression.name,
    }))
    return {
      id,
      name,
      avatarUri: portraits[0]?.uri || undefined,
      portraits,
      customFields: { ...attributeValues },
      themeColor: themeColor && { ...themeColor },
    }
  }

  function get(idOrName: string): SDKCharacterInfo | null {
    const character = findCharacter(provider, idOrName)
    return character ? describe(character) : null
  }

  const list = () => readCharacters(provider.getCharacters?.()).map(describe)

  return {
    ...createCharacterPlacementAPI(engine),
    get,
    list,
    useCharacter: (idOrName) => useReading(changes, () => get(idOrName), idOrName),
    useAll: () => useReading(changes, list),
    show: inertMember('character.show'),
    change: inertMember('character.change'),
    hide: inertMember('character.hide'),
  }
}
