import { DEFAULT_SPINE_MIX_DURATION, MAX_SPINE_TRACK_INDEX } from '@engine/content/portrait/spine'
import type { SpinePortraitConfig, SpinePortraitTrack } from '@engine/types/portrait'
import type { SpineAnimationState } from './types'

/** The main animation and the additional ones, by rising track index. */
export function spinePlaybackTracks(config: SpinePortraitConfig): SpinePortraitTrack[] {
  const { animationName, loop, additionalTracks = [] } = config
  const main = animationName ? [{ trackIndex: 0, animationName, loop, loopDelay: 0 }] : []
  return [...main, ...additionalTracks].sort((a, b) => a.trackIndex - b.trackIndex)
}

/** A track that already plays what is wanted goes on undisturbed, unless `restart` is set. */
export function applySpinePlayback(
  config: SpinePortraitConfig,
  state: SpineAnimationState,
  { restart = false } = {},
): void {
  const mixSeconds = config.defaultMixDuration ?? DEFAULT_SPINE_MIX_DURATION
  state.data.defaultMix = mixSeconds

  const tracks = spinePlaybackTracks(config)
  for (const { trackIndex, animationName, loop, loopDelay } of tracks) {
    // A delayed loop is played once at a time: see updateSpineLoopDelays.
    const loopsAtOnce = loop && loopDelay <= 0
    const entry = state.tracks[trackIndex]
    const isPlaying = entry?.animation?.name === animationName && entry.loop === loopsAtOnce
    if (restart || !isPlaying) state.setAnimation(trackIndex, animationName, loopsAtOnce)
  }

  for (let index = 0; index <= MAX_SPINE_TRACK_INDEX; index++) {
    if (!state.tracks[index] || tracks.some(({ trackIndex }) => trackIndex === index)) continue
    if (mixSeconds > 0) state.setEmptyAnimation(index, mixSeconds)
    else state.clearTrack(index)
  }
}

/** Starts each delayed loop again once it has played and rested. Called after every update. */
export function updateSpineLoopDelays({ additionalTracks }: SpinePortraitConfig, state: SpineAnimationState): void {
  if (!additionalTracks) return
  for (const { trackIndex, animationName, loop, loopDelay } of additionalTracks) {
    const entry = state.tracks[trackIndex]
    if (!loop || loopDelay <= 0 || entry?.animation?.name !== animationName) continue
    if (entry.trackTime >= entry.animation.duration + loopDelay) state.setAnimation(trackIndex, animationName, false)
  }
}

/** Whether advancing the state can change the pose. */
export function isSpinePlaybackMoving(state: SpineAnimationState): boolean {
  for (const entry of state.tracks) {
    if (!entry?.animation) continue
    const { duration } = entry.animation
    if (entry.mixingFrom || entry.trackTime < duration || (entry.loop && duration > 0)) return true
  }
  return false
}
