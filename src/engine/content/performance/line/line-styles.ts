import { getOrCreate } from '@engine/base/maps'
import type { CharacterStyleData } from '@engine/types/character'
import type { PortraitStyleState } from '@engine/types/performance'
import type { PortraitVisualStyle, SpeakingStyles } from '@engine/types/speaking-rule'
import type { SpeakingStage } from './speaking-stage'

interface LookKeys {
  /** Equal for characters that look alike. */
  style: string
  /** Equal for characters that also share the transition. */
  change: string
}

const keysOfRule = new WeakMap<SpeakingStyles, Map<PortraitStyleState, LookKeys>>()

/** Built once per rule and state, not at every line. */
function lookKeys(config: SpeakingStyles, state: PortraitStyleState): LookKeys {
  const keysOfState = getOrCreate(keysOfRule, config, () => new Map())
  return getOrCreate(keysOfState, state, () => {
    const style = JSON.stringify([state, config.styles[state]])
    return { style, change: style + JSON.stringify(config.transition) }
  })
}

/** Lights the speaker and dims the rest, asking only for the changes. */
export class LineStyles {
  private readonly appliedKeys = new Map<string, string>()

  constructor(private readonly stage: Pick<SpeakingStage, 'rule' | 'visibleIds' | 'ownRuleOf'>) {}

  /** One request for each group of characters that change alike, the speaker's first. For narration the id is empty. */
  forLine(speakerId: string): CharacterStyleData[] {
    const { visibleIds } = this.stage
    const ordered = [...visibleIds.filter((id) => id === speakerId), ...visibleIds.filter((id) => id !== speakerId)]
    const groups = new Map<string, CharacterStyleData>()
    for (const id of ordered) {
      const config = this.speakingConfigFor(id)
      const state = config && stateOf(id, speakerId, config)
      if (!config || !state || state === 'keep') continue

      const keys = lookKeys(config, state)
      const group = getOrCreate(groups, keys.change, () => ({
        characterIds: [],
        state,
        style: { ...config.styles[state] },
        transition: { ...config.transition },
      }))
      if (this.appliedKeys.get(id) !== keys.style) group.characterIds.push(id)
      this.appliedKeys.set(id, keys.style)
    }
    return [...groups.values()].filter(({ characterIds }) => characterIds.length > 0)
  }

  /** The style that a character enters with, noted as applied. One who enters has no style to keep, and listens. */
  takeInitialStyle(characterId: string, speakerId: string): PortraitVisualStyle | undefined {
    const config = this.speakingConfigFor(characterId)
    if (!config) return undefined
    const wanted = stateOf(characterId, speakerId, config)
    const state = wanted === 'keep' ? 'listening' : wanted
    this.appliedKeys.set(characterId, lookKeys(config, state).style)
    return { ...config.styles[state] }
  }

  forget(characterId: string): void {
    this.appliedKeys.delete(characterId)
  }

  forgetAll(): void {
    this.appliedKeys.clear()
  }

  /** Returns undefined when the rule, or the character's own, switches the speaking styles off. */
  private speakingConfigFor(characterId: string): SpeakingStyles | undefined {
    const { rule } = this.stage
    const config = this.stage.ownRuleOf(characterId) ?? rule
    return rule.enabled && rule.speakingStateEnabled && config.speakingStateEnabled ? config : undefined
  }
}

function stateOf(characterId: string, speakerId: string, config: SpeakingStyles): PortraitStyleState | 'keep' {
  if (characterId === speakerId) return 'speaking'
  return speakerId ? config.othersState : config.narrationState
}
