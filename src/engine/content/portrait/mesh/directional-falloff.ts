import { type ContourEdge, distanceToEdge } from './contour'
import {
  directionOf,
  type FalloffSector,
  type PortraitMeshFalloffProfile,
  profileRadius,
  sectorRadius,
} from './falloff-profile'

/** One direction in which an edge may reach a point first. */
interface Ray {
  /** Turns the point's signed distance from the edge's line into the scale at which the ray gets there. */
  cost: number
  /** Turn the point into the place on the edge from which the ray sets out. */
  tx: number
  ty: number
}

interface RadialEdge extends ContourEdge {
  /** The rays of each side, cheapest first. */
  positive: Ray[]
  negative: Ray[]
}

const NEGLIGIBLE = 1e-12
const PEAK_HALVINGS = 32

/**
 * Measures how much of the falloff a point outside the contour has used up: the contour is swept outwards by the
 * profile, and the result is the fraction of that sweep at which it reaches the point, at most 1.
 */
export function createDirectionalFalloff(
  contour: readonly ContourEdge[],
  profile: PortraitMeshFalloffProfile,
  shortSide: number,
): (x: number, y: number) => number {
  const edges = contour.map((edge) => prepareRadialEdge(edge, profile))
  return (x, y) => {
    let best = shortSide
    for (const edge of edges) {
      if (distanceToEdge(edge, x, y) >= best * profile.max) continue
      best = Math.min(best, radialSegmentDistance(edge, profile, x - edge.x, y - edge.y))
    }
    return best / shortSide
  }
}

function prepareRadialEdge(edge: ContourEdge, profile: PortraitMeshFalloffProfile): RadialEdge {
  const angles = profile.sectors.flatMap((sector) => [sector.from, ...reachPeaks(edge, sector)])
  const rays = angles.flatMap((angle): Ray[] => {
    const across = Math.cos(angle) * edge.dy - Math.sin(angle) * edge.dx
    if (Math.abs(across) < NEGLIGIBLE) return []
    return [
      {
        cost: 1 / (across * profileRadius(profile, angle)),
        tx: -Math.sin(angle) / across,
        ty: Math.cos(angle) / across,
      },
    ]
  })
  return {
    ...edge,
    positive: rays.filter((ray) => ray.cost > 0).sort((a, b) => a.cost - b.cost),
    negative: rays.filter((ray) => ray.cost < 0).sort((a, b) => b.cost - a.cost),
  }
}

/** The directions inside a sector in which the profile reaches farthest across the edge. */
function reachPeaks({ dx, dy }: ContourEdge, sector: FalloffSector): number[] {
  const alongEdge = [directionOf(dx, dy), directionOf(-dx, -dy)].filter(
    (angle) => angle > sector.from && angle < sector.to,
  )
  const cuts = [sector.from, ...alongEdge.sort((a, b) => a - b), sector.to]
  const across = (angle: number) => dx * Math.sin(angle) - dy * Math.cos(angle)
  const along = (angle: number) => dx * Math.cos(angle) + dy * Math.sin(angle)

  return cuts.flatMap((start, index) => {
    let low = start
    let high = cuts[index + 1] ?? start
    if (high - low < NEGLIGIBLE) return []
    const side = across((low + high) / 2) >= 0 ? 1 : -1
    const growth = (angle: number) => side * (sector.slope * across(angle) + sectorRadius(sector, angle) * along(angle))
    if (growth(low) <= 0 || growth(high) >= 0) return []
    for (let halving = 0; halving < PEAK_HALVINGS; halving++) {
      const middle = (low + high) / 2
      if (growth(middle) > 0) low = middle
      else high = middle
    }
    return [(low + high) / 2]
  })
}

/** Pixels per unit of radius at which the swept edge reaches a point, given as its offset from the edge's start. */
function radialSegmentDistance(edge: RadialEdge, profile: PortraitMeshFalloffProfile, x: number, y: number): number {
  const fromEnd = (offsetX: number, offsetY: number) =>
    Math.hypot(offsetX, offsetY) / profileRadius(profile, directionOf(offsetX, offsetY))
  const best = Math.min(fromEnd(x, y), fromEnd(x - edge.dx, y - edge.dy))
  const side = x * edge.dy - y * edge.dx
  for (const ray of side >= 0 ? edge.positive : edge.negative) {
    const scale = side * ray.cost
    if (scale >= best) break
    const origin = x * ray.tx + y * ray.ty
    if (origin >= 0 && origin <= 1) return scale
  }
  return best
}
