import type { CharacterExpression, CharacterRecord } from '@engine/types/character-record'
import { presentMembers } from '../portrait/members'
import { hasEnabledPortraitMesh, normalizePortraitMeshAnimation } from '../portrait/mesh/record'
import { readBoolean } from '../read'
import { resolveExpressionAssetForSkin } from './skin'

/** A skin may swap in an image that another expression owns; the crop made for that image then comes along. */
export function resolveSkinnedExpressionForDialoguePortrait(
  expression: CharacterExpression,
  skin: string | undefined,
  characters: readonly CharacterRecord[] = [],
): CharacterExpression {
  const assetPath = resolveExpressionAssetForSkin(expression, skin)
  if (!assetPath || assetPath === expression.assetPath) return expression
  if (expression.dialoguePortrait?.assetPath) return { ...expression, assetPath }

  const owner = expression.dialoguePortrait?.crop ? undefined : findImageOwner(characters, assetPath)
  // With a dialogue image of its own, the owner's dialogue crop and prepared image describe that other picture.
  const lender = owner?.dialoguePortrait?.assetPath ? undefined : owner
  const prepared = lender?.dialoguePortraitOptimization
  return presentMembers({
    ...expression,
    assetPath,
    avatarCrop: lender?.dialoguePortrait?.crop ?? owner?.avatarCrop ?? expression.avatarCrop,
    dialoguePortraitOptimization: prepared?.sourceAssetPath === assetPath ? structuredClone(prepared) : undefined,
  })
}

function findImageOwner(characters: readonly CharacterRecord[], assetPath: string): CharacterExpression | undefined {
  for (const { expressions } of characters) {
    const owner = expressions.find((expression) => expression.assetPath === assetPath)
    if (owner) return owner
  }
  return undefined
}

/** Whether the dialogue box shows the live portrait rather than a still image. */
export function shouldUseDynamicDialoguePortrait(expression: CharacterExpression | undefined): boolean {
  if (!expression) return false
  if (expression.dialoguePortrait) return expression.dialoguePortrait.source === 'dynamic'
  const type = expression.presentation?.type
  if (type === 'spine' || type === 'live2d' || type === 'differential') return true
  return hasEnabledPortraitMesh(normalizePortraitMeshAnimation(expression.meshAnimation))
}

/** Characters made before the switch existed show a speaker portrait when they were given one. */
export function isCharacterDialoguePortraitEnabled(character: CharacterRecord | undefined): boolean {
  if (!character) return false
  const hasPortrait =
    Boolean(character.differentialDialoguePortrait) ||
    character.expressions.some((expression) => expression.dialoguePortrait)
  return readBoolean(character.dialoguePortraitEnabled, hasPortrait)
}
