import { lerp } from '@engine/base/numbers'
import type {
  PortraitMeshAnimation,
  PortraitMeshLayer,
  PortraitMeshSample,
  PortraitPoint,
} from '@engine/types/portrait'
import { readStrictNumber } from '../../read'
import { ORIGIN, smoothStep } from './geometry'
import { getPortraitMeshLayers } from './record'

/** Holds one mesh of a stack, or all of them when no index is given, at another time than the rest. */
interface PortraitMeshTimeOverride {
  timeMs: number
  wrap?: boolean
  index?: number
}

/** The offsets of all points. The last keyframe holds until the end; a loop then jumps back without blending. */
function samplePortraitMeshAnimation(layer: PortraitMeshLayer, timeMs: number, wrap = true): PortraitPoint[] {
  const elapsedMs = readStrictNumber(timeMs, 0, 0)
  const localMs = layer.loop && wrap ? elapsedMs % layer.durationMs : Math.min(elapsedMs, layer.durationMs)
  const endIndex = layer.keyframes.findIndex((keyframe) => keyframe.timeMs >= localMs)
  const end = layer.keyframes.at(endIndex)
  if (!end) return []
  const start = layer.keyframes[endIndex - 1] ?? end
  const fraction = start === end ? 0 : (localMs - start.timeMs) / (end.timeMs - start.timeMs)
  const progress = start.easing === 'linear' ? fraction : smoothStep(fraction)
  const offsets = start.points.map((from, index) => {
    const to = end.points[index] ?? ORIGIN
    return { x: lerp(from.x, to.x, progress), y: lerp(from.y, to.y, progress) }
  })
  for (const index of layer.pinned) offsets[index] = { x: 0, y: 0 }
  return offsets
}

export function samplePortraitMeshLayers(
  animation: PortraitMeshAnimation | undefined,
  timeMs: number,
  override?: PortraitMeshTimeOverride,
): PortraitMeshSample[] {
  return getPortraitMeshLayers(animation).flatMap((config, index) => {
    if (!config.enabled) return []
    const time = override && (override.index ?? index) === index ? override : { timeMs, wrap: true }
    return { config, points: samplePortraitMeshAnimation(config, time.timeMs, time.wrap) }
  })
}
