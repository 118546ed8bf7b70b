import { Mover } from '@engine/base/mover'
import { prefersReducedMotion } from '@engine/base/reduced-motion'
import type { TweenGroup } from '@engine/base/tweens'
import {
  changedFields,
  frameOf,
  sampleSpriteAnimationFrame,
  startFrameOn,
  writeSlotFrame,
  writeSlotFrameField,
} from '@engine/stage/sprite/sprite-frames'
import type { PortraitMotionPhase, PortraitRestPose } from '@engine/types/portrait-motion'
import type { SlotSpriteFrame, SpriteAnimationSlotData } from '@engine/types/slots'
import type { StageSprite } from '@engine/types/sprite'
import type { SlotAnimation } from './slot-animator'

/** The sprite combines these with the character's style and pose, instead of taking them as they are. */
const PORTRAIT_MOTION_COMPOSED_FIELDS: ReadonlySet<string> = new Set(['scaleX', 'scaleY', 'alpha', 'revealProgress'])

export interface SpriteSlotMotion {
  sprite: StageSprite
  data: SpriteAnimationSlotData
  /** For characters. */
  phase?: PortraitMotionPhase
  /** For a motion that is composed with style and pose: the pose on which `data` is anchored. */
  reference?: PortraitRestPose
  /** Called after each frame has been written to the sprite. */
  onFrame?(frame: SlotSpriteFrame): void
}

/** Puts the sprite on the first frame and returns what is left to play, or undefined when it is over at once. */
export function beginSpriteAnimation(motion: SpriteSlotMotion, group: TweenGroup): SlotAnimation | undefined {
  const { sprite, data, phase, reference, onFrame } = motion
  const write = reference ? composeFrame : writeSlotFrame
  let isOver = false
  const apply = (frame: SlotSpriteFrame) => {
    const kept = frameOf(mover, sprite, frame)
    write(sprite, kept)
    onFrame?.(kept)
  }
  const endOn = (frame: SlotSpriteFrame, commit: boolean) => {
    if (isOver) return
    isOver = true
    const kept = frameOf(mover, sprite, frame)
    write(sprite, kept)
    if (reference) sprite.endPortraitMotion(commit)
    onFrame?.(kept)
    mover.release()
  }
  const complete = () => endOn(data.end, phase === 'enter')
  const isCutShort = () => isOver || (phase !== undefined && prefersReducedMotion())

  const mover = new Mover(phase === 'enter' ? complete : undefined)
  if (phase === 'exit') mover.hold()
  mover.take(sprite, changedFields(data.start, data.end))
  if (reference) beginComposition(sprite, reference, data)
  if (data.duration <= 0 || isCutShort()) {
    complete()
    return undefined
  }
  apply(data.start)
  const sampled = reference || hasAlphaEasing(data) ? data : { ...data, start: startFrameOn(sprite, data) }
  return {
    group,
    duration: data.duration,
    update: (progress) => apply(sampleSpriteAnimationFrame(sampled, progress)),
    complete,
    isCutShort,
    discard() {
      if (reference) sprite.endPortraitMotion(false)
      mover.release()
    },
    settleForReplacement: phase && (() => endOn(phase === 'enter' ? data.end : data.start, true)),
  }
}

function hasAlphaEasing({ channelEasings, start, end }: SpriteAnimationSlotData): boolean {
  return channelEasings?.alpha !== undefined && start.alpha !== undefined && end.alpha !== undefined
}

function beginComposition(sprite: StageSprite, reference: PortraitRestPose, data: SpriteAnimationSlotData): void {
  const { start, end, revealEffect } = data
  const moves = (field: string) => field in start || field in end
  sprite.beginPortraitMotion(reference, {
    alpha: moves('alpha'),
    scaleX: moves('scaleX'),
    scaleY: moves('scaleY'),
    ...(revealEffect && { revealEffect, initialRevealProgress: start.revealProgress }),
  })
}

function composeFrame(sprite: StageSprite, frame: SlotSpriteFrame): void {
  for (const [field, value] of Object.entries(frame)) {
    if (!PORTRAIT_MOTION_COMPOSED_FIELDS.has(field)) writeSlotFrameField(sprite, field, value)
  }
  sprite.applyPortraitMotionFrame(frame)
}
