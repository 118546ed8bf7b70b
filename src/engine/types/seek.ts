// What the script runtime asks of other sub-systems around a seek. While it replays they record the wanted end state;
// at the target it commits them in fixed phases. Each sub-system's interface extends its participant.

/** Why a seek runs. A forward seek while playing has no purpose. */
export type SeekPurpose = 'navigation' | 'archive-restore' | 'snapshot-restore' | 'performance-terminal'

/** "full-replay" rebuilds the sound state from the replay alone; "delta" changes what is playing. */
export type SoundSeekReplayMode = 'full-replay' | 'delta'

/** A change that an operation hands to the runtime during a seek, to be applied in its commit. */
export interface SeekDeferredTransaction {
  preflight?(signal: AbortSignal): Promise<void>
  commit(signal: AbortSignal): Promise<void>
  discard(): void
}

export interface SceneSeekParticipant {
  beginSeekSceneTransaction(): void
  /** Called before every replayed node. Returns undefined when there is nothing to wait for. */
  waitForSeekSceneReady(): Promise<void> | undefined
  preflightPendingSeekSceneTextures(): Promise<void>
  flushPendingSeekScenes(options?: { continueWithMaterializedScenes?: boolean }): Promise<void>
  prepareFinalSeekSceneTextures(): Promise<void>
  completeSeekSceneTransaction(): void
  discardPendingSeekScenes(): void
}

export interface CharacterSeekParticipant {
  beginSeekCharacterTransaction(): void
  preflightPendingSeekCharacterTextures(): Promise<void>
  flushPendingSeekCharacters(): Promise<void>
  prepareFinalSeekCharacterTextures(): Promise<void>
  completeSeekCharacterTransaction(): void
  discardPendingSeekCharacters(): void
}

export interface EffectSeekParticipant {
  beginSeekParticleTransaction(): void
  preflightPendingSeekParticleTextures(): Promise<void>
  completeSeekParticleTransaction(options: { deferPopulation: boolean }): Promise<void>
  discardSeekParticleTransaction(): void
  beginSeekVideoTransaction(): void
  completeSeekVideoTransaction(options: { signal: AbortSignal }): Promise<void>
  discardSeekVideoTransaction(): void
}

export interface SoundSeekParticipant {
  beginSeekSoundTransaction(options: { replayMode: SoundSeekReplayMode }): void
  completeSeekSoundTransaction(options: { signal: AbortSignal }): Promise<void>
  discardSeekSoundTransaction(): void
}

export interface StageSeekParticipant {
  /** Batches nest; until the outermost completes, only the latest snapshot is kept. */
  beginSeekPresentationBatch(): void
  completeSeekPresentationBatch(): void
  renderNow(): void
}

/** Holds change notifications back during a seek and publishes them once. */
export interface SeekNotificationParticipant {
  beginSeekNotificationBatch(purpose: SeekPurpose): void
  endSeekNotificationBatch(): void
}
