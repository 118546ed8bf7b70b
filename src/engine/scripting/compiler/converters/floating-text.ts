/*
 * Converts the blocks that show and hide floating text, and tells the performance timeline how
 * long a text stays. The converter reads loosely typed props into text, style and animation,
 * filling gaps from the defaults. The timing function reads the same duration and infinite props
 * again, so both must agree on when a text has no end. Such an open-ended text lasts until a later
 * block replaces or hides it, which is decided by comparing ids.
 */
import { getTextFromContent } from '@engine/content/block'
import { presentMembers } from '@engine/content/members'
import { anyText } from '@engine/content/optional-fields'
import { performanceFloatingTextId } from '@engine/content/performance/object-ids'
import { PERFORMANCE_OBJECT_KEYS } from '@engine/content/performance/object-keys'
import {
  PERFORMANCE_DEFAULT_FLOATING_TEXT_IN_MS,
  PERFORMANCE_DEFAULT_FLOATING_TEXT_MS,
  PERFORMANCE_DEFAULT_FLOATING_TEXT_OUT_MS,
} from '@engine/content/performance/segment-timing-defaults'
import { isOneOf, readNumeric, readOneOf } from '@engine/content/read'
import {
  DEFAULT_FLOATING_TEXT_ANCHOR,
  DEFAULT_FLOATING_TEXT_ANIMATION,
  DEFAULT_FLOATING_TEXT_POSITION,
} from '@engine/content/stage/floating-text'
import type { BlockConverter, BlockProps, ChapterBlock } from '@engine/types/chapter'
import type { FloatingTextAnimation, FloatingTextEffect, FloatingTextStyle } from '@engine/types/effects'
import { OPHideAllFloatingText, OPHideFloatingText } from '../../operations/effect/hide-floating-text'
import { OPShowFloatingText } from '../../operations/effect/show-floating-text'
import type { BlockType } from '../block-type'
import { createLocalizationRef } from '../localization'
import {
  durationFieldSpec,
  openEndedTiming,
  type PerformanceBlockTiming,
  type PerformanceOpenEndedChannel,
} from '../performance/block-timing'
import { takesNoTime } from '../performance/part'
import { readCommaList, textOrUndefined } from './read-props'

/**
 * Names outside this list are dropped by readEffects.
 */
const EFFECTS: readonly FloatingTextEffect[] = ['fade', 'slide', 'scale', 'blur']
/**
 * 'left' is absent, so a block aligned left gets no textAlign at all, like one that says nothing.
 */
const ALIGNMENTS = ['center', 'right', 'justify', 'start', 'end'] as const

/**
 * A block without text makes no operation, whatever its style or animation says.
 */
const convertFloatingText: BlockConverter = (block, context) => {
  const text = getTextFromContent(block.content)
  if (!text) return undefined
  const { props = {} } = block
  // Read ahead of the operation because blocking depends on it: a text that never ends would hold
  // up the story for good, so an infinite one does not block even if the block asks for it.
  const animation = readAnimation(props)
  return new OPShowFloatingText(
    presentMembers({
      text,
      localization: createLocalizationRef(block, 'text', context),
      sourceContentId: anyText(block.id),
      id: performanceFloatingTextId(block) || undefined,
      blocking: props.blocking !== 'false' && !animation.infinite,
      recordHistory: props.recordHistory === 'true',
      position: textOrUndefined(props.position) ?? DEFAULT_FLOATING_TEXT_POSITION,
      anchor: textOrUndefined(props.anchor) ?? DEFAULT_FLOATING_TEXT_ANCHOR,
      size: textOrUndefined(props.size),
      style: readStyle(props),
      animation,
    }),
  )
}

/**
 * A missing or blank id widens the effect from one text to all of them.
 */
const convertHideFloatingText: BlockConverter = (block) => {
  const id = performanceFloatingTextId(block)
  return id ? new OPHideFloatingText({ id }) : new OPHideAllFloatingText()
}

/** Holds only what differs from plain text. */
function readStyle(props: BlockProps): FloatingTextStyle {
  // Turns the plain value into undefined, so that 'normal' counts the same as an unset prop.
  const unless = (plain: string, value: unknown) => (value === plain ? undefined : textOrUndefined(value))
  // A weight ends up as 'bold', a number or 'normal': '600' gives 600, while a word such as
  // 'bolder' is no number and gives 'normal'.
  const weight = unless('normal', props.fontWeight)
  return presentMembers({
    fontFamily: textOrUndefined(props.fontFamily),
    fontSize: readNumeric(props.fontSize),
    color: textOrUndefined(props.color),
    fontWeight: weight && (weight === 'bold' ? weight : (readNumeric(weight) ?? 'normal')),
    fontStyle: unless('normal', props.fontStyle),
    textAlign: isOneOf(props.textAlign, ALIGNMENTS) ? props.textAlign : undefined,
    lineHeight: readNumeric(props.lineHeight) ?? textOrUndefined(props.lineHeight),
    letterSpacing: readNumeric(props.letterSpacing),
    textShadow: textOrUndefined(props.textShadow),
  })
}

/**
 * Each gap is filled on its own, so a block may set just the fade-in time and keep the other
 * defaults.
 */
function readAnimation(props: BlockProps): FloatingTextAnimation {
  const defaults = DEFAULT_FLOATING_TEXT_ANIMATION
  // ?? keeps an authored 0 instead of replacing it with the default; a negative value is kept as
  // well and marks the text as infinite below.
  const duration = readNumeric(props.duration) ?? defaults.duration
  return {
    duration,
    infinite: props.infinite === 'true' || duration < 0,
    in: readEffects(props.animIn),
    inDuration: readNumeric(props.inDuration) ?? defaults.inDuration,
    out: readEffects(props.animOut),
    outDuration: readNumeric(props.outDuration) ?? defaults.outDuration,
    slideFrom: readOneOf(props.slideFrom, ['top', 'bottom', 'left', 'right'], defaults.slideFrom),
    slideDistance: readNumeric(props.slideDistance) ?? defaults.slideDistance,
    scaleFrom: readNumeric(props.scaleFrom) ?? defaults.scaleFrom,
    scaleTo: readNumeric(props.scaleTo) ?? defaults.scaleTo,
    blurRadius: readNumeric(props.blurRadius) ?? defaults.blurRadius,
  }
}

/**
 * The default 'fade' applies to a missing list, not to one without valid names: 'slide, zoom,
 * fade' gives slide and fade, but 'zoom' alone gives an empty list and thus no effect.
 */
function readEffects(list: unknown): FloatingTextEffect[] {
  return readCommaList(textOrUndefined(list) ?? 'fade').filter((name) => isOneOf(name, EFFECTS))
}

export const floatingText: BlockType = {
  convert: convertFloatingText,
  showsContent: true,
  performance: {
    inSegment: 'allowed',
    inLoop: 'allowed',
    lane: 'floating-text',
    timing: floatingTextTiming,
    // A text without an id has no key, as no other block could address it.
    objectKeys(block) {
      const id = performanceFloatingTextId(block)
      return id ? [PERFORMANCE_OBJECT_KEYS.floatingText(id)] : []
    },
  },
}

/**
 * Hiding is a moment on the timeline, in the same lane as showing.
 */
export const hideFloatingText: BlockType = {
  convert: convertHideFloatingText,
  performance: {
    inSegment: 'allowed',
    inLoop: 'allowed',
    lane: 'floating-text',
    timing: takesNoTime,
    // In contrast to showing, a key is returned even for an empty id, the case in which all texts
    // are hidden.
    objectKeys: (block) => [PERFORMANCE_OBJECT_KEYS.floatingText(performanceFloatingTextId(block))],
  },
}

/**
 * Gives the span from the start of the fade-in to the end of the fade-out, or an open end.
 */
function floatingTextTiming(block: ChapterBlock): PerformanceBlockTiming {
  const { props = {} } = block
  const duration = readNumeric(props.duration) ?? PERFORMANCE_DEFAULT_FLOATING_TEXT_MS
  // The same test as in readAnimation, and it has to stay the same, or the timeline would give an
  // end to a text that the operation keeps on screen.
  if (props.infinite === 'true' || duration < 0) return openEndedTiming(shownText(performanceFloatingTextId(block)))
  // Negative fade times count as 0, so that they cannot shorten the text's own duration.
  const fades =
    Math.max(0, readNumeric(props.inDuration) ?? PERFORMANCE_DEFAULT_FLOATING_TEXT_IN_MS) +
    Math.max(0, readNumeric(props.outDuration) ?? PERFORMANCE_DEFAULT_FLOATING_TEXT_OUT_MS)
  // With a duration of 1000, a fade-in of 200 and a fade-out of 300 the block takes 1500. The
  // fades are passed on separately, because the duration field holds just the 1000. Later members
  // do not wait, as several floating texts can be on screen together.
  return { duration: duration + fades, advances: false, ...durationFieldSpec('duration', 'string', fades) }
}

/** Without an id of its own, the text can only be hidden together with all others. */
function shownText(id: string): PerformanceOpenEndedChannel {
  return {
    isEndedBy(later) {
      // Other block types never end a floating text, even if they carry the same id.
      if (later.type !== 'floatingText' && later.type !== 'hideFloatingText') return false
      const laterId = performanceFloatingTextId(later)
      // Two ways to end: a hide without an id ends any text, and a show or hide with the same id
      // ends this one. The check for an empty id keeps two texts without ids from counting as the
      // same text.
      return (later.type === 'hideFloatingText' && laterId === '') || (id !== '' && laterId === id)
    },
  }
}
