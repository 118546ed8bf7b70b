/*
 * Builds a new empty stage on each call, copying the camera defaults so that setting a camera
 * field leaves them unchanged.
 */
import type { StageSnapshot } from '@engine/types/stage'
import { DEFAULT_CAMERA, DEFAULT_PORTRAIT_CAMERA, DEFAULT_REAL_CAMERA } from './camera'

export function createEmptySnapshot(): StageSnapshot {
  return {
    scene: { layers: [], leavingLayers: [] },
    characters: [],
    camera: { ...DEFAULT_CAMERA },
    portraitCamera: { ...DEFAULT_PORTRAIT_CAMERA },
    realCamera: { ...DEFAULT_REAL_CAMERA },
    generation: 0,
  }
}
