import { deepFreeze, ownValue } from '@engine/base/records'
import type {
  CharacterRecord,
  DifferentialPose,
  DifferentialPoseLayer,
  PortraitCanvas,
} from '@engine/types/character-record'
import type {
  DifferentialPortraitConfig,
  DifferentialRectOverrides,
  DifferentialSelections,
  DifferentialVariableRule,
} from '@engine/types/portrait'
import { isFilledText, readEntries } from '../members'
import { readRecord, readStrictNumber } from '../read'
import { resolveDifferentialDialoguePortraitCropValue } from './differential'
import { shareDifferentialLayer } from './differential-layer'
import { isLayerChoice, normalizeDifferentialPose } from './differential-pose'
import { normalizePortraitMeshAnimation } from './mesh/record'
import { authoredOptionRect, portraitRectInCanvas } from './pose-canvas'
import { normalizePortraitTree, portraitTreeRows } from './pose-tree'
import { characterPoses } from './poses'

/** What an expression changes about a pose. */
interface PoseLook {
  selections?: DifferentialSelections
  folderVisibility?: Record<string, boolean>
  rectOverrides?: DifferentialRectOverrides
  meshAnimation?: unknown
  partMeshAnimations?: Record<string, unknown>
}

/** Normalises a private copy of a portrait and freezes it, so that any number of lines can hold the same one. */
function toSharedPortrait(raw: object): DifferentialPortraitConfig | undefined {
  const portrait = deepFreeze(normalizeDifferentialPose(structuredClone(raw)))
  portrait?.layers.forEach(shareDifferentialLayer)
  return portrait
}

/** The frozen portrait of one pose, placed on the character's canvas. */
export function buildPosePortrait(
  character: CharacterRecord,
  pose: DifferentialPose,
  canvas: PortraitCanvas,
  look: PoseLook = {},
): DifferentialPortraitConfig | undefined {
  const hiddenLayerIds = new Set(
    portraitTreeRows(normalizePortraitTree(pose), { ...pose.folderVisibility, ...look.folderVisibility })
      .filter((row) => row.ancestorHidden)
      .map((row) => row.node.id),
  )
  const placeLayer = (layer: DifferentialPoseLayer) => ({
    ...layer,
    ...(hiddenLayerIds.has(layer.id) && { opacity: 0 }),
    options: layer.options.map((option) => {
      const rect = ownValue(look.rectOverrides, layer.id) ?? authoredOptionRect(pose, layer, option)
      return { ...option, rect: portraitRectInCanvas(rect, canvas) }
    }),
    variableRules: Array.isArray(layer.variableRules)
      ? layer.variableRules.map((rule) => scopeRule(rule, character.id))
      : undefined,
  })
  const selections = sanitizeDifferentialSelections(pose, look.selections)

  return toSharedPortrait({
    ...pose,
    id: `${character.id}:${pose.id}`,
    width: canvas.width,
    height: canvas.height,
    dialoguePortraitCrop: resolveDifferentialDialoguePortraitCropValue(pose, characterPoses(character)),
    meshAnimation: normalizePortraitMeshAnimation(look.meshAnimation) ?? pose.meshAnimation,
    partMeshAnimations: { ...posePartMeshes(pose), ...look.partMeshAnimations },
    feather: readStrictNumber(character.differentialPortraitFeather, 0, 0, 100),
    layers: pose.layers.map(placeLayer),
    selections,
    explicitLayerIds: Object.keys(selections),
    ...AUTHORING_FIELDS,
  })
}

/** Left out of the portrait, which already has them applied. */
const AUTHORING_FIELDS = {
  canvas: undefined,
  dialoguePortraitCropSourcePoseId: undefined,
  layerTree: undefined,
  folderVisibility: undefined,
  skinSelections: undefined,
  skinFolderVisibility: undefined,
}

/** Leaves out selections whose layer or option has been deleted since. */
function sanitizeDifferentialSelections(pose: DifferentialPose, selections: unknown): DifferentialSelections {
  return readEntries(selections, (choice, layerId) => {
    const layer = pose.layers.find(({ id }) => id === layerId)
    return layer && isLayerChoice(layer, choice) ? choice : undefined
  })
}

/** A bare name is one of the character's own variables. */
function scopeRule(rule: DifferentialVariableRule, characterId: string): DifferentialVariableRule {
  const { variable, scope } = readRecord(rule)
  if (!isFilledText(variable) || scope === 'global' || variable.includes('.')) return rule
  return { ...rule, variable: `${characterId}.${variable}` }
}

/** Layers of one slot move together: one without a mesh borrows the first that its slot has. */
function posePartMeshes({ layers, partMeshAnimations }: DifferentialPose): Record<string, unknown> {
  const ownMesh = (layer: DifferentialPoseLayer) => ownValue(partMeshAnimations, layer.id)
  return Object.fromEntries(
    layers.map((layer) => {
      const slotMates = layer.slotKey ? layers.filter(({ slotKey }) => slotKey === layer.slotKey) : []
      return [layer.id, [layer, ...slotMates].map(ownMesh).find(Boolean)]
    }),
  )
}
