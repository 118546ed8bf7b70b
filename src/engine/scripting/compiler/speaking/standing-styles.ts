import { LineStyles } from '@engine/content/performance/line/line-styles'
import type { OPDialogue_NodeData } from '@engine/types/dialogue'
import type { PortraitSpeakingRule } from '@engine/types/speaking-rule'
import type { ProjectPerformance } from './project-performance'
import type { StageRoster } from './stage-roster'

/**
 * The styles of those whom other lists have brought on stage. Who they are shows only in play, so the lines carry them:
 * read texts are known by their place among the operations of a list, which must not depend on them.
 */
export class StandingStyles {
  private expectsAnybody = false
  private last: { speakerId: string; rule: PortraitSpeakingRule } | undefined

  constructor(
    private readonly project: ProjectPerformance,
    private readonly roster: StageRoster,
  ) {}

  /** Other lists may have brought anybody, and styled everybody. */
  invalidate(): void {
    this.expectsAnybody = true
    this.last = undefined
  }

  /** Returns undefined when the line changes nobody. For narration the speaker's id is empty. */
  forLine(speakerId: string, rule: PortraitSpeakingRule): OPDialogue_NodeData['standingStyles'] {
    if (!this.expectsAnybody || !rule.enabled || !rule.speakingStateEnabled) return undefined
    const { last, roster } = this
    this.last = { speakerId, rule }
    const takesTurns = last?.rule === rule && last.speakerId !== '' && speakerId !== ''
    const changedIds = takesTurns ? [last.speakerId, speakerId].filter((id) => !roster.has(id)) : undefined
    if (changedIds?.length === 0 || (last?.rule === rule && last.speakerId === speakerId)) return undefined

    const { characterOverrides } = this.project
    const { knownIds } = roster
    const ownRuleOf = (id: string) => characterOverrides.get(id)?.speaking
    return (onStageIds) => {
      const visibleIds = onStageIds.filter((id) => !knownIds.includes(id) && changedIds?.includes(id) !== false)
      return new LineStyles({ rule, ownRuleOf, visibleIds }).forLine(speakerId)
    }
  }
}
