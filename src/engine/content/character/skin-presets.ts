import { ownValue } from '@engine/base/records'
import type { CharacterRecord, DifferentialPose, DifferentialPoseLayer } from '@engine/types/character-record'
import type { DifferentialAssemblySelections } from '@engine/types/portrait'
import { distinctBy } from '../members'
import { isValidKey, normalizeDifferentialAssemblySelections, RESET_DIFFERENTIAL_VARIANT } from '../portrait/assembly'
import { differentialPortraitVariantKey } from '../portrait/differential-layer'
import { characterPoses, differentialPortraitAssemblySlots, hasDifferentialAssembly } from '../portrait/poses'
import { readList, readRecord } from '../read'

/** As a block's skin, puts every slot back to its pose's default. */
export const DIFFERENTIAL_SKIN_AUTO = 'auto'

const MAX_SKIN_PRESETS = 128
const MAX_PRESET_NAME_LENGTH = 256

interface DifferentialSkinPreset {
  id: string
  name: string
  poseId?: string
  selections: DifferentialAssemblySelections
}

interface DifferentialScriptSlot {
  kind: string
  key: string
  name: string
  options: { key: string; name: string }[]
}

export function normalizeDifferentialSkinPresets(value: unknown): DifferentialSkinPreset[] {
  const presets = readList(value)
    .slice(0, MAX_SKIN_PRESETS)
    .map(readRecord)
    .flatMap(({ id, name, poseId, selections }) => {
      if (!isValidKey(id) || id === DIFFERENTIAL_SKIN_AUTO) return []
      if (typeof name !== 'string' || !name.trim() || name.length > MAX_PRESET_NAME_LENGTH) return []
      return {
        id,
        name: name.trim(),
        ...(isValidKey(poseId) && { poseId }),
        selections: normalizeDifferentialAssemblySelections(selections),
      }
    })
  return distinctBy(presets, (preset) => preset.id)
}

function slotOf(layer: DifferentialPoseLayer): string {
  return layer.slotKey || layer.id
}

/** The pose a preset names; for one that names none, the pose that alone offers most of its variants. */
function resolveDifferentialSkinPresetPoseId(
  preset: DifferentialSkinPreset,
  poses: readonly DifferentialPose[],
  defaultPoseId: string | undefined,
): string | undefined {
  if (preset.poseId) return poses.find(({ id }) => id === preset.poseId)?.id
  const scores = poses.map((pose) => countOfferedVariants(pose, preset.selections))
  const best = Math.max(...scores)
  const leaders = poses.filter((_, index) => scores[index] === best)
  if (best > 0 && leaders.length === 1) return leaders[0]?.id
  return (poses.find(({ id }) => id === defaultPoseId) ?? poses[0])?.id
}

function countOfferedVariants(pose: DifferentialPose, selections: DifferentialAssemblySelections): number {
  return Object.entries(selections).filter(
    ([slot, variant]) =>
      variant !== RESET_DIFFERENTIAL_VARIANT &&
      pose.layers.some(
        (layer) =>
          slotOf(layer) === slot && layer.options.some((option) => differentialPortraitVariantKey(option) === variant),
      ),
  ).length
}

function presetPoseId(character: CharacterRecord, preset: DifferentialSkinPreset): string | undefined {
  const defaultPoseId = character.differentialPortraitAssembly?.defaultPoseId
  return resolveDifferentialSkinPresetPoseId(preset, characterPoses(character), defaultPoseId)
}

/** The character's usable presets, each with its pose. */
export function differentialSkinPresets(character: CharacterRecord): Required<DifferentialSkinPreset>[] {
  return normalizeDifferentialSkinPresets(character.differentialPortraitAssembly?.skinPresets).flatMap((preset) => {
    const poseId = presetPoseId(character, preset)
    return poseId === undefined ? [] : { ...preset, poseId }
  })
}

/** The preset that a block's skin names, by id or else by name. */
export function selectedDifferentialSkin(
  character: CharacterRecord,
  skin: unknown,
): Required<DifferentialSkinPreset> | undefined {
  if (!skin || skin === DIFFERENTIAL_SKIN_AUTO) return undefined
  const presets = differentialSkinPresets(character)
  return presets.find(({ id }) => id === skin) ?? presets.find(({ name }) => name === skin)
}

/** A skin speaks for every slot: those that it does not mention go back to their defaults. */
export function differentialSkinSelections(
  character: CharacterRecord,
  preset?: DifferentialSkinPreset,
): DifferentialAssemblySelections {
  const poseId = preset && presetPoseId(character, preset)
  if (preset && poseId === undefined) return {}
  return Object.fromEntries(
    differentialPortraitAssemblySlots(character, poseId).map(({ key }) => {
      const variant = ownValue(preset?.selections, key)
      return [key, variant === undefined ? RESET_DIFFERENTIAL_VARIANT : variant]
    }),
  )
}

/** @public For an editor that offers what a block may change about a layered figure. */
export function collectDifferentialScriptSlots(character: CharacterRecord): DifferentialScriptSlot[] {
  if (!hasDifferentialAssembly(character)) return []
  return differentialPortraitAssemblySlots(character).map(({ variants, ...slot }) => ({
    ...slot,
    options: variants.filter(({ key }) => key).map(({ key, name }) => ({ key, name })),
  }))
}

/**
 * Poses imported apart may use different keys for one slot; its display name then ties them together.
 * @public For an editor that offers the main slot first.
 */
export function differentialPrimarySlotKeyForPose(character: CharacterRecord, poseId: string): string | undefined {
  const primaryKey = character.differentialPortraitAssembly?.primarySlotKey
  const poses = characterPoses(character)
  const pose = poses.find(({ id }) => id === poseId)
  if (!primaryKey || !pose || !hasDifferentialAssembly(character)) return undefined
  const isPrimary = (layer: DifferentialPoseLayer) => slotOf(layer) === primaryKey
  if (pose.layers.some(isPrimary)) return primaryKey

  const displayName = (layer: DifferentialPoseLayer | undefined) => layer?.slotName || layer?.name
  const primaryName = displayName(poses.flatMap(({ layers }) => layers).find(isPrimary))
  const namesake = primaryName ? pose.layers.find((layer) => displayName(layer) === primaryName) : undefined
  return namesake && slotOf(namesake)
}
