/*
 * Turns a sprite animation block into an OPAnimateSprite and tells the performance side how long
 * the block lasts and which objects it claims. Conversion reads the target, then the frames or the
 * block's own tween, and yields nothing if either is missing. The timing does not use the
 * converted op: it reads the props again through the same frame parser and property reader, so a
 * change to those reaches both.
 */
import { createLogger } from '@engine/base/log'
import { isFiniteNumber } from '@engine/base/numbers'
import type { UnknownRecord } from '@engine/base/records'
import { isAnimateEasing } from '@engine/content/easing'
import { presentMembers, unlessEmpty } from '@engine/content/members'
import { readJsonText } from '@engine/content/optional-fields'
import { characterObjectKey, SCENE_OBJECT_KEY } from '@engine/content/performance/object-keys'
import { PERFORMANCE_ENGINE_DEFAULT_CHARACTER_ID } from '@engine/content/performance/segment-timing-defaults'
import { readList, readNumeric, readRecord, readTrimmed } from '@engine/content/read'
import type { AnimatedProperties, AnimationFrame, SpriteAnimationData } from '@engine/types/animation'
import type { BlockConverter, BlockProps, ChapterBlock } from '@engine/types/chapter'
import { QEV_DEFAULT_CHARACTER_ID } from '@engine/types/character'
import { QEVObjectType } from '@engine/types/kinds'
import { QEV_DEFAULT_SCENE_ID } from '@engine/types/scene'
import { OPAnimateSprite } from '../../operations/stage/animate-sprite'
import { propAsText } from '../block'
import type { BlockType } from '../block-type'
import {
  durationFieldSpec,
  openEndedTiming,
  type PerformanceBlockTiming,
  POINT,
  UNTIL_SEGMENT_END,
} from '../performance/block-timing'
import { finiteNumberOrUndefined, textOrUndefined, waitsForComplete } from './read-props'

const log = createLogger('[convertAnimateSprite]')

const convertAnimateSprite: BlockConverter = ({ props = {} }) => {
  const target = readTarget(props)
  const animation = target && readAnimation(props)
  if (!target || !animation) return undefined
  // Text that is not a number gives NaN, which falls back to 0, meaning a single pass.
  const data = { ...animation, loop: Number(propAsText(props.loop)) || 0, waitForComplete: waitsForComplete(props) }
  return new OPAnimateSprite(target.id, target.type, data, target.sceneId)
}

/**
 * A missing targetType means a character, and a character without an id becomes the default one. A
 * scene layer has no such fallback for its id, only for its scene; without an id it is logged and
 * the block yields no op, as with an unknown type.
 */
function readTarget(props: BlockProps): { id: string; type: QEVObjectType; sceneId?: string } | undefined {
  const type = textOrUndefined(props.targetType) ?? 'character'
  const id = textOrUndefined(props.targetId)
  if (type === 'character') return { id: id ?? QEV_DEFAULT_CHARACTER_ID, type: QEVObjectType.Character }
  if (type === 'sceneLayer' && id) {
    return { id, type: QEVObjectType.SceneLayer, sceneId: textOrUndefined(props.sceneId) ?? QEV_DEFAULT_SCENE_ID }
  }
  log.warn(type === 'sceneLayer' ? 'sceneLayer 必须提供 targetId（layerId）' : `未知 targetType: ${type}`)
  return undefined
}

/** The block's frames, or else its own props as a single tween. Returns undefined when no property would move. */
function readAnimation(props: BlockProps): SpriteAnimationData | undefined {
  const frames = parseFramesJSON(props.frames)
  // As soon as one frame can be read, the block's own tween props are ignored. One frame that sets
  // a property keeps the whole list, including frames that set none, whose durations still count
  // in the timing.
  if (frames.length > 0) return frames.some((frame) => unlessEmpty(frame.properties)) ? { frames } : undefined
  const properties = unlessEmpty(readTweenedProperties(props))
  return properties && { to: createFrame(finiteNumberOrUndefined(props.duration) ?? 0, properties, props.easing) }
}

/** The properties of a block without frames. */
function readTweenedProperties(props: BlockProps): AnimatedProperties {
  return readProperties(props, finiteNumberOrUndefined)
}

/**
 * A frame that cannot be read is dropped by the flatMap and the others keep their order. An empty
 * result sends the callers to the block's own props.
 */
function parseFramesJSON(text: unknown): AnimationFrame[] {
  return readList(readJsonText(text)).flatMap((frame) => readAnimationFrame(frame) ?? [])
}

/** Leaves out what cannot be read; returns undefined for a frame without a duration. */
export function readAnimationFrame(frame: unknown): AnimationFrame | undefined {
  const { duration, properties, easing } = readRecord(frame)
  if (!isFiniteNumber(duration)) return undefined
  // Numbers inside a frame must already be numbers: an alpha of "0.5" is left out here, while the
  // same text among the block's own props is read as 0.5.
  const read = readProperties(readRecord(properties), (value) => (isFiniteNumber(value) ? value : undefined))
  // The duration becomes a whole number not below 0: 16.6 gives 17 and -5 gives 0.
  return createFrame(Math.max(0, Math.round(duration)), read, easing)
}

/**
 * An easing that is not recognised is left out entirely, so the frame has no easing key at all.
 */
function createFrame(duration: number, properties: AnimatedProperties, easing: unknown): AnimationFrame {
  return isAnimateEasing(easing) ? { duration, properties, easing } : { duration, properties }
}

/**
 * Position, size and anchor stay text, and the rest go through readNumber. That parameter is the
 * only difference between reading a frame and reading the block itself.
 */
function readProperties(
  raw: Readonly<UnknownRecord>,
  readNumber: (value: unknown) => number | undefined,
): AnimatedProperties {
  // The timing decides whether something moves by counting keys, so unset properties must be
  // absent here and not present as undefined.
  return presentMembers({
    x: textOrUndefined(raw.x),
    y: textOrUndefined(raw.y),
    width: textOrUndefined(raw.width),
    height: textOrUndefined(raw.height),
    anchor: textOrUndefined(raw.anchor),
    alpha: readNumber(raw.alpha),
    scaleX: readNumber(raw.scaleX),
    scaleY: readNumber(raw.scaleY),
    rotation: readNumber(raw.rotation),
  })
}

export const animateSprite: BlockType = {
  convert: convertAnimateSprite,
  performance: {
    inSegment: 'allowed',
    // A missing targetType falls on the 'character' side, in line with the default in readTarget.
    inLoop: ({ props }) => (props?.targetType === 'sceneLayer' ? 'allowed' : 'character'),
    lane: 'animation',
    timing: animateSpriteTiming,
    // Blocks on different layers all claim the one scene key, whereas characters are claimed one
    // by one.
    objectKeys: ({ props = {} }) =>
      props.targetType === 'sceneLayer'
        ? [SCENE_OBJECT_KEY]
        : [characterObjectKey(readTrimmed(props.targetId, PERFORMANCE_ENGINE_DEFAULT_CHARACTER_ID))],
  },
}

/**
 * Frames of 200 and 300 with a loop of 2 make a pass of 500 that plays three times, so the
 * duration is 1500.
 */
function animateSpriteTiming({ props = {} }: ChapterBlock): PerformanceBlockTiming {
  const loops = readLoops(props)
  const frames = parseFramesJSON(props.frames)
  const animates = (properties: object) => Object.keys(properties).length > 0
  const moves =
    frames.length > 0 ? frames.some(({ properties }) => animates(properties)) : animates(readTweenedProperties(props))
  // Comes before the loop check, so that an endless loop which changes nothing is still a point
  // and does not run to the end of the segment.
  if (!moves) return POINT
  if (loops === Infinity) return openEndedTiming(UNTIL_SEGMENT_END)
  const pass =
    frames.length > 0
      ? frames.reduce((sum, frame) => sum + (frame.duration ?? 0), 0)
      : Math.max(0, readNumeric(props.duration) ?? 0)
  // The duration prop is named only where it equals the whole length. With frames or repeats the
  // total is a sum or a multiple, and no single prop holds it.
  const field = frames.length === 0 && loops === 0 ? durationFieldSpec('duration', 'string') : {}
  return { duration: pass * (loops + 1), advances: true, ...field }
}

/**
 * Counts the repeats after the first pass. "2.7" gives 2, negative or unreadable text gives 0
 * because NaN > 0 is false, and "Infinity" passes through Math.floor unchanged for the caller to
 * test.
 */
function readLoops({ loop }: BlockProps): number {
  const loops = Number(propAsText(loop))
  return loops > 0 ? Math.floor(loops) : 0
}
