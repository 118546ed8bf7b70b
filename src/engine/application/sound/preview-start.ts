import { positiveOr } from '@engine/base/numbers'
import type { SoundTrack } from '@engine/types/sound'
import { log } from './log'
import { play } from './play'
import { FORMATTED_SOUND_ID } from './sound-id'
import type { SoundState } from './state'
import { loadTrack } from './tracks'

/** Starts the track as it would sound `offsetMs` after its cue, with what is left of its fade-in. */
export function startTrackForPreview(state: SoundState, track: SoundTrack, offsetMs: number): void {
  const { type, id } = track
  if (state.destroyed || !id) return
  const startOffset = positiveOr(offsetMs, 0)
  const fadeMs = positiveOr(track.fadeDuration, 0)
  const fade = fadeMs > startOffset ? { fadeDuration: fadeMs - startOffset, fadeFrom: startOffset / fadeMs } : {}
  loadTrack(state, track)
  play(state, { type, id, skipIfSame: true, startOffset, ...fade }).catch((error: unknown) =>
    log.warn(`⚠️ [音频系统] 预览按时间线位置开播失败: ${FORMATTED_SOUND_ID(type, id)}`, error),
  )
}
