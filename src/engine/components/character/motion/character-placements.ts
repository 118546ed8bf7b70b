import type { FrameAnimation } from '@engine/application/render/frame-animation'
import { lerp } from '@engine/base/numbers'
import type { CharacterPosePatch } from '@engine/types/character'
import type { StageSprite } from '@engine/types/sprite'
import type { CharacterBase } from '@engine/types/stage'
import { writeCharacterPlace } from '../camera-bases'
import type { CharacterStage } from '../character-stage'

/** A glide of a character that already stands at `from`, in its new size. */
export interface CharacterPlacement {
  from: CharacterBase
  to: CharacterBase
  durationMs: number
  easing: string
  /** The position string that `to` was resolved from. */
  position: string
}

interface Glide {
  animation: FrameAnimation
  position: string
  from: CharacterBase
  to: CharacterBase
  /** Those that no pose or animation has taken over. */
  axes: Set<'baseX' | 'baseY'>
  /** Whether an animation has taken one. */
  isAnimated: boolean
  finish(): void
}

/** Moves characters from one preset position to another: at most one glide for each. */
export class CharacterPlacements {
  private readonly glides = new Map<string, Glide>()

  constructor(private readonly stage: CharacterStage) {}

  /** Resolves when the glide ends or is stopped. It leaves the scale alone, which a new picture may change meanwhile. */
  async play(sprite: StageSprite, { from, to, durationMs, easing, position }: CharacterPlacement): Promise<void> {
    const { id } = sprite
    this.stop(id)
    this.stage.takeFromAnimations(id, ['x', 'y'])
    const write = (progress: number, isLast: boolean) => {
      const { from, to, axes } = glide
      const place: Partial<CharacterBase> = {}
      for (const axis of axes) place[axis] = isLast ? to[axis] : lerp(from[axis], to[axis], progress)
      writeCharacterPlace(this.stage, sprite, place)
    }
    const animation = this.stage.animateSprite(sprite, { durationMs, easing, write })
    const glide: Glide = {
      ...{ animation, position, from, to, finish: () => write(1, true) },
      axes: new Set(['baseX', 'baseY']),
      isAnimated: false,
    }
    this.glides.set(id, glide)
    await animation.finished
    if (this.glides.get(id)?.animation === animation) this.glides.delete(id)
  }

  /** The position string that the running glide moves to. */
  getTarget(id: string): string | undefined {
    const glide = this.glides.get(id)
    return glide?.animation.isAlive() ? glide.position : undefined
  }

  /** Where the running glide ends across the stage, unless a pose has taken that axis over. */
  getDestinationX(id: string): number | undefined {
    const glide = this.glides.get(id)
    return glide?.animation.isAlive() && glide.axes.has('baseX') ? glide.to.baseX : undefined
  }

  /** The answer puts the character at the target of its present glide, even after that was stopped. */
  getFinish(id: string): (() => void) | undefined {
    return this.glides.get(id)?.finish
  }

  /** For a character that a camera binds on the way, whose base differs that much from where it was shown. */
  shift(id: string, x: number, y: number): void {
    const glide = this.glides.get(id)
    if (!glide) return
    const shifted = (base: CharacterBase) => ({ ...base, baseX: base.baseX + x, baseY: base.baseY + y })
    glide.from = shifted(glide.from)
    glide.to = shifted(glide.to)
  }

  /** An animated character is no longer on its way to the glide's position: it has been there, and has left. */
  settleIfAnimated(id: string): void {
    const glide = this.glides.get(id)
    if (glide?.isAnimated) glide.animation.settle()
  }

  /** Stops it where it is. */
  stop(id: string): void {
    this.glides.get(id)?.animation.cancel()
  }

  /** The axes that an animation takes over jump to the target, and the other goes on. */
  yieldChannels(sprite: StageSprite, channels: ReadonlySet<string>): void {
    const glide = this.glides.get(sprite.id)
    if (!glide?.animation.isAlive()) return
    const x = channels.has('x') && glide.axes.has('baseX') ? glide.to.baseX : undefined
    const y = channels.has('y') && glide.axes.has('baseY') ? glide.to.baseY : undefined
    if (x === undefined && y === undefined) return
    writeCharacterPlace(this.stage, sprite, { baseX: x, baseY: y })
    glide.isAnimated = true
    this.yieldAxes(sprite.id, { x, y })
  }

  /** Gives up the axes that the pose sets, and goes on along the other. */
  yieldAxes(id: string, { x, y }: CharacterPosePatch): void {
    const axes = this.glides.get(id)?.axes
    if (x !== undefined) axes?.delete('baseX')
    if (y !== undefined) axes?.delete('baseY')
    if (axes?.size === 0) this.stop(id)
  }

  /** Every glide stops where it is. */
  cancelAll(): void {
    for (const { animation } of this.glides.values()) animation.cancel()
  }

  /** Every glide jumps to its target. */
  settleAll(): void {
    for (const { animation } of this.glides.values()) animation.settle()
  }
}
