/*
 * Normalises a single pose: its size, its layers, and the selections that say which option each
 * layer shows. Layers come first, since selections and explicit layer ids are checked against
 * them. The resulting selections have one entry for each surviving layer and none for others, so
 * later code need not handle gaps.
 */
import { isRecord, ownValue } from '@engine/base/records'
import type {
  DifferentialPortraitConfig,
  DifferentialPortraitLayer,
  DifferentialSelections,
} from '@engine/types/portrait'
import { isFilledText, presentMembers } from '../members'
import { readList, readRecord } from '../read'
import { normalizeDifferentialLayers } from './differential-layer'
import { normalizePortraitMeshAnimation, normalizePortraitPartMeshes } from './mesh/record'
import { readPortraitCrop, readPortraitSize } from './size'

/** A differential portrait without an assembly, which is what the poses inside an assembly are. */
export function normalizeDifferentialPose(raw: unknown): DifferentialPortraitConfig | undefined {
  if (!isRecord(raw) || typeof raw.id !== 'string' || !Array.isArray(raw.layers)) return undefined
  // The size is read without an upper limit here, so a layer rectangle that gives no width takes
  // the declared one: 20000 stays 20000, though the pose's own width is capped at 16384.
  const layers = normalizeDifferentialLayers(raw.layers, readPortraitSize(raw, Infinity))
  // Setting assembly to undefined removes the one that the spread brought in. A null dialogue crop
  // is kept apart from a missing one, because null means that the whole portrait shows.
  return presentMembers({
    ...raw,
    id: raw.id,
    ...readPortraitSize(raw),
    layers,
    selections: normalizeSelections(raw.selections, layers),
    baseSelections: isRecord(raw.baseSelections) ? normalizeSelections(raw.baseSelections, layers) : undefined,
    explicitLayerIds: readList(raw.explicitLayerIds)
      .filter(isFilledText)
      .filter((id) => layers.some((layer) => layer.id === id)),
    assembly: undefined,
    dialoguePortraitCrop: raw.dialoguePortraitCrop === null ? null : readPortraitCrop(raw.dialoguePortraitCrop),
    meshAnimation: normalizePortraitMeshAnimation(raw.meshAnimation),
    partMeshAnimations: normalizePortraitPartMeshes(raw.partMeshAnimations),
  })
}

/** True for null, which hides the layer, and for the id of one of its options. */
export function isLayerChoice(layer: { options: readonly { id: string }[] }, value: unknown): value is string | null {
  return value === null || layer.options.some((option) => option.id === value)
}

function normalizeSelections(value: unknown, layers: readonly DifferentialPortraitLayer[]): DifferentialSelections {
  return Object.fromEntries(
    layers.map((layer) => {
      // Reads own properties only, so a layer called toString does not pick up the inherited
      // function.
      const given = ownValue(readRecord(value), layer.id)
      return [layer.id, isLayerChoice(layer, given) ? given : layer.defaultOptionId]
    }),
  )
}
