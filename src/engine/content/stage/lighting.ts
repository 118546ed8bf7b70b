/*
 * Holds the default scene lighting and normalises an authored value member by member, so one
 * unreadable member does not cost the others.
 */
import { deepFreeze, isRecord } from '@engine/base/records'
import type { SceneLightingConfig } from '@engine/types/scene'
import { readBoolean, readList, readLooseNumber, readTrimmed } from '../read'

export const DEFAULT_SCENE_LIGHTING: Readonly<SceneLightingConfig> = deepFreeze({
  enabled: true,
  ambient: 0.35,
  intensity: 1.2,
  color: '#ffd6a0',
  position: [0.7, 0.25, 0.8],
})

/**
 * Undefined means that there was no record at all; an empty record gives the full defaults.
 */
export function normalizeSceneLightingConfig(value: unknown): SceneLightingConfig | undefined {
  if (!isRecord(value)) return undefined
  const defaults = DEFAULT_SCENE_LIGHTING
  // Lower-cased first, because the pattern below takes six lower-case digits. A short form such as
  // "#abc" gives the default colour.
  const color = readTrimmed(value.color).toLowerCase()
  const [x, y, height] = readList(value.position)
  return {
    enabled: readBoolean(value.enabled, defaults.enabled),
    ambient: readLooseNumber(value.ambient, defaults.ambient, 0, 1),
    intensity: readLooseNumber(value.intensity, defaults.intensity, 0, 4),
    color: /^#[0-9a-f]{6}$/.test(color) ? color : defaults.color,
    position: [
      readLooseNumber(x, defaults.position[0], 0, 1),
      readLooseNumber(y, defaults.position[1], 0, 1),
      readLooseNumber(height, defaults.position[2], 0.05, 2),
    ],
  }
}
