/*
 * Chooses the portrait shown beside a speaker's line. The exported resolver applies the skin, gets
 * a plain portrait from the inner resolver, and replaces it with a model or layers where the
 * expression asks for a dynamic one. A character whose dialogue portrait is switched off gets
 * none, and a failure while building is logged and also yields none. Each portrait is finished by
 * `withCrop`.
 */
import {
  dialoguePortraitImage,
  isCharacterDialoguePortraitEnabled,
  isDialoguePortraitOptimizationCurrent,
  resolveSkinnedExpressionForDialoguePortrait,
  shouldUseDynamicDialoguePortrait,
  withEffectiveCharacterDialoguePortrait,
} from '@engine/content/character/dialogue-portrait'
import { resolveDynamicExpressionForSkin } from '@engine/content/character/dynamic-skin'
import { presentMembers } from '@engine/content/members'
import { differentialPortraitCoverAsset } from '@engine/content/portrait/differential'
import { resolveExpressionDifferentialPortrait } from '@engine/content/portrait/expression-portrait'
import type { ChapterCompileContext } from '@engine/types/chapter'
import type { CharacterExpression, CharacterRecord } from '@engine/types/character-record'
import type { DialogueSpeakerPortrait } from '@engine/types/dialogue'
import type { DifferentialCompilationPatch, DifferentialPortraitConfig, PortraitCrop } from '@engine/types/portrait'
import { getCharacters } from './lookup'
import { resolvePortraitSources, unlessPortraitBroken } from './sources'

/**
 * Crops are fractions of the picture, so this one cuts nothing away.
 */
const WHOLE_IMAGE: PortraitCrop = { x: 0, y: 0, w: 1, h: 1 }

interface SpeakerPortraitOptions {
  /** Used in place of the one that the expression resolves to. */
  differential?: DifferentialPortraitConfig
  /**
   * When this is left out, every prepared image counts as available.
   */
  isOptimizationAssetAvailable?(path: string): boolean
}

/** The portrait beside the speaker's line, without skins and without Spine or Live2D models. */
function resolveCharacterDialogueSpeakerPortrait(
  character: CharacterRecord | undefined,
  authored: CharacterExpression | undefined,
  options: SpeakerPortraitOptions = {},
): DialogueSpeakerPortrait | undefined {
  if (!character || !isCharacterDialoguePortraitEnabled(character)) return undefined
  const name = authored?.name ?? ''
  const shared = character.differentialDialoguePortrait
  // A shared portrait that is not dynamic overrides whatever the expression defines. If it has no
  // picture the result is undefined, without falling back to the expression.
  if (shared && shared.source !== 'dynamic') return stillPortrait(shared.assetPath, name, shared.crop)

  const layeredPortrait = (crop: PortraitCrop | undefined) => {
    // A given `differential` already carries the skin and patch; resolving it here uses neither.
    // The cover may be missing, in which case `uri` is empty and the layers alone make the
    // portrait.
    const differential = options.differential ?? resolveExpressionDifferentialPortrait(character, authored)
    const uri = differentialPortraitCoverAsset(differential) ?? ''
    return differential && withCrop({ uri, expression: name, differential }, crop)
  }
  if (!authored) return layeredPortrait(shared?.crop)

  const expression = withEffectiveCharacterDialoguePortrait(character, authored)
  if (expression.presentation?.type === 'differential' && shouldUseDynamicDialoguePortrait(expression)) {
    // The avatar crop stands in only when the character has no shared portrait.
    return layeredPortrait(expression.dialoguePortrait?.crop ?? (shared ? undefined : expression.avatarCrop))
  }
  const { uri, crop } = dialoguePortraitImage(expression)
  // The prepared image is tried first; the picture it was made from is the fallback.
  return optimizedPortrait(expression, options) ?? stillPortrait(uri, name, crop)
}

/** The portrait beside the speaker's line under a skin, with the model or layers that must be loaded for it. */
export function resolvePreloadableSpeakerPortrait(
  character: CharacterRecord | undefined,
  authored: CharacterExpression | undefined,
  skin: string,
  context: ChapterCompileContext | undefined,
  patch?: DifferentialCompilationPatch,
): DialogueSpeakerPortrait | undefined {
  if (!character || !isCharacterDialoguePortraitEnabled(character)) return undefined
  const portrait = unlessPortraitBroken(character, () => {
    if (!authored) {
      // Without an expression only the layers matter. They are resolved with the skin and patch
      // here and handed on, so that the inner resolver does not build them without either.
      const differential = resolvePortraitSources(character, undefined, skin, patch)?.differential
      return resolveCharacterDialogueSpeakerPortrait(character, undefined, { differential })
    }
    const skinned = resolveSkinnedExpressionForDialoguePortrait(
      resolveDynamicExpressionForSkin(character, authored, skin),
      skin,
      getCharacters(context),
    )
    // Serves as the result when no model or layers apply, and otherwise lends its picture as the
    // `uri` of the live portrait.
    const plain = resolveCharacterDialogueSpeakerPortrait(character, skinned)
    const expression = withEffectiveCharacterDialoguePortrait(character, skinned)
    if (!shouldUseDynamicDialoguePortrait(expression)) return plain

    // Takes `authored`, not `skinned`, because `resolvePortraitSources` applies the skin itself.
    const { spine, live2d, differential } = resolvePortraitSources(character, authored, skin, patch) ?? {}
    if (!spine && !live2d && !differential) return plain
    const live = { uri: plain?.uri ?? '', expression: expression.name, spine, live2d, differential }
    // Only the crop set for the dialogue portrait applies here; the avatar crop is not used as a
    // substitute.
    return withCrop(live, expression.dialoguePortrait?.crop)
  })
  // The id is added once here, so the helpers return portraits without it.
  return portrait && { ...portrait, characterId: character.id }
}

function optimizedPortrait(
  expression: CharacterExpression,
  { isOptimizationAssetAvailable = () => true }: SpeakerPortraitOptions,
): DialogueSpeakerPortrait | undefined {
  const { assetPath, crop } = expression.dialoguePortraitOptimization ?? {}
  // An image prepared from 'calm.png' is dropped once the expression draws 'new.png', and the
  // caller goes on to the ordinary picture.
  if (!assetPath || !isDialoguePortraitOptimizationCurrent(expression)) return undefined
  // The prepared image is already cut to its crop.
  return isOptimizationAssetAvailable(assetPath)
    ? stillPortrait(assetPath, expression.name, crop && WHOLE_IMAGE)
    : undefined
}

function stillPortrait(uri: string | undefined, expression: string, crop: PortraitCrop | undefined) {
  // An empty path gives no portrait at all, not a portrait without a picture.
  return uri ? withCrop({ uri, expression }, crop) : undefined
}

function withCrop(portrait: DialogueSpeakerPortrait, crop: PortraitCrop | undefined): DialogueSpeakerPortrait {
  // The crop is copied so that the portrait does not share an object with the character record.
  return presentMembers({ ...portrait, crop: crop ? { ...crop } : undefined })
}
