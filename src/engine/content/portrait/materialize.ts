/*
 * Works out what a character shows once a patch is applied. The patch first changes a state made
 * of a pose and one variant per slot; that state is then translated into option ids of the
 * resulting pose, and corrections move layers by the same state. Since the state keeps variants
 * that a pose lacks, they can return in a later pose. The result carries the state, so it can
 * serve as the previous portrait of the next call.
 */
import { ownValue } from '@engine/base/records'
import type {
  CharacterAssemblyState,
  DifferentialAssemblyPacket,
  DifferentialAssemblyState,
  DifferentialPortraitConfig,
  DifferentialPortraitLayer,
  DifferentialRectOverrides,
} from '@engine/types/portrait'
import { DIFFERENTIAL_DEFAULT, normalizeDifferentialAssemblyPacket, RESET_DIFFERENTIAL_VARIANT } from './assembly'
import { differentialPortraitVariantKey } from './differential-layer'

/**
 * Applies a portrait's patch to what its character showed before, and returns the portrait of the resulting pose.
 * Its packet carries the new state on to the next line.
 */
export function materializeDifferentialPortraitAssembly(
  portrait: DifferentialPortraitConfig,
  previous?: DifferentialPortraitConfig,
  remembered?: CharacterAssemblyState,
): DifferentialPortraitConfig {
  const packet = normalizeDifferentialAssemblyPacket(portrait.assembly)
  if (!packet) return portrait
  // The previous portrait comes before the remembered state, and either counts only if it has a
  // state of this same character.
  const prior = [previous?.assembly, remembered].find(
    (holder) => holder?.state && holder.characterId === packet.characterId,
  )
  const state = applyPatch(packet, prior?.state ?? packet.state)
  const pose = ownValue(packet.poses, state.poseId)
  if (!pose) return portrait

  const { selections, explicitLayerIds, missingSlots } = selectOptions(pose, state, packet)
  const rects = correctedRects(packet, state)
  return {
    ...pose,
    layers: pose.layers.map((layer) => {
      // Layers without a correction stay the same objects and remain shared; a corrected layer is
      // copied, with a separate rect for each option.
      const rect = ownValue(rects, layer.id)
      return rect ? { ...layer, options: layer.options.map((option) => ({ ...option, rect: { ...rect } })) } : layer
    }),
    selections,
    baseSelections: { ...selections },
    explicitLayerIds,
    assembly: { ...packet, state, missingSlots },
  }
}

function choosePose({ patch, poses, defaultPoseId }: DifferentialAssemblyPacket, base?: DifferentialAssemblyState) {
  // An unknown pose in the patch leads to the default pose, not back to the current one.
  const requested = patch.poseId === DIFFERENTIAL_DEFAULT ? undefined : (patch.poseId ?? base?.poseId)
  return requested !== undefined && Object.hasOwn(poses, requested) ? requested : defaultPoseId
}

function applyPatch(packet: DifferentialAssemblyPacket, base?: DifferentialAssemblyState): DifferentialAssemblyState {
  const { patch, patchExplicitSlots } = packet
  const poseId = choosePose(packet, base)
  const poseDefaults = ownValue(packet.poseDefaultSelections, poseId) ?? packet.defaultSelections
  // A skin is chosen for one pose: what it selected does not follow the character into another.
  const carried = base?.skinPoseId && base.skinPoseId !== poseId ? undefined : base
  // Later spreads win: what was carried over beats the pose's defaults, which beat the
  // character's.
  const selections = { ...packet.defaultSelections, ...poseDefaults, ...carried?.selections }
  const explicitSlots = new Set(carried?.explicitSlots)

  for (const [slot, requested] of Object.entries(patch.selections)) {
    const isReset = requested === RESET_DIFFERENTIAL_VARIANT
    // A reset takes the pose's default. If there is none the slot is removed, whereas a variant of
    // null stays in the state and means an emptied slot.
    const variant = isReset ? ownValue(poseDefaults, slot) : requested
    if (variant === undefined) delete selections[slot]
    else selections[slot] = variant
    // Without a list of explicit slots each slot set here counts as chosen. A reset, or a slot
    // missing from the list, loses that mark even if an earlier patch gave it.
    if (!isReset && (patchExplicitSlots?.includes(slot) ?? true)) explicitSlots.add(slot)
    else explicitSlots.delete(slot)
  }

  // Undefined keeps the earlier skin pose. It is stored only while it equals the current pose, so
  // leaving that pose ends the skin for good.
  const skinPoseId = patch.skinPoseId === undefined ? base?.skinPoseId : patch.skinPoseId
  return { poseId, ...(skinPoseId === poseId && { skinPoseId }), selections, explicitSlots: [...explicitSlots] }
}

/**
 * Several layers may share a slot and change together. Layers without a slot are left out here and
 * keep the pose's selection.
 */
function layersBySlot(pose: DifferentialPortraitConfig): Map<string, DifferentialPortraitLayer[]> {
  const slots = new Map<string, DifferentialPortraitLayer[]>()
  for (const layer of pose.layers) {
    if (layer.slotKey) slots.set(layer.slotKey, [...(slots.get(layer.slotKey) ?? []), layer])
  }
  return slots
}

function optionsOfVariant(layer: DifferentialPortraitLayer, variant: string | null): string[] {
  return layer.options.filter((option) => differentialPortraitVariantKey(option) === variant).map(({ id }) => id)
}

function selectOptions(
  pose: DifferentialPortraitConfig,
  state: DifferentialAssemblyState,
  { patch }: DifferentialAssemblyPacket,
) {
  // Starts from the pose's base selections, so slots that the state does not name keep them.
  const selections = new Map(Object.entries(pose.baseSelections ?? pose.selections))
  const explicitLayerIds = new Set(pose.explicitLayerIds)
  const missingSlots: string[] = []

  for (const [slot, layers] of layersBySlot(pose)) {
    const variant = ownValue(state.selections, slot)
    if (variant === undefined) continue
    // A slot is missing only if none of its layers has the variant. With coat requested in a pose
    // that has only a uniform, the slot is reported and the uniform stays; null is never missing.
    if (variant !== null && layers.every((layer) => optionsOfVariant(layer, variant).length === 0)) {
      missingSlots.push(slot)
      continue
    }
    for (const layer of layers) {
      const fitting = optionsOfVariant(layer, variant)
      // The present option stays if it fits, otherwise the first fitting one is taken. A layer
      // without the variant is emptied when another layer of the slot has it.
      selections.set(layer.id, fitting.find((id) => id === selections.get(layer.id)) ?? fitting[0] ?? null)
      // The marks of the pose itself stay unless the patch resets the slot.
      if (state.explicitSlots?.includes(slot)) explicitLayerIds.add(layer.id)
      else if (ownValue(patch.selections, slot) === RESET_DIFFERENTIAL_VARIANT) explicitLayerIds.delete(layer.id)
    }
  }
  return { selections: Object.fromEntries(selections), explicitLayerIds: [...explicitLayerIds], missingSlots }
}

/** Of two corrections that move one layer, the one that asks for more selections wins. */
function correctedRects(
  packet: DifferentialAssemblyPacket,
  state: DifferentialAssemblyState,
): DifferentialRectOverrides {
  // A correction without conditions applies whenever its pose shows. Sorting puts the more
  // specific ones last, where they overwrite the others; the sort is stable, so between equals the
  // later in the list wins.
  const applying = packet.corrections
    .filter(({ poseId }) => poseId === state.poseId)
    .map(({ selections, rectOverrides }) => ({ conditions: Object.entries(selections), rectOverrides }))
    .filter(({ conditions }) => conditions.every(([slot, variant]) => ownValue(state.selections, slot) === variant))
    .sort((a, b) => a.conditions.length - b.conditions.length)
  // Copied because the loop writes into it and the packet's record may be shared. The expression's
  // own rects come first, so corrections override them.
  const rects = { ...ownValue(packet.expressionRectOverrides, state.poseId) }
  for (const { rectOverrides } of applying) Object.assign(rects, rectOverrides)
  return rects
}
