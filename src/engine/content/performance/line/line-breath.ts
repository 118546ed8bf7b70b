import { deepEqual } from '@engine/base/records'
import type { StageBreathData } from '@engine/types/camera'
import { unlessEmpty } from '../../members'
import type { SpeakingStage } from './speaking-stage'

/** Tells the stage's breath of a new configuration, and of speech beginning or ending. */
export class LineBreath {
  private emitted: StageBreathData = {}

  constructor(private readonly stage: SpeakingStage) {}

  /** Returns undefined when nothing has changed since the last line. Narration has an empty speaker id. */
  forLine(speakerId: string): StageBreathData | undefined {
    const { rule, hasInstalledRule } = this.stage
    if (!hasInstalledRule) return undefined
    const config = { ...rule.focusMotion.breath, enabled: rule.enabled && rule.focusMotion.breath.enabled }
    const speaking = speakerId !== ''

    const changes: StageBreathData = {}
    if (!deepEqual(config, this.emitted.config)) changes.config = config
    if (config.enabled && speaking !== this.emitted.speaking) changes.speaking = speaking
    this.emitted = { ...this.emitted, ...changes }
    return unlessEmpty(changes)
  }

  /** Makes the next line send the whole configuration again. */
  invalidate(): void {
    this.emitted = {}
  }
}
