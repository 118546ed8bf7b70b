/** Seconds. */
export const REAL_CAMERA_MOTION_DURATION_MAX = 600
export const REAL_CAMERA_MOTION_ARC_LIMIT = 0.9
/** Degrees. */
export const REAL_CAMERA_MOTION_ROLL_LIMIT = 45
/**
 * `as const` makes both bounds read-only for the compiler; nothing freezes them at run time.
 */
export const REAL_CAMERA_BACKGROUND_DEPTH_LIMITS = { min: 1, max: 1000 } as const
