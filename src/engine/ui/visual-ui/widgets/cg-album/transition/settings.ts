import { isOneOf } from '@engine/content/read'
import { SCENE_TRANSITION_MODES, type SceneTransitionMode } from '@engine/types/scene'

const DEFAULT_DURATION_MS = 300
const LONGEST_DURATION_MS = 2000

export function cgAlbumTransition(value: unknown): SceneTransitionMode {
  return isOneOf(value, SCENE_TRANSITION_MODES) ? value : 'crossfade'
}

/** Empty text counts as 0, as it does for every authored number that is converted rather than read. */
export function cgAlbumTransitionDuration(value: unknown): number {
  const duration = Number(value ?? DEFAULT_DURATION_MS)
  return Number.isFinite(duration) ? Math.min(LONGEST_DURATION_MS, Math.max(0, duration)) : DEFAULT_DURATION_MS
}
