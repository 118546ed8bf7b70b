import { ownValue } from '@engine/base/records'
import type { CharacterExpression } from '@engine/types/character-record'
import { readText, readTrimmed } from '../read'

/** The skin's own image for the expression, else the expression's; may be empty. */
export function resolveExpressionAssetForSkin(expression: CharacterExpression | undefined, skin = ''): string {
  return readTrimmed(ownValue(expression?.skinAssetPaths, skin), readText(expression?.assetPath))
}
