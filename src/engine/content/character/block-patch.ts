import { ownValue, type UnknownRecord } from '@engine/base/records'
import type { CharacterExpression, CharacterRecord } from '@engine/types/character-record'
import type { DifferentialAssemblyPatch, DifferentialCompilationPatch } from '@engine/types/portrait'
import { readJsonText } from '../optional-fields'
import { DIFFERENTIAL_DEFAULT, normalizeDifferentialAssemblyPatch } from '../portrait/assembly'
import { characterPoses, differentialPortraitAssemblySlots, hasDifferentialAssembly } from '../portrait/poses'
import { readRecord, readTrimmed } from '../read'
import {
  DIFFERENTIAL_SKIN_AUTO,
  differentialSkinPresets,
  differentialSkinSelections,
  selectedDifferentialSkin,
} from './skin-presets'

const FACE_SLOT_KINDS = new Set(['face', 'expression'])

/** The block's own pose and appearance; the appearance is a map from slot to variant, or the JSON text of one. */
function differentialScriptPatch(props: Readonly<UnknownRecord>): DifferentialAssemblyPatch {
  return normalizeDifferentialAssemblyPatch({
    poseId: readTrimmed(props.differentialPoseId),
    selections: readJsonText(props.differentialAppearance),
  })
}

/** The slots marked as the face; where none is marked, those that expressions set and skins leave alone. */
function differentialFaceSlotKeys(character: CharacterRecord): string[] {
  const slots = differentialPortraitAssemblySlots(character)
  const marked = slots.filter(({ kind }) => FACE_SLOT_KINDS.has(kind))
  if (marked.length > 0) return marked.map(({ key }) => key)
  const byExpressions = new Set(character.expressions.flatMap((expression) => slotsSetBy(character, expression)))
  const bySkins = new Set(differentialSkinPresets(character).flatMap(({ selections }) => Object.keys(selections)))
  return slots.map(({ key }) => key).filter((key) => byExpressions.has(key) && !bySkins.has(key))
}

function slotsSetBy(character: CharacterRecord, { presentation }: CharacterExpression): string[] {
  if (presentation?.type !== 'differential') return []
  if (presentation.assembly) return Object.keys(readRecord(presentation.assembly.selections))
  const layers = characterPoses(character).find(({ id }) => id === presentation.groupId)?.layers ?? []
  return layers.flatMap(({ id, slotKey }) =>
    slotKey && ownValue(presentation.selections, id) !== undefined ? slotKey : [],
  )
}

/** What a block's skin, pose and appearance ask of the character's assembly; undefined when it has none. */
export function differentialCompilationPatch(
  character: CharacterRecord | undefined,
  props: Readonly<UnknownRecord>,
  hasExplicitExpression = readTrimmed(props.expression) !== '',
): DifferentialCompilationPatch | undefined {
  if (!character || !hasDifferentialAssembly(character)) return undefined
  const own = differentialScriptPatch(props)
  const patch: DifferentialCompilationPatch = hasExplicitExpression ? own : { ...own, inheritExpression: true }
  const skin = selectedDifferentialSkin(character, props.skin)
  if (!skin && props.skin !== DIFFERENTIAL_SKIN_AUTO) {
    // Parts picked by hand are no longer a skin, so they survive a change of pose.
    return Object.keys(own.selections).length > 0 ? { ...patch, skinPoseId: null } : patch
  }

  const poseId =
    own.poseId === DIFFERENTIAL_DEFAULT ? character.differentialPortraitAssembly?.defaultPoseId : own.poseId
  const preset = poseId === undefined || poseId === skin?.poseId ? skin : undefined

  const selections = differentialSkinSelections(character, preset)
  for (const slot of differentialFaceSlotKeys(character)) {
    if (!Object.hasOwn(selections, slot)) continue
    const chosen = ownValue(own.selections, slot)
    if (chosen !== undefined) selections[slot] = chosen
    else if (hasExplicitExpression) delete selections[slot]
  }
  return { ...patch, skinPoseId: preset?.poseId ?? null, ...(preset && { poseId: preset.poseId }), selections }
}
