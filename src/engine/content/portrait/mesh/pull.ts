import { getOrCreate } from '@engine/base/maps'
import { clamp01 } from '@engine/base/numbers'
import type { PortraitMeshLayer, PortraitPoint } from '@engine/types/portrait'
import { createGridAnchorFinder, createShapeAnchorFinder } from './anchors'
import { type ContourEdge, prepareContour } from './contour'
import { createDirectionalFalloff } from './directional-falloff'
import { radialProfile } from './falloff-profile'
import { smoothStep } from './geometry'
import { portraitMeshTopology } from './topology'

/** A picture point moves by the sum of these mesh points' offsets times their weights, whatever the time. */
interface MeshPull {
  indices: readonly number[]
  /** With falloff, strength and pins worked in. */
  weights: readonly number[]
}

type PullFinder = (x: number, y: number) => MeshPull

/** The corners of a grid cell; a shape's triangle has three. */
export const MAX_PULLING_POINTS = 4

const NO_PULL: MeshPull = { indices: [], weights: [] }
const pullFinders = new WeakMap<PortraitMeshLayer, PullFinder>()

/** Softness above 1 keeps the pull strong farther out; below 1 it fades sooner. */
export function influenceFromDistance(distance: number, softness: number): number {
  const used = clamp01(distance)
  return 1 - smoothStep(used / (used + softness * (1 - used) || 1))
}

/** From fractions of the picture to fractions of the mesh rectangle, with its rotation undone. */
function portraitMeshCanvasToLocal(layer: PortraitMeshLayer, { x, y }: PortraitPoint): PortraitPoint {
  const { rect, rotation, width, height } = layer
  if (!rotation) return { x: (x - rect.x) / rect.width, y: (y - rect.y) / rect.height }
  const dx = (x - rect.x - rect.width / 2) * width
  const dy = (y - rect.y - rect.height / 2) * height
  const cos = Math.cos(rotation)
  const sin = Math.sin(rotation)
  return {
    x: 0.5 + (dx * cos + dy * sin) / (rect.width * width),
    y: 0.5 + (dy * cos - dx * sin) / (rect.height * height),
  }
}

export function meshPullAt(layer: PortraitMeshLayer, x: number, y: number): MeshPull {
  const find = getOrCreate(pullFinders, layer, () => createPullFinder(layer))
  return find(x, y)
}

function createPullFinder(layer: PortraitMeshLayer): PullFinder {
  if (!layer.enabled) return () => NO_PULL
  const width = layer.rect.width * layer.width
  const height = layer.rect.height * layer.height
  const topology = portraitMeshTopology(layer)
  const contour = prepareContour(topology, width, height)
  const findAnchors = layer.shape
    ? createShapeAnchorFinder(topology, contour, width, height)
    : createGridAnchorFinder(layer, width, height)
  const measureFalloff = createFalloffMeasure(layer, contour)
  const pinned = new Set(layer.pinned)

  return (x, y) => {
    const local = portraitMeshCanvasToLocal(layer, { x, y })
    const { indices, weights, distance } = findAnchors(local)
    const influence = influenceFromDistance(measureFalloff(distance, local.x * width, local.y * height), layer.softness)
    if (influence <= 0) return NO_PULL
    const factor = influence * layer.strength
    return { indices, weights: indices.map((index, order) => (pinned.has(index) ? 0 : (weights[order] ?? 0) * factor)) }
  }
}

/** Turns a point's pixel distance from the mesh, and its place in the rectangle, into the share of the falloff. */
function createFalloffMeasure(
  layer: PortraitMeshLayer,
  contour: readonly ContourEdge[],
): (distance: number, x: number, y: number) => number {
  const shortSide = Math.min(layer.width, layer.height)
  if (!layer.falloffDirections?.length) return (distance) => distance / shortSide / layer.falloff
  const profile = radialProfile(layer.falloff, layer.falloffDirections)
  const { uniform } = profile
  if (uniform) return (distance) => distance / shortSide / uniform
  const directional = createDirectionalFalloff(contour, profile, shortSide)
  return (distance, x, y) => {
    if (distance === 0) return 0
    return distance >= profile.max * shortSide ? 1 : directional(x, y)
  }
}
