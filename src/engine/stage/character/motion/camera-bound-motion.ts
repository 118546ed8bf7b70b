import type { FrameAnimation } from '@engine/application/render/frame-animation'
import { Mover } from '@engine/base/mover'
import { lerp } from '@engine/base/numbers'
import { deepEqual } from '@engine/base/records'
import { prefersReducedMotion } from '@engine/base/reduced-motion'
import { evaluatePortraitMotionEasing } from '@engine/content/portrait/motion-tween'
import { getCharacterStyleScale } from '@engine/content/stage/character-camera'
import type { SlotSpriteFrame } from '@engine/types/slots'
import type { StageSprite } from '@engine/types/sprite'
import type { CharacterBase } from '@engine/types/stage'
import {
  changedFields,
  frameOf,
  sampleSpriteAnimationFrame,
  startFrameOn,
  writeSlotFrameField,
} from '../../sprite/sprite-frames'
import type { CharacterStage } from '../character-stage'
import type { FrameAnchor, MotionTween } from './motion-tweens'

/** With `alpha` and `revealProgress`, the fields of a frame that go to the sprite and not into its base. */
const PLAIN_SPRITE_FIELDS = ['rotation', 'width', 'height']
const SPRITE_FIELDS = [...PLAIN_SPRITE_FIELDS, 'alpha', 'revealProgress']

/**
 * One entry or exit of a camera-bound character. The projection would overwrite whatever moves the sprite itself,
 * so the tween's places and scales become a movement of the base.
 */
export class CameraBoundMotion {
  readonly startBase: CharacterBase
  private readonly endBase: CharacterBase
  private animation?: FrameAnimation
  private isComposing = false
  private readonly mover = new Mover(() => {
    if (this.isEntry) this.settle()
  })

  /** Measures the sprite, which must stand as it stood when the tween was resolved. Writes nothing yet. */
  constructor(
    private readonly stage: CharacterStage,
    private readonly sprite: StageSprite,
    private readonly restBase: CharacterBase,
    private readonly tween: MotionTween,
  ) {
    this.startBase = this.isEntry ? resolveMotionBase(restBase, sprite, tween.start) : restBase
    this.endBase = this.isEntry ? restBase : resolveMotionBase(restBase, sprite, tween.end)
  }

  /** Resolves however the motion ends. */
  get finished(): Promise<void> {
    return this.animation?.finished ?? Promise.resolve()
  }

  play(): void {
    const { stage, sprite, tween } = this
    if (!this.isEntry) this.mover.hold()
    this.mover.take(
      sprite,
      changedFields({ ...tween.start, ...placeFrame(this.startBase) }, { ...tween.end, ...placeFrame(this.endBase) }),
    )
    const sampled = { ...tween, start: { ...tween.start, ...startFrameOn(sprite, tween) } }
    // A stage sync during the entry must take the place the character is going to, not one on the way.
    if (this.isEntry) stage.pendingLayoutBases.set(sprite.id, this.restBase)
    this.beginComposition()
    this.writeStart()
    if (this.isOverAtOnce()) {
      this.complete()
      return
    }

    this.animation = stage.animateSprite(sprite, {
      durationMs: tween.duration,
      write: (progress, isLast) => {
        if (isLast) return this.complete()
        const base = blendBases(this.startBase, this.endBase, evaluatePortraitMotionEasing(tween.easing, progress))
        this.write(base, sampleSpriteAnimationFrame(sampled, progress))
      },
    })
  }

  /** Jumps to the end. */
  settle(): void {
    this.animation?.settle()
  }

  /** Leaves the character standing in full view: an entry jumps to its end, an exit returns to its start. */
  settleForReplacement(): void {
    if (!this.animation?.isAlive()) return
    if (this.isEntry || !this.stage.holds(this.sprite)) this.settle()
    else {
      this.writeStart()
      this.end(true)
    }
  }

  /** Stops where it is. Does nothing after the end. */
  cancel(): void {
    this.end(false)
  }

  private get isEntry(): boolean {
    return this.tween.phase === 'enter'
  }

  private isOverAtOnce(): boolean {
    const { duration, end } = this.tween
    const changesSprite = SPRITE_FIELDS.some((field) => field in end)
    return duration <= 0 || prefersReducedMotion() || (!changesSprite && deepEqual(this.startBase, this.endBase))
  }

  /** While it is open, the motion's alpha is a factor, and style and pose may change theirs meanwhile. */
  private beginComposition(): void {
    const { sprite, restBase } = this
    const { start, end, revealEffect } = this.tween
    const { alpha } = this.isEntry ? end : start
    if (alpha === undefined && !revealEffect) return
    const scale = getCharacterStyleScale(sprite)
    sprite.beginPortraitMotion(
      { alpha: alpha ?? sprite.alpha, scaleX: restBase.baseScaleX * scale, scaleY: restBase.baseScaleY * scale },
      { alpha: alpha !== undefined, revealEffect, initialRevealProgress: start.revealProgress },
    )
    this.isComposing = true
  }

  private writeStart(): void {
    this.write(this.startBase, this.tween.start, this.tween.startAnchor)
  }

  private complete(): void {
    this.write(this.endBase, this.tween.end, this.tween.endAnchor)
    this.end(this.isEntry)
  }

  private end(staysInView: boolean): void {
    const { stage, sprite } = this
    this.animation?.cancel()
    this.mover.release()
    if (this.isComposing && stage.holds(sprite)) sprite.endPortraitMotion(staysInView)
    this.isComposing = false
    if (stage.pendingLayoutBases.get(sprite.id) === this.restBase) stage.pendingLayoutBases.delete(sprite.id)
  }

  private write(base: CharacterBase, frame: SlotSpriteFrame, anchor?: FrameAnchor): void {
    const { sprite, mover } = this
    const { alpha, revealProgress, ...plain } = frameOf(mover, sprite, frame)
    if (sprite.isPortraitMotionActive()) sprite.applyPortraitMotionFrame({ alpha, revealProgress })
    else if (alpha !== undefined) sprite.alpha = alpha
    for (const field of PLAIN_SPRITE_FIELDS) {
      const value = plain[field]
      if (value !== undefined) writeSlotFrameField(sprite, field, value)
    }
    if (anchor) sprite.anchor = anchor
    const { x, y, scaleX, scaleY } = frameOf(mover, sprite, placeFrame(base))
    this.stage.director.setCharacterBase(sprite.id, { baseX: x, baseY: y, baseScaleX: scaleX, baseScaleY: scaleY })
  }
}

function placeFrame({ baseX, baseY, baseScaleX, baseScaleY }: CharacterBase): SlotSpriteFrame {
  return { x: baseX, y: baseY, scaleX: baseScaleX, scaleY: baseScaleY }
}

/** A frame's offset from the sprite is added as it is, its scale as a ratio: a mirrored character stays mirrored. */
function resolveMotionBase(base: CharacterBase, sprite: StageSprite, frame: SlotSpriteFrame): CharacterBase {
  const ratio = (scale: number | undefined, shown: number) => (scale ? Math.abs(scale / (shown || 1)) : 1)
  return {
    baseX: base.baseX + ((frame.x ?? sprite.x) - sprite.x),
    baseY: base.baseY + ((frame.y ?? sprite.y) - sprite.y),
    baseScaleX: base.baseScaleX * ratio(frame.scaleX, sprite.scaleX),
    baseScaleY: base.baseScaleY * ratio(frame.scaleY, sprite.scaleY),
  }
}

function blendBases(from: CharacterBase, to: CharacterBase, progress: number): CharacterBase {
  return {
    baseX: lerp(from.baseX, to.baseX, progress),
    baseY: lerp(from.baseY, to.baseY, progress),
    baseScaleX: lerp(from.baseScaleX, to.baseScaleX, progress),
    baseScaleY: lerp(from.baseScaleY, to.baseScaleY, progress),
  }
}
