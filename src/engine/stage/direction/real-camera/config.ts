/*
 * Supplies the real camera's default settings and turns partial or doubtful input into complete
 * configurations. `normalizeRealCameraConfig` relies on `normalizeRealCameraMotion` for the nested
 * motion, and both build a new object, so the shared defaults are never handed out for changing.
 */
import { isPositive } from '@engine/base/numbers'
import { normalizeCameraEasing } from '@engine/content/easing'
import { readOneOf, readStrictNumber } from '@engine/content/read'
import {
  REAL_CAMERA_BACKGROUND_DEPTH_LIMITS,
  REAL_CAMERA_MOTION_ARC_LIMIT,
  REAL_CAMERA_MOTION_DURATION_MAX,
  REAL_CAMERA_MOTION_ROLL_LIMIT,
} from '@engine/content/stage/real-camera-limits'
import type { RealCameraConfig, RealCameraConfigInput, RealCameraMotion } from '@engine/types/camera'

const DEFAULT_REAL_CAMERA_MOTION: Readonly<RealCameraMotion> = {
  mode: 'smooth',
  duration: 0.8,
  easing: 'easeInOutSine',
  arc: 0,
  roll: 0,
}

export const DEFAULT_REAL_CAMERA_CONFIG: Readonly<RealCameraConfig> = {
  enabled: false,
  backgroundDepth: 3,
  motion: DEFAULT_REAL_CAMERA_MOTION,
}

/**
 * Fills each missing field from `defaults`, so undefined input gives a copy of them. With `{
 * duration: 2 }` as input, the easing is still the default `easeInOutSine` and the arc 0.
 */
export function normalizeRealCameraMotion(
  raw: Partial<RealCameraMotion> | undefined,
  defaults = DEFAULT_REAL_CAMERA_MOTION,
): RealCameraMotion {
  return {
    mode: readOneOf(raw?.mode, ['cut', 'smooth', 'follow'], defaults.mode),
    duration: readStrictNumber(raw?.duration, defaults.duration, 0, REAL_CAMERA_MOTION_DURATION_MAX),
    easing: normalizeCameraEasing(raw?.easing ?? defaults.easing),
    arc: readStrictNumber(raw?.arc, defaults.arc, -REAL_CAMERA_MOTION_ARC_LIMIT, REAL_CAMERA_MOTION_ARC_LIMIT),
    roll: readStrictNumber(raw?.roll, defaults.roll, -REAL_CAMERA_MOTION_ROLL_LIMIT, REAL_CAMERA_MOTION_ROLL_LIMIT),
  }
}

export function normalizeRealCameraConfig(raw: RealCameraConfigInput): RealCameraConfig {
  const { min, max } = REAL_CAMERA_BACKGROUND_DEPTH_LIMITS
  const config: RealCameraConfig = {
    enabled: raw.enabled === true,
    backgroundDepth: readStrictNumber(raw.backgroundDepth, DEFAULT_REAL_CAMERA_CONFIG.backgroundDepth, min, max),
    motion: normalizeRealCameraMotion(raw.motion),
  }
  // The key is left out unless the depth is positive, because `toRealCameraState` copies any
  // `stageDepth` that is not undefined.
  if (isPositive(raw.stageDepth)) config.stageDepth = raw.stageDepth
  return config
}
