import { VIDEO_LAYERS, type VideoLayer } from '@engine/types/effects'
import { readOneOf } from '../read'

export function normalizeVideoLayer(value: unknown): VideoLayer {
  return readOneOf(value, VIDEO_LAYERS, 'background')
}

/** An overlay lies above the stage, where the camera does not reach. */
export function videoLayerFollowsCamera(layer: VideoLayer, cameraBound: boolean): boolean {
  return cameraBound && layer !== 'overlay'
}
