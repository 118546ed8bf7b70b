/*
 * Completes a partial breath config, giving each number its own fallback and range.
 */
import { readStrictNumber } from '@engine/content/read'
import type { StageBreathConfig } from '@engine/types/camera'

/**
 * Only a literal true switches the breath on; 1 or 'true' leaves it off.
 */
export function normalizeStageBreathConfig(raw: Partial<StageBreathConfig>): StageBreathConfig {
  return {
    enabled: raw.enabled === true,
    amplitude: readStrictNumber(raw.amplitude, 1, 0, 100),
    speed: readStrictNumber(raw.speed, 1, 0.01, 100),
    rotation: readStrictNumber(raw.rotation, 0.3, 0, 180),
    speakingSteady: readStrictNumber(raw.speakingSteady, 0.5, 0, 1),
    backgroundParallax: readStrictNumber(raw.backgroundParallax, 0.65, 0, 1),
    randomness: readStrictNumber(raw.randomness, 0, 0, 1),
    jitter: readStrictNumber(raw.jitter, 0, 0, 100),
    jitterSpeed: readStrictNumber(raw.jitterSpeed, 1, 0.01, 100),
  }
}

/**
 * Built from an empty object, so it is disabled and holds the fallbacks above.
 */
export const DEFAULT_STAGE_BREATH_CONFIG: Readonly<StageBreathConfig> = normalizeStageBreathConfig({})
