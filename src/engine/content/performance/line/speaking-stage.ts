import type { CameraStaging, StagingCast } from '@engine/types/performance'
import type { PortraitSpeakingRule } from '@engine/types/speaking-rule'

/** What a compile knows of the stage when it reaches a line. Read afresh for every line. */
export interface SpeakingStage {
  readonly rule: PortraitSpeakingRule
  readonly hasInstalledRule: boolean
  /** In the order of their first appearance, without those hidden for a while. */
  readonly visibleIds: readonly string[]
  readonly staging?: { scheme: CameraStaging; cast: StagingCast }
  /** A character's own speaking props, read as a rule. Its styles take the place of those in force. */
  ownRuleOf(characterId: string): PortraitSpeakingRule | undefined
  cameraDepthOf(characterId: string): number | undefined
}
