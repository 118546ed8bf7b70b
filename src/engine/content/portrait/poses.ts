/*
 * Gives the rest of the engine a cleaned list of a character's poses and derives assembly slots
 * from it. Cleaning happens once per groups array, and the result is cached and shared between
 * callers. The slot list is built anew on each call by merging layers with the same slotKey across
 * poses.
 */
import { isRecord } from '@engine/base/records'
import type { CharacterRecord, DifferentialPose } from '@engine/types/character-record'
import { distinctBy } from '../members'
import { optionalText } from '../optional-fields'
import { DEFAULT_SLOT_KIND } from './assembly'
import { differentialPortraitVariantKey } from './differential-layer'

/**
 * Keyed by the identity of the groups array, so an edit inside the same array is not noticed once
 * it has been read. A changed character needs a new array. The weak keys let unused entries be
 * collected.
 */
const posesOfGroups = new WeakMap<readonly DifferentialPose[], readonly DifferentialPose[]>()

interface DifferentialAssemblySlot {
  key: string
  name: string
  kind: string
  variants: { key: string; name: string; assetPath: string; poseIds: string[] }[]
}

/** The character's poses, each id once, less the poses, layers and options that are too damaged to walk through. */
export function characterPoses({ differentialPortraitGroups: groups }: CharacterRecord): readonly DifferentialPose[] {
  if (!Array.isArray(groups)) return []
  let poses = posesOfGroups.get(groups)
  if (!poses) {
    const usable = groups.filter((pose) => hasId(pose) && Array.isArray(pose.layers))
    // Poses and layers are copied, but the option objects are still those of the character record,
    // so callers must not change them.
    poses = distinctBy(usable, ({ id }) => id).map((pose) => ({
      ...pose,
      layers: pose.layers
        .filter((layer) => hasId(layer) && Array.isArray(layer.options))
        .map((layer) => ({ ...layer, slotKey: optionalText(layer.slotKey), options: layer.options.filter(hasId) })),
    }))
    posesOfGroups.set(groups, poses)
  }
  return poses
}

function hasId(value: unknown): boolean {
  return isRecord(value) && typeof value.id === 'string'
}

export function hasDifferentialAssembly(character: CharacterRecord | undefined): boolean {
  return character?.differentialPortraitAssembly?.version === 1 && characterPoses(character).length > 0
}

/** The slots of all poses, or of one, each with the variants it offers and the poses that have them. */
export function differentialPortraitAssemblySlots(
  character: CharacterRecord,
  poseId?: string,
): DifferentialAssemblySlot[] {
  const slots = new Map<string, DifferentialAssemblySlot>()
  for (const pose of characterPoses(character)) {
    // An empty poseId counts as no filter.
    if (poseId && pose.id !== poseId) continue
    for (const { slotKey, slotName, slotKind, name, options } of pose.layers) {
      if (!slotKey) continue
      // The first layer met with this key decides the slot's name and kind; later ones add
      // variants.
      const slot = slots.get(slotKey) ?? {
        key: slotKey,
        name: slotName || name || '',
        kind: slotKind || DEFAULT_SLOT_KIND,
        variants: [],
      }
      slots.set(slotKey, slot)
      for (const option of options) {
        const key = differentialPortraitVariantKey(option)
        const known = slot.variants.find((variant) => variant.key === key)
        // If poses a and b both offer a variant with the same key, it is listed once with poseIds
        // a and b. Its name and path come from the first option found.
        if (!known)
          slot.variants.push({ key, name: option.name ?? '', assetPath: option.assetPath ?? '', poseIds: [pose.id] })
        else if (!known.poseIds.includes(pose.id)) known.poseIds.push(pose.id)
      }
    }
  }
  return [...slots.values()]
}
