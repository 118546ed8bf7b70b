import { ownValue } from '@engine/base/records'
import type {
  DifferentialAssemblySelections,
  DifferentialPortraitConfig,
  DifferentialPortraitLayer,
  DifferentialPortraitOption,
  PortraitCrop,
} from '@engine/types/portrait'
import { readRecord } from '../read'
import { isValidKey, normalizeDifferentialAssemblyPacket } from './assembly'
import { differentialPortraitVariantKey } from './differential-layer'
import { normalizeDifferentialPose } from './differential-pose'

type CropHolder = Pick<DifferentialPortraitConfig, 'id' | 'dialoguePortraitCrop' | 'dialoguePortraitCropSourcePoseId'>

/** Always a new record; what is frozen inside the given one is shared rather than copied. */
export function normalizeDifferentialPortrait(raw: unknown): DifferentialPortraitConfig | undefined {
  const portrait = normalizeDifferentialPose(raw)
  const assembly = portrait && normalizeDifferentialAssemblyPacket(readRecord(raw).assembly)
  return portrait && assembly ? { ...portrait, assembly } : portrait
}

function selectedOption(
  portrait: DifferentialPortraitConfig,
  layer: DifferentialPortraitLayer,
): DifferentialPortraitOption | undefined {
  const optionId = ownValue(portrait.selections, layer.id)
  return layer.options.find((option) => option.id === optionId)
}

/** The variant that each slot shows. */
export function differentialPortraitAssemblySelections(
  portrait: DifferentialPortraitConfig,
): DifferentialAssemblySelections {
  const variants = new Map<string, string | null>()
  for (const layer of portrait.layers) {
    if (!isValidKey(layer.slotKey)) continue
    const option = selectedOption(portrait, layer)
    if (option) variants.set(layer.slotKey, differentialPortraitVariantKey(option))
    else if (!variants.has(layer.slotKey)) variants.set(layer.slotKey, null)
  }
  return Object.fromEntries(variants)
}

export function differentialPortraitAssetPaths(
  portrait: Pick<DifferentialPortraitConfig, 'layers'> | undefined,
): string[] {
  const options = portrait?.layers.flatMap((layer) => layer.options) ?? []
  return [...new Set(options.flatMap((option) => [option.assetPath, ...(option.frames ?? [])]))].filter(Boolean)
}

/** The image that stands for the portrait where only one can: its lowest drawn part, else any part. */
export function differentialPortraitCoverAsset(portrait: DifferentialPortraitConfig | undefined): string | undefined {
  if (!portrait) return undefined
  for (const layer of portrait.layers) {
    const option = layer.visible !== false && layer.opacity > 0 ? selectedOption(portrait, layer) : undefined
    if (option) return option.assetPath
  }
  return differentialPortraitAssetPaths(portrait)[0]
}

/** The crop of the pose at the end of a chain of borrowed crops; the pose's own when the chain is broken or a ring. */
export function resolveDifferentialDialoguePortraitCropValue(
  pose: CropHolder,
  poses: readonly CropHolder[] = [],
): PortraitCrop | null | undefined {
  const visited = new Set([pose.id])
  let source = pose
  while (source.dialoguePortraitCropSourcePoseId) {
    const lender = poses.find(({ id }) => id === source.dialoguePortraitCropSourcePoseId)
    if (!lender || visited.has(lender.id)) return pose.dialoguePortraitCrop
    visited.add(lender.id)
    source = lender
  }
  return source.dialoguePortraitCrop
}

/** Returns undefined when the whole portrait shows. */
export function resolveDifferentialDialoguePortraitCrop(
  pose: CropHolder,
  fallback: PortraitCrop | undefined,
  poses: readonly CropHolder[] = [],
): PortraitCrop | undefined {
  const crop = resolveDifferentialDialoguePortraitCropValue(pose, poses)
  return crop === undefined ? fallback : (crop ?? undefined)
}
