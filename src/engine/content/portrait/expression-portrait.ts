import { isRecord } from '@engine/base/records'
import type { CharacterExpression, CharacterRecord, DifferentialPresentation } from '@engine/types/character-record'
import type {
  DifferentialAssemblyPacket,
  DifferentialCompilationPatch,
  DifferentialPortraitConfig,
  PortraitMeshAnimation,
} from '@engine/types/portrait'
import { resolveExpressionPortraitSequence } from '../character/expression-sequence'
import { resolveExpressionAssetForSkin } from '../character/skin'
import { isFilledText } from '../members'
import { mergeDifferentialAssemblyPatches } from './assembly'
import { differentialPortraitAssemblySelections, normalizeDifferentialPortrait } from './differential'
import { resolveExpressionPoses } from './expression-poses'
import { materializeDifferentialPortraitAssembly } from './materialize'
import { hasEnabledPortraitMesh, normalizePortraitMeshAnimation } from './mesh/record'

/**
 * Names the layer, its option and the selection alike.
 */
const MESH_LAYER_ID = 'image'

/**
 * Keyed by the authored record, so editing that record in place does not refresh its entry.
 */
const meshesOfAuthored = new WeakMap<object, PortraitMeshAnimation | undefined>()
const standInExpressions = new WeakMap<CharacterRecord, CharacterExpression>()

function defaultSkin(character: CharacterRecord | undefined): string {
  return character?.portraitSkinConfig?.defaultSkin ?? ''
}

/**
 * The portrait of a differential expression in its own pose (frozen and shared), or of a meshed image as one layer.
 * Throws "PORTRAIT_CANVAS_TOO_LARGE" when the character's parts lie too far apart.
 */
function resolveExpressionDifferentialPortraitBase(
  character: CharacterRecord | undefined,
  expression: CharacterExpression | undefined,
  skin = defaultSkin(character),
): DifferentialPortraitConfig | undefined {
  if (!character || !expression) return undefined
  const { presentation } = expression
  // The skin plays no part for a differential expression.
  if (presentation?.type === 'differential')
    return resolveExpressionPoses(character, presentation, expression)?.portrait
  return !presentation || presentation.type === 'sequence'
    ? meshedImagePortrait(character, expression, skin)
    : undefined
}

/** As the base portrait, but for a character with an assembly it carries all poses and the block's patch. */
export function resolveExpressionDifferentialPortrait(
  character: CharacterRecord | undefined,
  given?: CharacterExpression,
  skin = defaultSkin(character),
  blockPatch?: DifferentialCompilationPatch,
): DifferentialPortraitConfig | undefined {
  if (!character) return undefined
  const expression = given ?? standInExpression(character)
  if (expression?.presentation?.type !== 'differential') {
    return resolveExpressionDifferentialPortraitBase(character, expression, skin)
  }
  const poses = resolveExpressionPoses(character, expression.presentation, expression)
  // Without an assembly the block's patch has no effect, and the shared frozen portrait is
  // returned as it is.
  if (!poses?.assembly) return poses?.portrait

  const assembly: DifferentialAssemblyPacket = {
    version: 1,
    characterId: character.id,
    defaultPoseId: poses.assembly.defaultPoseId,
    ...poses.assembly.catalogue,
    ...combinePatches(expression.presentation, poses.portrait, blockPatch),
  }
  // No earlier portrait is passed, so the patch lands on the defaults of the pose. What the
  // character showed before joins in when the result is materialised again with a previous
  // portrait.
  return normalizeDifferentialPortrait(materializeDifferentialPortraitAssembly({ ...poses.portrait, assembly }))
}

/**
 * Where patchExplicitSlots is left out, applyPatch treats every slot the patch sets as chosen by
 * the author.
 */
function combinePatches(
  presentation: DifferentialPresentation,
  portrait: DifferentialPortraitConfig,
  blockPatch: DifferentialCompilationPatch | undefined,
): Pick<DifferentialAssemblyPacket, 'patch' | 'patchExplicitSlots'> {
  // The expression's own look is left out here, so only what the block names changes and the rest
  // carries over from the state before.
  if (blockPatch?.inheritExpression) return { patch: mergeDifferentialAssemblyPatches(undefined, blockPatch) }
  // The expression's patch is the base and the block's patch is merged onto it.
  if (presentation.assembly) return { patch: mergeDifferentialAssemblyPatches(presentation.assembly, blockPatch) }

  // An expression without a patch of its own sets every slot, but only those its author chose may outrank rules.
  const wholeLook = { poseId: presentation.groupId, selections: differentialPortraitAssemblySelections(portrait) }
  const chosenSlots = portrait.layers
    .filter((layer) => portrait.explicitLayerIds.includes(layer.id))
    .map((layer) => layer.slotKey)
    .filter(isFilledText)
  // If the author chose only the face and the block sets hair, the patch still covers all slots of
  // the look, but the explicit ones are face and hair. The outfit then remains open to rules.
  return {
    patch: mergeDifferentialAssemblyPatches(wholeLook, blockPatch),
    patchExplicitSlots: [...new Set([...chosenSlots, ...Object.keys(blockPatch?.selections ?? {})])],
  }
}

/** A character with an assembly needs no expression: its default pose, asking for no change, stands in. */
function standInExpression(character: CharacterRecord): CharacterExpression | undefined {
  const groupId = character.differentialPortraitAssembly?.defaultPoseId
  if (groupId === undefined) return undefined
  // A new object on each call would miss the pose cache every time. The empty assembly patch also
  // matters: without it combinePatches would treat the default pose as a whole look and reset
  // every slot.
  const expression = standInExpressions.get(character) ?? {
    name: '',
    assetPath: '',
    presentation: { type: 'differential', groupId, selections: {}, assembly: { selections: {} } },
  }
  standInExpressions.set(character, expression)
  return expression
}

/** The expression's normalised mesh, the same frozen record for every line. */
export function resolveExpressionMesh({ meshAnimation }: CharacterExpression): PortraitMeshAnimation | undefined {
  if (!isRecord(meshAnimation)) return undefined
  // Tested with has, because undefined is a valid remembered result.
  if (!meshesOfAuthored.has(meshAnimation))
    meshesOfAuthored.set(meshAnimation, normalizePortraitMeshAnimation(meshAnimation))
  return meshesOfAuthored.get(meshAnimation)
}

function meshedImagePortrait(character: CharacterRecord, expression: CharacterExpression, skin: string) {
  const mesh = resolveExpressionMesh(expression)
  if (!mesh || !hasEnabledPortraitMesh(mesh)) return undefined
  const sequence = resolveExpressionPortraitSequence(character, expression, skin)
  // An empty path counts as missing, so the first frame of the sequence takes its place; if there
  // is none either, there is no portrait.
  const assetPath = resolveExpressionAssetForSkin(expression, skin) || sequence?.frames[0]
  if (!assetPath) return undefined
  const { name } = expression
  // The size comes from the mesh, not from the image. Spreading the sequence adds its frames to
  // the option, and adds nothing when there is no sequence.
  return normalizeDifferentialPortrait({
    id: `${character.id}:mesh:${name}`,
    name,
    width: mesh.width,
    height: mesh.height,
    meshAnimation: mesh,
    layers: [
      {
        id: MESH_LAYER_ID,
        name,
        defaultOptionId: MESH_LAYER_ID,
        options: [{ id: MESH_LAYER_ID, name, assetPath, ...sequence }],
      },
    ],
    explicitLayerIds: [MESH_LAYER_ID],
  })
}
