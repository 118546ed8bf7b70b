import { QEVSoundType } from '@engine/types/kinds'
import { endWhenMaterialized } from './materialization'
import { play, resume } from './play'
import { discardSeekSoundTransaction } from './seek-recording'
import { FORMATTED_SOUND_ID, IS_SOUND_ID_KIND_OF_TYPE, SOUND_ID_WITHOUT_TYPE_PREFIX } from './sound-id'
import type { SeekSoundIntent, SeekSoundTransaction, SoundState } from './state'
import { pause, stop } from './stop'
import { loadTrack } from './tracks'
import { applyStoryVolume } from './volumes'

/** Starts come first, in the order the replay met them. What cannot be taken back comes last, in one step. */
export async function completeSeekSoundTransaction(state: SoundState, signal?: AbortSignal): Promise<void> {
  const seek = state.seekSoundTransaction
  if (seek?.phase !== 'recording') return
  seek.phase = 'committing'
  function isAlive(): boolean {
    if (signal?.aborted && state.seekSoundTransaction === seek) discardSeekSoundTransaction(state)
    return state.seekSoundTransaction === seek
  }

  for (const intent of seek.intents.values()) {
    if (!isAlive()) return
    const { playbackAction, latestTrack } = intent
    const track = playbackAction === 'play' ? intent.playTrack : latestTrack
    if (track) loadTrack(state, track)
    if (playbackAction !== 'play' && playbackAction !== 'resume') continue
    await materialize(state, seek, intent)
    if (isAlive() && latestTrack && latestTrack !== track) loadTrack(state, latestTrack)
  }
  if (!isAlive()) return

  seek.phase = 'final-calls'
  try {
    applyVolumes(state, seek)
    applyPausesAndStops(state, seek)
  } finally {
    seek.phase = 'settling'
  }
  seek.intents.clear()
  for (const [player, generation] of seek.materializingPlayers) {
    const hasBegun = player.issuedStartToken === player.startToken
    if (hasBegun || !state.isCurrent(player) || player.generation !== generation)
      seek.materializingPlayers.delete(player)
  }
  endWhenMaterialized(state, seek)
}

function materialize(state: SoundState, seek: SeekSoundTransaction, intent: SeekSoundIntent): Promise<void> {
  const { type, id, fadeDuration, skipIfSame } = intent
  const formattedId = FORMATTED_SOUND_ID(type, id)
  const generationBefore = state.players.get(formattedId)?.generation
  const started =
    intent.playbackAction === 'resume' ? resume(state, type, id) : play(state, { type, id, fadeDuration, skipIfSame })
  const player = state.players.get(formattedId)
  if (player && player.generation !== generationBefore) seek.materializingPlayers.set(player, player.generation)
  return started
}

function applyVolumes(state: SoundState, seek: SeekSoundTransaction): void {
  const before = state.storyTypeVolumes
  state.storyTypeVolumes = new Map(seek.storyTypeVolumes)
  const hasChanged = (type: QEVSoundType) => (before.get(type) ?? 1) !== (seek.storyTypeVolumes.get(type) ?? 1)
  for (const [formattedId, player] of state.players) {
    // What the commit started has its volume already, and may be fading towards it.
    if (seek.intents.get(formattedId)?.playbackAction === 'play' || seek.materializingPlayers.has(player)) continue
    if (seek.volumeTrackIds.has(formattedId) || hasChanged(player.type)) applyStoryVolume(state, player)
  }
  if (hasChanged(QEVSoundType.VOCAL)) state.voiceBlips.sync()
}

function applyPausesAndStops(state: SoundState, seek: SeekSoundTransaction): void {
  const intents = [...seek.intents.values()]
  for (const intent of intents) {
    if (intent.playbackAction === 'pause') landPaused(state, intent)
  }
  for (const { type, id, playbackAction } of intents) {
    if (playbackAction === 'stop') stop(state, type, id)
  }
  if (seek.replayMode === 'full-replay') stopUnmentionedMusic(state, seek)
}

function landPaused(state: SoundState, { type, id, playTrack, skipIfSame }: SeekSoundIntent): void {
  const formattedId = FORMATTED_SOUND_ID(type, id)
  const player = state.players.get(formattedId)
  const uri = playTrack?.uri ?? ''
  // A stopped player does not count, even when the sound is paused: an earlier seek may have left another file there.
  const isSameFile = skipIfSame && player?.engaged && player.address === state.resolveAssetURL(uri)
  if (!playTrack || isSameFile) {
    pause(state, type, id)
    return
  }
  stop(state, type, id)
  if (state.tracks.has(formattedId)) state.pausedPlayers.set(formattedId, { uri, loop: playTrack.loop })
}

function stopUnmentionedMusic(state: SoundState, seek: SeekSoundTransaction): void {
  const { BGM } = QEVSoundType
  const engaged = state.playersOfType(BGM).filter((player) => player.engaged)
  for (const formattedId of new Set([...state.pausedPlayers.keys(), ...engaged.map((player) => player.formattedId)])) {
    if (!IS_SOUND_ID_KIND_OF_TYPE(formattedId, BGM) || seek.intents.has(formattedId)) continue
    stop(state, BGM, SOUND_ID_WITHOUT_TYPE_PREFIX(formattedId, BGM))
  }
}
