import { ownValue } from '@engine/base/records'
import type { CharacterExpression, CharacterSkinConfig } from '@engine/types/character-record'
import { readText, readTrimmed } from '../read'

/** The skin's own image for the expression, else the expression's; may be empty. */
export function resolveExpressionAssetForSkin(expression: CharacterExpression | undefined, skin = ''): string {
  return readTrimmed(ownValue(expression?.skinAssetPaths, skin), readText(expression?.assetPath))
}

/** The locked skin, else the default, else the first; empty without skins. */
export function resolveSkin(config: CharacterSkinConfig | undefined, lockedSkin?: unknown): string {
  const skins = config?.skins ?? []
  return [readTrimmed(lockedSkin), config?.defaultSkin].find((skin) => skin && skins.includes(skin)) ?? skins[0] ?? ''
}

/** The variable that chooses the character's skin while the story plays; undefined when none does. */
export function skinVariableKey(characterId: string, config: CharacterSkinConfig | undefined): string | undefined {
  const attribute = readTrimmed(config?.attributeName)
  return attribute ? `${characterId}.${attribute}` : undefined
}
