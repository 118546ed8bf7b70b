import type { FrameAnimation } from '@engine/application/render/frame-animation'
import { Mover } from '@engine/base/mover'
import { lerp } from '@engine/base/numbers'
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
  /** Whether no pose or animation has taken that axis over. */
  moves(axis: 'x' | 'y'): boolean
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
    const mover = new Mover()
    mover.take(sprite, ['x', 'y'])
    const moves = (axis: 'x' | 'y') => mover.moves(sprite, axis)
    const write = (progress: number, isLast: boolean) => {
      if (!moves('x') && !moves('y')) return animation.cancel()
      const { from, to } = glide
      const at = (axis: 'baseX' | 'baseY') => (isLast ? to[axis] : lerp(from[axis], to[axis], progress))
      const place = { baseX: moves('x') ? at('baseX') : undefined, baseY: moves('y') ? at('baseY') : undefined }
      writeCharacterPlace(this.stage, sprite, place)
    }
    const animation = this.stage.animateSprite(sprite, { durationMs, easing, write })
    const glide: Glide = { animation, position, from, to, moves, finish: () => write(1, true) }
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
    return glide?.animation.isAlive() && glide.moves('x') ? glide.to.baseX : undefined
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

  /** Stops it where it is. */
  stop(id: string): void {
    this.glides.get(id)?.animation.cancel()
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
