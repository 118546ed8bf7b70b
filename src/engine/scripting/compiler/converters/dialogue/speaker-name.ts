/*
 * Decides which name a dialogue line shows and where its translation is found. With a character
 * record, a chosen name variant goes before the record's own name, and the name written in the
 * block comes last; without a record the written name is all there is. The displayed name and its
 * translation reference are worked out separately from the same variant, so both must keep the
 * same order of precedence.
 */
import { readText } from '@engine/content/read'
import type { ChapterBlock, ChapterCompileContext } from '@engine/types/chapter'
import type { CharacterRecord } from '@engine/types/character-record'
import type { OPDialogue_NodeData } from '@engine/types/dialogue'
import { createLocalizationRef } from '../../localization'

export function resolveSpeakerName(
  block: ChapterBlock,
  character: CharacterRecord | undefined,
  context: ChapterCompileContext | undefined,
): Pick<OPDialogue_NodeData, 'name' | 'nameVariable' | 'nameLocalization'> {
  // Kept even when a character is found, because a record with an empty name falls back to it.
  const writtenName = readText(block.props?.characterName)
  if (!character) {
    return {
      name: writtenName,
      nameLocalization: writtenName ? createLocalizationRef(block, 'name', context) : undefined,
    }
  }
  const variantId = readText(block.props?.nameVariantId)
  const { text, variable } = readNameVariant(character, variantId)
  // Null when the name shown is empty or comes from the block, since neither has an entry under
  // the character.
  const named = resolveDialogueNameLocalization(character, variantId)
  return {
    name: text ?? (character.name || writtenName),
    nameVariable: variable,
    nameLocalization: named ? createLocalizationRef({ id: named.blockId }, named.field, context) : undefined,
  }
}

/** Where a character's name stands in the translations. */
export function resolveDialogueNameLocalization(
  character: CharacterRecord,
  variantId: string,
): { blockId: string; field: string } | null {
  // Mixing ?? and truthiness is deliberate: a fallback of '' stops the search, giving null, while
  // a missing text goes on to character.name and the field 'name'.
  const { text } = readNameVariant(character, variantId)
  if (!(text ?? character.name)) return null
  return { blockId: `character:${character.id}`, field: text ? `nameVariant.${variantId}` : 'name' }
}

/** An empty fallback is a text too: the speaker stays nameless until the variable is set. */
function readNameVariant(character: CharacterRecord, variantId: string): { text?: string; variable?: string } {
  // An unknown variant id finds nothing and acts like no variant at all.
  const variant = variantId ? character.nameVariants?.find(({ id }) => id === variantId) : undefined
  return variant?.source === 'variable'
    ? { text: variant.fallback, variable: variant.variableKey }
    : { text: variant?.value || undefined }
}
