import type { Mover } from '@engine/base/mover'
import { finiteOr, isFiniteNumber, lerp } from '@engine/base/numbers'
import { evaluatePortraitMotionEasing } from '@engine/content/portrait/motion-tween'
import { readRecord } from '@engine/content/read'
import type { PortraitRestPose } from '@engine/types/portrait-motion'
import type { SlotSpriteFrame, SlotSpriteTween, SpriteAnimationSlotData } from '@engine/types/slots'
import type { StageSprite } from '@engine/types/sprite'

export function readPortraitMotionReference({ x, y, scaleX, scaleY, alpha }: StageSprite): PortraitRestPose {
  return { x, y, scaleX, scaleY, alpha }
}

/** Slot data comes from games and extensions. Without a duration the tween is over at once. */
export function readSpriteTween(value: unknown): SlotSpriteTween {
  const { duration, start, end } = readRecord(value)
  return { duration: finiteOr(duration, 0), start: readFrame(start), end: readFrame(end) }
}

function readFrame(value: unknown): SlotSpriteFrame {
  const frame: SlotSpriteFrame = {}
  for (const [field, number] of Object.entries(readRecord(value))) {
    if (isFiniteNumber(number)) frame[field] = number
  }
  return frame
}

/** A field that only the end frame has is left out until the end. */
export function sampleSpriteAnimationFrame(data: SpriteAnimationSlotData, progress: number): SlotSpriteFrame {
  if (progress >= 1) return { ...data.start, ...data.end }
  const eased = evaluatePortraitMotionEasing(data.easing, progress)
  const easedAlpha = evaluatePortraitMotionEasing(data.channelEasings?.alpha ?? data.easing, progress)
  const frame: SlotSpriteFrame = {}
  for (const [field, from] of Object.entries(data.start)) {
    frame[field] = lerp(from, data.end[field] ?? from, field === 'alpha' ? easedAlpha : eased)
  }
  return frame
}

/** The start frame of a plain tween: the fields of the end frame, from the sprite where the start names none. */
export function startFrameOn(sprite: StageSprite, { start, end }: SlotSpriteTween): SlotSpriteFrame {
  const frame: SlotSpriteFrame = {}
  for (const field of Object.keys(end)) {
    const current =
      field === 'rotation' ? sprite.rotation - sprite.getCharacterPoseRotation() : Reflect.get(sprite, field)
    const from = start[field] ?? current
    if (isFiniteNumber(from)) frame[field] = from
  }
  return frame
}

/** A rotation is meant on top of the character's pose. */
export function writeSlotFrameField(sprite: StageSprite, field: string, value: number): void {
  Reflect.set(sprite, field, field === 'rotation' ? value + sprite.getCharacterPoseRotation() : value)
}

/** What a motion between the two frames has to take. */
export function changedFields(start: SlotSpriteFrame, end: SlotSpriteFrame): string[] {
  return Object.keys({ ...start, ...end }).filter((field) => start[field] !== end[field])
}

/** Without the fields that others have taken from the mover, or that it never took. */
export function frameOf(mover: Mover, sprite: StageSprite, frame: SlotSpriteFrame): SlotSpriteFrame {
  return Object.fromEntries(Object.entries(frame).filter(([field]) => mover.moves(sprite, field)))
}

export function writeSlotFrame(sprite: StageSprite, frame: SlotSpriteFrame): void {
  for (const [field, value] of Object.entries(frame)) {
    if (field !== 'revealProgress') writeSlotFrameField(sprite, field, value)
  }
}
