import { isFiniteNumber } from '@engine/base/numbers'
import type {
  CharacterRecord,
  DifferentialPose,
  DifferentialPoseLayer,
  DifferentialPoseOption,
  DifferentialPresentation,
  PortraitCanvas,
} from '@engine/types/character-record'
import type { DifferentialRectOverrides, PortraitRect } from '@engine/types/portrait'
import { readEntries } from '../members'
import { normalizeDifferentialAssemblyCorrections, normalizeDifferentialRectOverrides } from './assembly'
import { characterPoses } from './poses'
import { MAX_PORTRAIT_CANVAS_SIDE, readPortraitRect, readPortraitSize } from './size'

function hasArea({ x, y, width, height }: PortraitRect): boolean {
  return [x, y, width, height].every(isFiniteNumber) && width > 0 && height > 0
}

function validPortraitCanvas(canvas: PortraitRect): boolean {
  return hasArea(canvas) && Math.max(canvas.width, canvas.height) <= MAX_PORTRAIT_CANVAS_SIDE
}

/** The first canvas that a pose states; without one, a fixed canvas as large as the largest pose. */
function characterPortraitCanvas(poses: readonly DifferentialPose[]): PortraitCanvas {
  const sizes = poses.length > 0 ? poses.map((pose) => readPortraitSize(pose)) : [readPortraitSize({})]
  const largest = {
    width: Math.max(...sizes.map(({ width }) => width)),
    height: Math.max(...sizes.map(({ height }) => height)),
  }
  const stated = poses.find((pose) => pose.canvas)?.canvas
  const rect = readPortraitRect(stated, largest)
  return { mode: stated?.mode === 'dynamic' ? 'dynamic' : 'fixed', ...rect, ...readPortraitSize(rect) }
}

/** Where an option is drawn, in the coordinates in which its pose was authored. */
export function authoredOptionRect(
  pose: DifferentialPose,
  layer: DifferentialPoseLayer,
  option: DifferentialPoseOption,
): PortraitRect {
  return readPortraitRect(option.rect ?? layer.rect, readPortraitSize(pose, Infinity))
}

/** The smallest canvas of whole pixels around every drawn part. */
function calculatePortraitCanvas(
  poses: readonly DifferentialPose[],
  canvas: PortraitCanvas = characterPortraitCanvas(poses),
  extraRects: readonly PortraitRect[] = [],
): PortraitCanvas {
  const drawn = poses.flatMap((pose) =>
    pose.layers.flatMap((layer) =>
      layer.options
        .filter((option) => option.assetPath || option.frames?.length)
        .map((option) => authoredOptionRect(pose, layer, option)),
    ),
  )
  const rects = [...drawn, ...extraRects.filter(hasArea)]
  if (rects.length === 0) return { ...canvas, mode: 'dynamic' }

  const x = Math.floor(rects.reduce((left, rect) => Math.min(left, rect.x), Infinity))
  const y = Math.floor(rects.reduce((top, rect) => Math.min(top, rect.y), Infinity))
  const right = Math.ceil(rects.reduce((edge, rect) => Math.max(edge, rect.x + rect.width), -Infinity))
  const bottom = Math.ceil(rects.reduce((edge, rect) => Math.max(edge, rect.y + rect.height), -Infinity))
  const fitted: PortraitCanvas = {
    mode: 'dynamic',
    x,
    y,
    width: Math.max(1, right - x),
    height: Math.max(1, bottom - y),
  }
  if (!validPortraitCanvas(fitted)) throw new Error('PORTRAIT_CANVAS_TOO_LARGE')
  return fitted
}

/** A presentation's usable rectangles, by pose and layer. */
export function presentationRectOverrides({
  rectOverrides,
}: DifferentialPresentation): Record<string, DifferentialRectOverrides> {
  return readEntries(rectOverrides, normalizeDifferentialRectOverrides)
}

/**
 * Every place to which a correction or an expression moves a part. All the character's expressions count, not only
 * the given one: a canvas that changed with the expression would make the character jump in size.
 */
function assemblyCalibrationRects(character: CharacterRecord, presentation: DifferentialPresentation): PortraitRect[] {
  const corrections = normalizeDifferentialAssemblyCorrections(character.differentialPortraitAssembly?.corrections)
  const byExpressions = [presentation, ...(character.expressions ?? []).map((expression) => expression?.presentation)]
    .filter((candidate) => candidate?.type === 'differential')
    .flatMap((candidate) => Object.values(presentationRectOverrides(candidate)))
  return [...corrections.map(({ rectOverrides }) => rectOverrides), ...byExpressions].flatMap((rects) =>
    Object.values(rects),
  )
}

/** The one canvas on which all poses of the character are drawn. */
export function resolvePortraitCanvas(
  character: CharacterRecord,
  presentation: DifferentialPresentation,
): PortraitCanvas {
  const poses = characterPoses(character)
  const canvas = characterPortraitCanvas(poses)
  if (canvas.mode === 'fixed') return canvas
  return calculatePortraitCanvas(poses, canvas, assemblyCalibrationRects(character, presentation))
}

export function portraitRectInCanvas(rect: PortraitRect, canvas: PortraitCanvas): PortraitRect {
  return { ...rect, x: rect.x - canvas.x, y: rect.y - canvas.y }
}
