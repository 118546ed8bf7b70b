/*
 * Turns one camera frame into the mapping that places a layer's particles on screen. The camera is
 * projected for the layer itself and once more at depth factor 2, and the difference of the two
 * offsets becomes each axis's shift per unit of depth factor. Each axis then goes from a
 * particle's position to the screen, wraps the result into the repeating area, and last divides
 * out the movement that the parent container makes by itself.
 */
import type { Size } from '@engine/base/coordinates'
import { positiveOr } from '@engine/base/numbers'
import {
  type ParticleLayerProjection,
  projectParticleCamera,
  resolveParticleLayerDepth,
} from '@engine/content/stage/follow-camera'
import type { ParticleCameraFrame } from '@engine/types/stage'
import { wrapIntoWindow } from './camera-depth'
import { generateArea } from './particle'

/** One axis of the camera's view of a layer. An offset is linear in the depth factor, so two samples give them all. */
class ViewAxis {
  constructor(
    private readonly axis: {
      center: number
      areaStart: number
      areaEnd: number
      layerOffset: number
      offsetPerDepthFactor: number
      parentOffset: number
      parentScale: number
    },
  ) {}

  /** The area repeats without end, so the result always lies in the magnified area around the view. */
  toScreen(position: number, depthFactor: number, scale: number): number {
    // With centre 500, a layer offset of -100, the same again per depth factor, and factor 2 at
    // scale 1, position 500 lands at 300.
    const { center, areaStart, areaEnd, layerOffset, offsetPerDepthFactor } = this.axis
    const screen = center + layerOffset + offsetPerDepthFactor * (depthFactor - 1) + (position - center) * scale
    // The window leaves out the camera offset, so a long pan brings particles round again instead
    // of emptying the view.
    return wrapIntoWindow(screen, center + ((areaStart + areaEnd) / 2 - center) * scale, (areaEnd - areaStart) * scale)
  }

  /**
   * Inverts the parent's own transform: the 300 above becomes 400 in a parent that is itself
   * shifted by -100 at scale 1.
   */
  toContainer(position: number, depthFactor: number, scale: number): number {
    const { center, parentOffset, parentScale } = this.axis
    return center + (this.toScreen(position, depthFactor, scale) - center - parentOffset) / parentScale
  }
}

const STILL_PARENT: ParticleLayerProjection = { offsetX: 0, offsetY: 0, scale: 1 }

/** What the camera does to all particles of one layer alike. */
export type ParticleCameraView = ReturnType<typeof resolveCameraView>

export function resolveCameraView(
  frame: ParticleCameraFrame,
  { layerDistance, parentFollowsCamera, size }: { layerDistance: number; parentFollowsCamera: boolean; size: Size },
) {
  const layer = projectParticleCamera(frame, layerDistance)
  const nearer = projectParticleCamera(frame, layerDistance, 2)
  const parent = parentFollowsCamera ? layer : STILL_PARENT
  // This divides in toContainer, so it must not be zero.
  const parentScale = positiveOr(parent.scale, 1)
  const zoom = positiveOr(layer.scale, 1)
  const area = generateArea(size)
  const axis = (offset: 'offsetX' | 'offsetY', center: number, areaStart: number, areaEnd: number) =>
    new ViewAxis({
      center,
      areaStart,
      areaEnd,
      layerOffset: layer[offset],
      offsetPerDepthFactor: nearer[offset] - layer[offset],
      parentOffset: parent[offset],
      parentScale,
    })
  return {
    layer,
    layerDepth: resolveParticleLayerDepth(frame, layerDistance),
    zoom,
    octaves: Math.log2(zoom),
    parentScale,
    area,
    x: axis('offsetX', size.width / 2, area.left, area.right),
    y: axis('offsetY', size.height / 2, area.top, area.bottom),
  }
}
