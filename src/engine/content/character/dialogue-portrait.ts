import { deepEqual } from '@engine/base/records'
import type { CharacterExpression, CharacterRecord } from '@engine/types/character-record'
import type { PortraitCrop } from '@engine/types/portrait'
import { presentMembers } from '../members'
import { resolveExpressionMesh } from '../portrait/expression-portrait'
import { hasEnabledPortraitMesh } from '../portrait/mesh/record'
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
  return hasEnabledPortraitMesh(resolveExpressionMesh(expression))
}

/** Characters made before the switch existed show a speaker portrait when they were given one. */
export function isCharacterDialoguePortraitEnabled(character: CharacterRecord | undefined): boolean {
  if (!character) return false
  const hasPortrait =
    Boolean(character.differentialDialoguePortrait) ||
    character.expressions.some((expression) => expression.dialoguePortrait)
  return readBoolean(character.dialoguePortraitEnabled, hasPortrait)
}

/** A layered character has one dialogue portrait setting, which stands in for that of every expression. */
export function withEffectiveCharacterDialoguePortrait(
  { differentialDialoguePortrait }: CharacterRecord,
  expression: CharacterExpression,
): CharacterExpression {
  return differentialDialoguePortrait ? { ...expression, dialoguePortrait: differentialDialoguePortrait } : expression
}

/** The image and crop of an expression's dialogue portrait, as authored. */
export function dialoguePortraitImage(expression: CharacterExpression): { uri: string; crop?: PortraitCrop } {
  const { assetPath, dialoguePortrait, avatarCrop } = expression
  const crop = dialoguePortrait?.crop
  if (shouldUseDynamicDialoguePortrait(expression)) return { uri: assetPath, crop }
  // The avatar crop was drawn on the expression's image and fits no other.
  if (dialoguePortrait?.assetPath) return { uri: dialoguePortrait.assetPath, crop }
  return { uri: assetPath, crop: crop ?? avatarCrop }
}

/** The prepared image is out of date once the author has changed the picture or the crop that it was made from. */
export function isDialoguePortraitOptimizationCurrent(expression: CharacterExpression): boolean {
  const prepared = expression.dialoguePortraitOptimization
  if (!prepared?.assetPath) return false
  const { uri, crop } = dialoguePortraitImage(expression)
  return (prepared.sourceAssetPath ?? uri) === uri && deepEqual(prepared.crop ?? undefined, crop ?? undefined)
}
