import type { OPDialogue_NodeData } from '@engine/types/dialogue'
import type { NarrationSnapshot } from '@engine/types/operation'
import { containsDialogueVariableToken } from '@engine/ui/text/variable-references'
import { hasEntries } from './line-portraits'
import { hasComputedVariables, type ResolvedLine } from './resolve-line'

/** The line if it is plain narration, which can be shown again without rebuilding the stage; else null. */
export function createReplaySafeNarrationSnapshot(data: OPDialogue_NodeData, line: ResolvedLine): ResolvedLine | null {
  if (touchesMoreThanText(line) || dependsOnGameState(data)) return null
  const { localization, nameLocalization, voiceLocalization, nameVariable, runtimeSkin, ...plain } = line
  return { ...plain, variables: {} }
}

export function isResolvedLine(snapshot: NarrationSnapshot): snapshot is ResolvedLine {
  return 'text' in snapshot && 'name' in snapshot
}

function dependsOnGameState(data: OPDialogue_NodeData): boolean {
  return Boolean(
    data.nameVariable?.trim() ||
      data.runtimeSkin ||
      hasComputedVariables(data) ||
      containsDialogueVariableToken(data.text),
  )
}

function touchesMoreThanText(line: ResolvedLine): boolean {
  return Boolean(
    line.characterId?.trim() ||
      line.name.trim() ||
      line.voice ||
      line.voiceBlip ||
      line.speakerPortrait ||
      line.preserveSpeakerPortrait ||
      line.stageCharacterVisibility ||
      line.standingStyles ||
      hasEntries(line.inlineSpeakerPortraits) ||
      hasEntries(line.inlineExpressionChanges) ||
      hasEntries(line.inlineCameraCues),
  )
}
