/*
 * Turns a curtain block into operations and tells the performance timeline how long they last. A
 * composite block becomes a close, an optional wait and an open, timed by one envelope, while any
 * other block becomes a single operation or nothing. Conversion, timing and cue splitting apply
 * the same composite test and resolve the same envelope, so a change to one of them has to be
 * matched in the others.
 */
import { PERFORMANCE_OBJECT_KEYS } from '@engine/content/performance/object-keys'
import { PERFORMANCE_DEFAULT_CURTAIN_MS } from '@engine/content/performance/segment-timing-defaults'
import { readOneOf, readText } from '@engine/content/read'
import {
  type CurtainEnvelope,
  DEFAULT_CURTAIN_SIZE,
  isCompositeCurtainProps,
  resolveCurtainEnvelope,
} from '@engine/content/stage/curtain'
import type { BlockConverter, BlockProps, ChapterBlock } from '@engine/types/chapter'
import { CurtainMode } from '@engine/types/effects'
import { type CurtainOperation, OPCurtain } from '../../operations/effect/curtain'
import { OPWait } from '../../operations/flow/wait'
import type { BlockType } from '../block-type'
import { durationFieldSpec, type PerformanceBlockTiming, POINT } from '../performance/block-timing'
import { claims } from '../performance/part'
import { readLeadingInteger } from './read-props'

const convertCurtain: BlockConverter = (block) => {
  const parts = convertCompositeCurtainParts(block)
  if (parts) {
    const { close, open, envelope } = parts
    // A hold of 0 adds no wait node, so the open follows the close directly.
    return envelope.hold > 0 ? [close, new OPWait({ time: envelope.hold }), open] : [close, open]
  }
  const { props = {} } = block
  const op = readCurtainOperation(props)
  // Without an operation this yields undefined, and the block makes no node.
  return op && createCurtain(op, props, readAmount(props.duration, PERFORMANCE_DEFAULT_CURTAIN_MS))
}

function convertCompositeCurtainParts({
  props = {},
}: ChapterBlock): { close: OPCurtain; open: OPCurtain; envelope: CurtainEnvelope } | undefined {
  if (!isCompositeCurtainProps(props)) return undefined
  const envelope = resolveCurtainEnvelope(props)
  return {
    close: createCurtain('close', props, envelope.fadeIn),
    open: createCurtain('open', props, envelope.fadeOut),
    envelope,
  }
}

/**
 * An explicit 'open' or 'close' beats the effect. A fade in closes the curtain and a fade out
 * opens it; any other non-empty op counts as 'open' unless the effect is 'fadeIn'.
 */
function readCurtainOperation({ op, effect }: BlockProps): CurtainOperation | undefined {
  if (op === 'open' || op === 'close') return op
  if (effect === 'fadeIn') return 'close'
  return effect === 'fadeOut' || op ? 'open' : undefined
}

function createCurtain(op: CurtainOperation, props: BlockProps, duration: number): OPCurtain {
  return new OPCurtain(op, {
    duration,
    color: readText(props.color) || '#000000',
    mode: readOneOf(props.mode, Object.values(CurtainMode), CurtainMode.FullScreen),
    curtain_size: readAmount(props.curtainSize, DEFAULT_CURTAIN_SIZE),
  })
}

/** The number 0 stands for "not set"; only the text "0" is zero. */
function readAmount(value: unknown, fallback: number): number {
  // The || turns 0, null and the empty string into undefined, so they take the fallback, while the
  // text "0" is truthy and is read as zero.
  return readLeadingInteger(value || undefined) ?? fallback
}

export const curtain: BlockType = {
  convert: convertCurtain,
  performance: {
    inSegment: 'allowed',
    inLoop: 'curtain',
    lane: 'curtain',
    timing: curtainTiming,
    objectKeys: claims(PERFORMANCE_OBJECT_KEYS.curtain),
    // Picks the two moving halves out of the nodes, leaving the wait aside; the hold therefore
    // belongs to neither duration.
    splitCue(props, nodes) {
      const curtains = nodes.filter((node) => node instanceof OPCurtain)
      const [close] = curtains
      const open = curtains.at(-1)
      // With one curtain node, first and last are the same object and there is nothing to split.
      if (!isCompositeCurtainProps(props) || !close || !open || close === open) return undefined
      const { fadeIn, fadeOut } = resolveCurtainEnvelope(props)
      return { first: { node: close, durationMs: fadeIn }, last: { node: open, durationMs: fadeOut } }
    },
  },
}

function curtainTiming({ props = {} }: ChapterBlock): PerformanceBlockTiming {
  if (isCompositeCurtainProps(props)) {
    const { fadeIn, hold, fadeOut } = resolveCurtainEnvelope(props)
    const fades = fadeIn + fadeOut
    // Fades of 300 and 200 ms around a hold of 500 give a duration of 1000. The field spec names
    // holdDuration alone, so the 500 ms of fades are passed along with it.
    return { duration: fades + hold, advances: true, ...durationFieldSpec('holdDuration', 'string', fades) }
  }
  // Matches the conversion, which makes no node in this case.
  if (!readCurtainOperation(props)) return POINT
  // A negative duration counts as 0 on the timeline, and an unset one takes the default.
  const duration = Math.max(0, readLeadingInteger(props.duration || undefined) ?? PERFORMANCE_DEFAULT_CURTAIN_MS)
  return { duration, advances: true, ...durationFieldSpec('duration', 'string') }
}
