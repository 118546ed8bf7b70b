/*
 * Converts dialogue and narration blocks into nodes and describes how they occupy the text lane of
 * a performance. For dialogue, a Speaker resolves who talks and how they are present, and a
 * SpeakerStaging built on it carries state through the group and supplies the entering, changing
 * and leaving nodes around the line. Narration is a line with an empty name and no staging. Both
 * finish with the same check for closing the box.
 */
import { getTextFromContent } from '@engine/content/block'
import { DIALOGUE_BOX_OBJECT_KEY } from '@engine/content/performance/object-keys'
import { readText } from '@engine/content/read'
import type {
  BlockConverter,
  BlockProps,
  ChapterBlock,
  ChapterCompileContext,
  DialogueGroupState,
} from '@engine/types/chapter'
import type { OPNode } from '@engine/types/operation'
import { normalizeDialogueTextMotion } from '@engine/ui/text/reveal-options'
import { OPDestroyDialogue } from '../../../operations/stage/destroy-dialogue'
import type { BlockType } from '../../block-type'
import { claims, takesNoTime } from '../../performance/part'
import { findExpression } from '../character/lookup'
import { characterKeys, performanceBlockCharacterId } from '../character/timing'
import { readDefaultOnFlag } from '../read-props'
import {
  foldLeadingExpressionTag,
  lastTaggedExpression,
  resolveLinePortraits,
  type SpokenText,
} from './inline-expressions'
import { createLine } from './line'
import { Speaker } from './speaker'
import { resolveSpeakerName } from './speaker-name'
import { SpeakerStaging } from './staging'
import { textBlockTiming } from './timing'

/** The speaker enters or changes, speaks, and at the end of a group leaves; then the box may close. */
const convertDialogue: BlockConverter = (block, context, dialogueGroup) => {
  const { props = {} } = block
  const speaker = new Speaker(props, context)
  const staging = new SpeakerStaging(speaker, props, dialogueGroup)
  const isFirst = readDefaultOnFlag(props.isFirst)
  // The || chain also skips empty strings: the block's expression comes first, then the one the
  // group remembers, then the character's default, and finally none.
  const written: SpokenText = {
    text: getTextFromContent(block.content),
    expression:
      readText(props.expression) || staging.group?.expressionName || findExpression(speaker.character)?.name || '',
  }
  // Folding applies just to a figure entering the stage. From here on the code must use spoken, as
  // the tag may have moved from the text into the expression.
  const spoken = isFirst && speaker.presence === 'stage' ? foldLeadingExpressionTag(speaker, written, context) : written

  const appearance = isFirst ? staging.enter(spoken) : staging.change(spoken)
  const line = spoken.text ? createSpokenLine(block, context, speaker, spoken, staging.group) : undefined
  // A block without words makes no line and leaves the group's memory alone.
  if (line) staging.noteSpoken(lastTaggedExpression(speaker, spoken.text))
  const exit = readDefaultOnFlag(props.isLast) ? staging.leave(spoken) : undefined
  // Array order is playback order, so the line comes before the exit and the box closes last.
  return [appearance, line, exit, closeDialogueBox(props)].filter((node) => node !== undefined)
}

const convertNarration: BlockConverter = (block, context) => {
  const text = getTextFromContent(block.content)
  // Returns before the box is considered, so empty narration does not close it either.
  if (!text) return []
  const line = createLine(block, context, { text, name: '' })
  return [line, closeDialogueBox(block.props)].filter((node) => node !== undefined)
}

function createSpokenLine(
  block: ChapterBlock,
  context: ChapterCompileContext | undefined,
  speaker: Speaker,
  spoken: SpokenText,
  group: DialogueGroupState | undefined,
): OPNode {
  const { props = {} } = block
  const { presence, stageId, character } = speaker
  // A portrait-only speaker passes no scale, which tells resolveLinePortraits that there is no
  // figure for tags to change. An unseen speaker gets no pictures, just a flag that is true when a
  // stage id is known.
  const portraits =
    presence === 'unseen'
      ? { preserveSpeakerPortrait: stageId !== '' }
      : resolveLinePortraits(speaker, spoken, presence === 'stage' ? group?.positionScale : undefined)
  const data = {
    text: spoken.text,
    characterId: character?.id ?? (readText(props.characterId) || undefined),
    ...resolveSpeakerName(block, character, context),
    ...portraits,
    stageCharacterVisibility: presence === 'portrait' ? { id: stageId, visible: false } : undefined,
    textMotion: normalizeDialogueTextMotion({
      kind: props.textMotion,
      target: 'line',
      strength: props.textMotionStrength,
      playback: props.textMotionPlayback,
      iterations: props.textMotionIterations,
    }),
  }
  // True for the first portrait-only line of a group and false once the group state records that
  // one was emitted.
  return createLine(block, context, data, presence === 'portrait' && !group?.portraitOnlyDialogueEmitted)
}

function closeDialogueBox(props: BlockProps | undefined): OPNode | undefined {
  // Requires the boolean false, so an absent value leaves the box open.
  return props?.keepDialogue === false ? new OPDestroyDialogue({ animated: true }) : undefined
}

export const narration: BlockType = {
  convert: convertNarration,
  showsContent: true,
  performance: {
    inSegment: 'allowed',
    inLoop: 'text',
    lane: 'text',
    cueKind: 'dialogue',
    timing: textBlockTiming,
    objectKeys: claims(DIALOGUE_BOX_OBJECT_KEY),
  },
}

export const dialogue: BlockType = {
  convert: convertDialogue,
  showsContent: true,
  translatedProps: () => ['name'],
  performance: {
    ...narration.performance,
    // Must follow the spread to replace narration's claim: dialogue occupies the speaker as well
    // as the box, or the box alone when the id is empty.
    objectKeys: (block, options) => [
      DIALOGUE_BOX_OBJECT_KEY,
      ...characterKeys(performanceBlockCharacterId(block, options)),
    ],
  },
}

/**
 * Shares the text lane and the box claim with narration but adds no time to the timeline.
 */
export const closeDialogue: BlockType = {
  convert: () => new OPDestroyDialogue({ animated: true }),
  performance: { ...narration.performance, timing: takesNoTime },
}
