import { finiteOr, isFiniteNumber, positiveOr } from '@engine/base/numbers'
import { readOneOf, readTrimmed } from '@engine/content/read'
import { normalizeCameraDistance } from '@engine/content/stage/character-camera'
import type { CharacterFocusData } from '@engine/types/character'
import type { CharacterFocusInput, StageCharacterFocus } from '@engine/types/stage'
import { normalizeFocus } from '../../direction/stage-character-focus'
import type { CharacterStage } from '../character-stage'

const MIN_CAMERA_ZOOM = 0.1

/** What a request asks of the portrait camera. */
export interface FocusCameraRequest {
  motion: 'focus' | 'clear' | 'none'
  zoom?: number
  movesScene: boolean
  /** Absent for the centre of the screen. */
  centerPosition?: string
  depthBlur?: number
  depthBlurBackground: boolean
}

/** As the director reads a focus, except that a scale of 0 or less counts as none. */
export function normalizeCharacterFocus(focus: Partial<CharacterFocusInput> = {}): StageCharacterFocus {
  return normalizeFocus({ ...focus, focusScale: positiveOr(focus.focusScale, 1) })
}

/** Returns undefined for a request that leaves the camera alone. */
export function readFocusCameraRequest(data: CharacterFocusData): FocusCameraRequest | undefined {
  const motion = readOneOf(data.cameraMotion, ['focus', 'clear'], 'none')
  const zoom = isFiniteNumber(data.cameraZoom) ? Math.max(MIN_CAMERA_ZOOM, data.cameraZoom) : undefined
  if (motion === 'none' && zoom === undefined) return undefined
  const centersOnScreen = data.cameraCenterMode === 'anchor' || data.cameraCenterMode === 'visual'
  return {
    motion,
    zoom,
    movesScene: data.cameraTargets === 'sceneAndCharacters',
    centerPosition: centersOnScreen ? undefined : readTrimmed(data.cameraCenterPosition) || undefined,
    depthBlur: data.depthBlur === undefined ? undefined : Math.max(0, finiteOr(data.depthBlur, 0)),
    depthBlurBackground: data.depthBlurBackground === true,
  }
}

/** The focus that the snapshot gives the character at this moment. */
export function readCurrentFocus(stage: CharacterStage, id: string): StageCharacterFocus {
  return normalizeCharacterFocus(stage.findEntry(id)?.focus)
}

/** The depth at which the camera sees the character under that focus. */
export function resolveFocusDistance(stage: CharacterStage, id: string, focus: StageCharacterFocus): number {
  return normalizeCameraDistance(focus.focusDistance ?? stage.findEntry(id)?.cameraDistance)
}

export function createCharacterFocusStepInput(id: string, focus: StageCharacterFocus): CharacterFocusInput {
  return { characterIds: [id], ...focus }
}
