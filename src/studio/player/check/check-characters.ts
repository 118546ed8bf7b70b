/*
 * Compares the names that a character's record uses for skins, poses, layers and options with
 * those the same record defines, and returns a text for each one it lacks. checkCharacters gathers
 * the findings, and their place is put in front from the inside out: layer, expression, character.
 * The layers' defaults and the expressions' selections both end in checkOption, where a null or
 * absent option passes.
 */
import { resolveCharacterAttributeValue } from '@engine/content/character/attributes'
import { readCharacters } from '@engine/content/character/record'
import { characterPoses } from '@engine/content/portrait/poses'
import { readRecord, readText, readTrimmed, recordsOf } from '@engine/content/read'
import type { CharacterExpression, CharacterRecord, DifferentialPose } from '@engine/types/character-record'
import type { ProjectMeta } from '@engine/types/project-meta'
import { checkName, unknownName } from './project-names'

type Layer = DifferentialPose['layers'][number]

/** The layers and skins of the project's characters that name what does not exist, one text each. */
export function checkCharacters({ characters }: ProjectMeta): string[] {
  const template = recordsOf(characters?.attributeTemplate)
  return readCharacters(characters?.characters).flatMap((character) =>
    [
      ...checkSkinNames(character, template),
      ...characterPoses(character).flatMap(({ layers }) => layers.flatMap(checkLayer)),
      ...character.expressions.flatMap((expression) =>
        checkExpression(character, expression).map((finding) => `表情 "${expression.name}"：${finding}`),
      ),
    ].map((finding) => `角色 "${character.id}"：${finding}`),
  )
}

/** The default skin, and the one that the character's variable names at first. */
function checkSkinNames(
  character: CharacterRecord,
  template: Parameters<typeof resolveCharacterAttributeValue>[2],
): string[] {
  const { skins = [], defaultSkin = '', attributeName } = character.portraitSkinConfig ?? {}
  // Without skins, the variable is one like any other.
  if (skins.length === 0) return []
  const attribute = readTrimmed(attributeName)
  const value = attribute ? resolveCharacterAttributeValue(character, attribute, template) : ''
  // Null becomes the empty text first, since String(null) would be looked up as a skin called
  // "null". With the skins summer and winter, an outfit of 'sumer' is reported and "summer"
  // suggested.
  return [defaultSkin, String(value ?? '').trim()].flatMap((skin) => checkName('皮肤', skin, skins))
}

function checkLayer(layer: Layer): string[] {
  const { defaultOptionId, blink, mouth, variableRules } = layer
  // Blinking, mouth and variable rules each name an option by optionId; a part that is absent
  // gives undefined, which passes as an empty name.
  const named = [readRecord(blink), readRecord(mouth), ...recordsOf(variableRules)].map(({ optionId }) => optionId)
  return [defaultOptionId, ...named].flatMap((optionId) => checkOption(layer, optionId))
}

function checkOption({ id, options }: Layer, optionId: unknown): string[] {
  const known = options.map((option) => option.id)
  return checkName('选项', readText(optionId), known).map((finding) => `图层 "${id}" ${finding}`)
}

function checkExpression(character: CharacterRecord, { skinAssetPaths, presentation }: CharacterExpression): string[] {
  const skins = character.portraitSkinConfig?.skins ?? []
  const findings = Object.keys(readRecord(skinAssetPaths)).flatMap((skin) => checkName('皮肤', skin, skins))
  if (presentation?.type !== 'differential') return findings

  const poses = characterPoses(character)
  const pose = poses.find(({ id }) => id === presentation.groupId)
  // Without the pose there are no layers to compare the selections with, so they are left alone.
  if (!pose) {
    const known = poses.map(({ id }) => id)
    return [...findings, unknownName('分层立绘（groupId）', readText(presentation.groupId), known)]
  }
  // The key is a layer, the value its option. { eyes: 'shot', eye: 'shut' } gives an unknown
  // option for the first and an unknown layer for the second, whose option is not judged.
  for (const [layerId, optionId] of Object.entries(readRecord(presentation.selections))) {
    const layer = pose.layers.find(({ id }) => id === layerId)
    const known = pose.layers.map(({ id }) => id)
    findings.push(...(layer ? checkOption(layer, optionId) : [unknownName('图层', layerId, known)]))
  }
  return findings
}
