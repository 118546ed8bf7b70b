// How long a line takes on the timeline of a performance segment.
import { getTextFromContent } from '@engine/content/block'
import {
  PERFORMANCE_HOLD_FALLBACK_MIN_MS,
  PERFORMANCE_HOLD_FALLBACK_PER_CHAR_MS,
  PERFORMANCE_HOLD_FALLBACK_READING_MARGIN_MS,
} from '@engine/content/performance/segment-timing-defaults'
import { resolvePortraitMotionFromBlock } from '@engine/content/portrait/motion'
import type { ChapterBlock } from '@engine/types/chapter'
import type { PortraitMotionPhase } from '@engine/types/portrait-motion'
import { ParseMode } from '@engine/types/text-reveal'
import { dialogueContentParser } from '@engine/ui/text/markup'
import { HOLD_FIELD, readPerformanceSegmentHold } from '../../performance/authored-timing'
import {
  durationFieldSpec,
  type PerformanceBlockTiming,
  type PerformanceTimingOptions,
  POINT,
} from '../../performance/block-timing'
import { inheritedMotionDuration, motionDuration, performanceBlockCharacterId } from '../character/timing'
import { readDefaultOnFlag, readFlag } from '../read-props'

/** The line stays for its hold; later members wait, because only one text is on screen at a time. */
export function textBlockTiming(block: ChapterBlock, options: PerformanceTimingOptions): PerformanceBlockTiming {
  const text = getTextFromContent(block.content)
  // Without text there is no reading time, but a dialogue block may still move its speaker. Enter
  // and exit are added up, as one follows the other; if both are 0 the block is a mere point on
  // the timeline.
  if (!text) {
    const { enter, exit } = resolvePerformanceEmptyDialogueMotion(block, options)
    return enter + exit > 0 ? { duration: enter + exit, advances: true } : POINT
  }
  // Counts what the parser yields for the text instead of the raw characters, because the content
  // may carry markup.
  const { length } = [...dialogueContentParser.parse(text, ParseMode.Erase)]
  // Time per counted piece plus a fixed margin. This estimate, raised to the minimum if it is
  // shorter, serves just when the block has no hold of its own; an authored hold is taken as it
  // is, even below the minimum.
  const reading = length * PERFORMANCE_HOLD_FALLBACK_PER_CHAR_MS + PERFORMANCE_HOLD_FALLBACK_READING_MARGIN_MS
  return {
    duration: readPerformanceSegmentHold(block) ?? Math.max(PERFORMANCE_HOLD_FALLBACK_MIN_MS, reading),
    advances: true,
    ...durationFieldSpec(HOLD_FIELD, 'number'),
  }
}

/** What a dialogue block without text still does: its speaker enters, leaves or both. */
export function resolvePerformanceEmptyDialogueMotion(
  block: ChapterBlock,
  options: PerformanceTimingOptions,
): { shows: boolean; removes: boolean; enter: number; exit: number } {
  const { type, props = {} } = block
  const characterId = performanceBlockCharacterId(block, options)
  // Narration, a block without a character and an unseen speaker have no figure to move, so both
  // durations are 0.
  if (type !== 'dialogue' || !characterId || !readFlag(props.showCharacter)) {
    return { shows: false, removes: false, enter: 0, exit: 0 }
  }
  const portraitOnly = readFlag(props.dialoguePortraitOnly)
  // A speaker shown as a portrait alone does not enter the stage, hence no entry and no entry
  // time.
  const shows = readDefaultOnFlag(props.isFirst) && !portraitOnly
  // Removal does not depend on portraitOnly: such a block can report removes: true with exit: 0,
  // because the figure goes without a visible motion.
  const removes = readDefaultOnFlag(props.isLast) && !readDefaultOnFlag(props.keepCharacter)
  return {
    shows,
    removes,
    enter: shows ? dialogueGroupMotionDuration(block, characterId, 'enter', options) : 0,
    exit: removes && !portraitOnly ? dialogueGroupMotionDuration(block, characterId, 'exit', options) : 0,
  }
}

/**
 * Measures one phase, entry or exit, and is called just for phases that take place.
 */
function dialogueGroupMotionDuration(
  { props }: ChapterBlock,
  characterId: string,
  phase: PortraitMotionPhase,
  options: PerformanceTimingOptions,
): number {
  const prefix = phase === 'enter' ? 'entryMotion' : 'exitMotion'
  // Passing undefined as the inherited motion keeps the two sources apart: a result here means
  // that the block itself sets a motion, and otherwise the character's inherited duration is
  // looked up.
  const own = resolvePortraitMotionFromBlock(props, phase, undefined, prefix)
  return own ? motionDuration(own) : inheritedMotionDuration(characterId, phase, options)
}
