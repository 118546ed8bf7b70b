import { getOrCreate } from '@engine/base/maps'
import { deepEqual } from '@engine/base/records'
import type { CharacterStyleData } from '@engine/types/character'
import type { PortraitStyleState } from '@engine/types/performance'
import type { PortraitVisualStyle, SpeakingStyles } from '@engine/types/speaking-rule'
import { ruleReader } from '../rule-reader'
import { readSpeakingStyles } from '../speaking-rule'
import type { SpeakingStage } from './speaking-stage'

export interface SpeakingConfig extends SpeakingStyles {
  enabled: boolean
}

/** Lights the speaker and dims the rest, asking only for the changes. */
export class LineStyles {
  private readonly applied = new Map<string, { state: PortraitStyleState; style: PortraitVisualStyle }>()

  constructor(private readonly stage: SpeakingStage) {}

  speakingConfigFor(characterId: string): SpeakingConfig {
    const { enabled, speakingStateEnabled, othersState, narrationState, transition, styles } = this.stage.rule
    const allowed = enabled && speakingStateEnabled
    const own = this.stage.speakingPropsOf(characterId)
    if (!own) return { enabled: allowed, othersState, narrationState, transition, styles }
    return { enabled: allowed && ruleReader(own).flag('speakingStateEnabled'), ...readSpeakingStyles(own) }
  }

  /** One request for each group of characters that change alike, the speaker's first. Narration has no speaker. */
  forLine(speakerId: string): CharacterStyleData[] {
    const { visibleIds } = this.stage
    const ordered = [...visibleIds.filter((id) => id === speakerId), ...visibleIds.filter((id) => id !== speakerId)]
    const groups = new Map<string, CharacterStyleData>()
    for (const id of ordered) {
      const config = this.speakingConfigFor(id)
      const bystanderState = speakerId ? config.othersState : config.narrationState
      const state = id === speakerId ? 'speaking' : bystanderState
      if (!config.enabled || state === 'keep') continue

      const look = { state, style: { ...config.styles[state] }, transition: { ...config.transition } }
      const key = JSON.stringify(look)
      const group = getOrCreate(groups, key, () => ({ characterIds: [], ...look }))
      if (this.record(id, state, look.style)) group.characterIds.push(id)
    }
    return [...groups.values()].filter(({ characterIds }) => characterIds.length > 0)
  }

  /** Notes the style that a character has from now on, such as the one it enters with. True when that is news. */
  record(characterId: string, state: PortraitStyleState, style: PortraitVisualStyle): boolean {
    if (deepEqual(this.applied.get(characterId), { state, style })) return false
    this.applied.set(characterId, { state, style: { ...style } })
    return true
  }

  forget(characterId: string): void {
    this.applied.delete(characterId)
  }

  forgetAll(): void {
    this.applied.clear()
  }
}
