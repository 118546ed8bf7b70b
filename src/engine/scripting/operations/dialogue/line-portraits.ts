/*
 * Answers what a line's portrait data means for the box and the stage, and carries out the
 * resulting visibility changes through the character system. A line that hides its speaker relies
 * on the portrait in the box, so applying its record and restoring the speaker are the two
 * opposite outcomes, chosen by whether that portrait could be shown. The functions keep no state
 * and leave the line's data unmodified.
 */
import { normalizePortraitCrossfade } from '@engine/content/portrait/crossfade'
import type { DialogueSpeakerPortrait, OPDialogue_NodeData } from '@engine/types/dialogue'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import type { PortraitSources } from '@engine/types/portrait'

/** A model needs no still picture beside it. */
export function hasPicture(source: PortraitSources | null | undefined): boolean {
  // A uri of blanks alone is trimmed to nothing and does not count as a picture.
  return Boolean(source?.uri?.trim() || source?.differential || source?.spine || source?.live2d)
}

export function hasEntries(record: object | undefined): boolean {
  return record !== undefined && Object.keys(record).length > 0
}

/**
 * Box portraits count only if the line may touch the box: with preserveSpeakerPortrait set and no
 * expression changes, the result is false however many portraits are listed.
 */
export function hasInlineChanges(line: OPDialogue_NodeData): boolean {
  return (
    hasEntries(line.inlineExpressionChanges) ||
    (!line.preserveSpeakerPortrait && hasEntries(line.inlineSpeakerPortraits))
  )
}

/** The line shows its speaker only as the portrait in the box. */
export function hidesSpeaker(line: OPDialogue_NodeData): boolean {
  // The strict comparison matters, as a line without a visibility record hides nobody.
  return line.stageCharacterVisibility?.visible === false
}

export function isSpeakerOnStage(engine: QEVEngine, line: OPDialogue_NodeData): boolean {
  const characters = engine.getSubSystem(QEVEngineSubSystem.CharacterSystem)
  return characters.getCharacterVisibility(line.stageCharacterVisibility?.id) === true
}

export function applyStageCharacterVisibility(engine: QEVEngine, line: OPDialogue_NodeData): void {
  const record = line.stageCharacterVisibility
  if (record?.id) engine.getSubSystem(QEVEngineSubSystem.CharacterSystem).setCharacterVisibility(record)
}

/** Brings back a speaker for whom no portrait stands in. */
export function restoreStageCharacterVisibility(engine: QEVEngine, line: OPDialogue_NodeData): void {
  const record = line.stageCharacterVisibility
  // A record that shows the speaker has hidden nobody, so there is nothing to bring back.
  if (!record?.id || record.visible) return
  engine.getSubSystem(QEVEngineSubSystem.CharacterSystem).setCharacterVisibility({ ...record, visible: true })
}

/** Gives every portrait of the line its crossfade. The portraits belong to the node, so they are copied. */
export function withSpeakerPortraitTransition<Line extends OPDialogue_NodeData>(line: Line): Line {
  const crossfade = normalizePortraitCrossfade(line.speakerPortraitTransition)
  // Without a crossfade the caller gets the same object back, not a copy.
  if (!crossfade) return line
  const fading = (portrait: DialogueSpeakerPortrait) => ({ ...portrait, transitionMs: crossfade.durationMs })
  const inline = Object.entries(line.inlineSpeakerPortraits ?? {})
  // Null entries stay null, because a tag with such an entry empties the box.
  return {
    ...line,
    speakerPortrait: line.speakerPortrait && fading(line.speakerPortrait),
    inlineSpeakerPortraits: Object.fromEntries(inline.map(([name, portrait]) => [name, portrait && fading(portrait)])),
  }
}
