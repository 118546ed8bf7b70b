/*
 * Builds the portraits behind a differential expression and remembers them per character. A lookup
 * that misses builds the expression's own pose, and for a version 1 assembly also a catalogue of
 * all poses, their default selections and the rect corrections, laid out on one canvas. Entries
 * are found by object identity, so a changed character, presentation or mesh must be a new object;
 * an edit in place would keep returning the old portraits. Poses that no expression alters are
 * shared between expressions with an equal canvas.
 */
import { getOrCreate } from '@engine/base/maps'
import { ownValue } from '@engine/base/records'
import type {
  CharacterExpression,
  CharacterRecord,
  DifferentialPose,
  DifferentialPresentation,
  PortraitCanvas,
} from '@engine/types/character-record'
import type { DifferentialPortraitConfig, DifferentialRectOverrides } from '@engine/types/portrait'
import { mapValues } from '../members'
import { readText } from '../read'
import { type AssemblyCatalogue, normalizeDifferentialAssemblyCorrections, shareAssemblyCatalogue } from './assembly'
import { differentialPortraitAssemblySelections } from './differential'
import { portraitRectInCanvas, presentationRectOverrides, resolvePortraitCanvas } from './pose-canvas'
import { buildPosePortrait } from './pose-portrait'
import { characterPoses } from './poses'

/**
 * These sit on the expression and not on its presentation, so the cache has to compare them
 * separately.
 */
type ExpressionMeshes = Pick<CharacterExpression, 'meshAnimation' | 'partMeshAnimations'>

/** A differential expression before a block changes it. Frozen, because all lines that show the expression share it. */
interface ExpressionPoses {
  /** The expression in its own pose. */
  portrait: DifferentialPortraitConfig
  /** Only for a character with an assembly. */
  assembly?: { defaultPoseId: string; catalogue: AssemblyCatalogue }
}

interface CharacterMemory {
  /** By presentation, which survives the copies that skins make of an expression. */
  expressions: WeakMap<DifferentialPresentation, ExpressionMeshes & { poses: ExpressionPoses | undefined }>
  /** Poses as no expression has changed them, by canvas and pose id. */
  plainPoses: Map<string, DifferentialPortraitConfig | undefined>
}

const memories = new WeakMap<CharacterRecord, CharacterMemory>()

/**
 * Created on first use, and released together with the character because the map is weak.
 */
function memoryOf(character: CharacterRecord): CharacterMemory {
  return getOrCreate(memories, character, () => ({ expressions: new WeakMap(), plainPoses: new Map() }))
}

/** Returns undefined when the presentation names no pose of the character. */
export function resolveExpressionPoses(
  character: CharacterRecord,
  presentation: DifferentialPresentation,
  { meshAnimation, partMeshAnimations }: ExpressionMeshes,
): ExpressionPoses | undefined {
  const { expressions } = memoryOf(character)
  const known = expressions.get(presentation)
  // Testing the entry and not its poses lets a remembered undefined count as a hit. One entry is
  // kept per presentation, so other meshes replace it.
  if (known && known.meshAnimation === meshAnimation && known.partMeshAnimations === partMeshAnimations) {
    return known.poses
  }
  const poses = buildExpressionPoses(character, presentation, { meshAnimation, partMeshAnimations })
  expressions.set(presentation, { meshAnimation, partMeshAnimations, poses })
  return poses
}

function buildExpressionPoses(
  character: CharacterRecord,
  presentation: DifferentialPresentation,
  meshes: ExpressionMeshes,
): ExpressionPoses | undefined {
  const ownPose = characterPoses(character).find(({ id }) => id === presentation.groupId)
  if (!ownPose) return undefined
  // The canvas is resolved once and used for every pose, which keeps rects comparable when the
  // character changes pose.
  const canvas = resolvePortraitCanvas(character, presentation)
  // Meshes, selections and folder visibility of the expression apply to its own pose only.
  const portrait = buildPosePortrait(character, ownPose, canvas, {
    ...meshes,
    selections: presentation.selections,
    folderVisibility: presentation.folderVisibility,
    rectOverrides: ownValue(presentationRectOverrides(presentation), ownPose.id),
  })
  if (!portrait) return undefined
  // With any other version, or none, the expression is limited to its own pose.
  if (character.differentialPortraitAssembly?.version !== 1) return { portrait }
  return { portrait, assembly: buildAssembly(character, presentation, canvas, portrait) }
}

function buildAssembly(
  character: CharacterRecord,
  presentation: DifferentialPresentation,
  canvas: PortraitCanvas,
  ownPortrait: DifferentialPortraitConfig,
): ExpressionPoses['assembly'] {
  const authored = character.differentialPortraitAssembly
  // Keyed by id for the lookups below; the catalogue keeps the same keys.
  const poses = Object.fromEntries(characterPoses(character).map((pose) => [pose.id, pose]))
  // A default that names no existing pose gives way to the expression's pose: with poses stand and
  // sit, a default of run and an expression in sit, the result is sit.
  const defaultPoseId = ownValue(poses, readText(authored?.defaultPoseId))?.id ?? presentation.groupId
  const rectsByPose = presentationRectOverrides(presentation)
  // Corrections replace rects of layers already placed on this canvas, so their rects must be
  // converted to it as well.
  const inCanvas = (rects: DifferentialRectOverrides) => mapValues(rects, (rect) => portraitRectInCanvas(rect, canvas))

  // Taken from the unaltered poses, so that resetting a slot returns to the pose's default and not
  // to what this expression selected.
  const poseDefaultSelections = mapValues(poses, (pose) => {
    const plain = plainPose(character, pose, canvas)
    return plain && differentialPortraitAssemblySelections(plain)
  })
  // Corrections for poses that the character lacks are dropped.
  const catalogue = shareAssemblyCatalogue({
    poses: mapValues(poses, (pose) => {
      // The expression's own pose is reused with its selections. Other poses take over only the
      // rects that the expression moves in them, and without such rects the shared plain pose
      // serves.
      if (pose.id === presentation.groupId) return ownPortrait
      const rectOverrides = ownValue(rectsByPose, pose.id)
      return rectOverrides
        ? buildPosePortrait(character, pose, canvas, { rectOverrides })
        : plainPose(character, pose, canvas)
    }),
    defaultSelections: poseDefaultSelections[defaultPoseId],
    poseDefaultSelections,
    corrections: normalizeDifferentialAssemblyCorrections(authored?.corrections)
      .filter(({ poseId }) => Object.hasOwn(poses, poseId))
      .map((correction) => ({ ...correction, rectOverrides: inCanvas(correction.rectOverrides) })),
    expressionRectOverrides: mapValues(rectsByPose, inCanvas),
  })
  return { defaultPoseId, catalogue }
}

function plainPose(character: CharacterRecord, pose: DifferentialPose, canvas: PortraitCanvas) {
  const { plainPoses } = memoryOf(character)
  // The canvas is compared by content, as equal canvases may be different objects. Encoding it and
  // the id as a JSON array keeps the two apart.
  const key = JSON.stringify([canvas, pose.id])
  // A pose that yields no portrait is remembered as undefined, so has is needed to avoid building
  // it again.
  if (!plainPoses.has(key)) plainPoses.set(key, buildPosePortrait(character, pose, canvas))
  return plainPoses.get(key)
}
