import { getTextFromContent } from '@engine/content/block'
import { presentMembers } from '@engine/content/members'
import { anyText } from '@engine/content/optional-fields'
import { performanceFloatingTextId } from '@engine/content/performance/object-ids'
import { isOneOf, readNumeric, readOneOf } from '@engine/content/read'
import type { BlockConverter, BlockProps } from '@engine/types/chapter'
import type { FloatingTextAnimation, FloatingTextEffect, FloatingTextStyle } from '@engine/types/effects'
import { OPHideAllFloatingText, OPHideFloatingText } from '../../operations/effect/hide-floating-text'
import { OPShowFloatingText } from '../../operations/effect/show-floating-text'
import { createLocalizationRef } from '../localization'
import { readCommaList, textOrUndefined } from './read-props'

const EFFECTS: readonly FloatingTextEffect[] = ['fade', 'slide', 'scale', 'blur']
const DEFAULT_STAY_MS = 2000
const DEFAULT_EFFECT_MS = 300

export const convertFloatingText: BlockConverter = (block, context) => {
  const text = getTextFromContent(block.content)
  if (!text) return undefined
  const { props = {} } = block
  const animation = readAnimation(props)
  return new OPShowFloatingText(
    presentMembers({
      text,
      localization: createLocalizationRef(block, 'text', context),
      sourceContentId: anyText(block.id),
      id: performanceFloatingTextId(block) || undefined,
      blocking: props.blocking !== 'false' && !animation.infinite,
      recordHistory: props.recordHistory === 'true',
      position: textOrUndefined(props.position) ?? '(50%,50%)',
      anchor: textOrUndefined(props.anchor) ?? 'center',
      size: textOrUndefined(props.size),
      style: readStyle(props),
      animation,
    }),
  )
}

export const convertHideFloatingText: BlockConverter = (block) => {
  const id = performanceFloatingTextId(block)
  return id ? new OPHideFloatingText({ id }) : new OPHideAllFloatingText()
}

/** Holds only what differs from plain text. */
function readStyle(props: BlockProps): FloatingTextStyle {
  const unless = (plain: string, value: unknown) => (value === plain ? undefined : textOrUndefined(value))
  const weight = unless('normal', props.fontWeight)
  return presentMembers({
    fontFamily: textOrUndefined(props.fontFamily),
    fontSize: readNumeric(props.fontSize),
    color: textOrUndefined(props.color),
    fontWeight: weight && (weight === 'bold' ? weight : (readNumeric(weight) ?? 'normal')),
    fontStyle: unless('normal', props.fontStyle),
    textAlign: unless('left', props.textAlign),
    lineHeight: readNumeric(props.lineHeight) ?? textOrUndefined(props.lineHeight),
    letterSpacing: readNumeric(props.letterSpacing),
    textShadow: textOrUndefined(props.textShadow),
  })
}

function readAnimation(props: BlockProps): FloatingTextAnimation {
  const duration = readNumeric(props.duration) ?? DEFAULT_STAY_MS
  return {
    duration,
    infinite: props.infinite === 'true' || duration < 0,
    in: readEffects(props.animIn),
    inDuration: readNumeric(props.inDuration) ?? DEFAULT_EFFECT_MS,
    out: readEffects(props.animOut),
    outDuration: readNumeric(props.outDuration) ?? DEFAULT_EFFECT_MS,
    slideFrom: readOneOf(props.slideFrom, ['top', 'bottom', 'left', 'right'], 'top'),
    slideDistance: readNumeric(props.slideDistance) ?? 40,
    scaleFrom: readNumeric(props.scaleFrom) ?? 0.8,
    scaleTo: readNumeric(props.scaleTo) ?? 0.8,
    blurRadius: readNumeric(props.blurRadius) ?? 8,
  }
}

function readEffects(list: unknown): FloatingTextEffect[] {
  return readCommaList(textOrUndefined(list) ?? 'fade').filter((name) => isOneOf(name, EFFECTS))
}
