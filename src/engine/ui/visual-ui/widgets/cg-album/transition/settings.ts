import { isOneOf, readLooseNumber } from '@engine/content/read'
import { SCENE_TRANSITION_MODES, type SceneTransitionMode } from '@engine/types/scene'

const DEFAULT_DURATION_MS = 300
const LONGEST_DURATION_MS = 2000

export function cgAlbumTransition(value: unknown): SceneTransitionMode {
  return isOneOf(value, SCENE_TRANSITION_MODES) ? value : 'crossfade'
}

/** Empty text counts as 0, as it does for every authored number that is converted rather than read. */
export function cgAlbumTransitionDuration(value: unknown): number {
  return readLooseNumber(value ?? DEFAULT_DURATION_MS, DEFAULT_DURATION_MS, 0, LONGEST_DURATION_MS)
}
