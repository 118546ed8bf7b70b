import type { FrameAnimation } from '@engine/application/render/frame-animation'
import { Mover } from '@engine/base/mover'
import { lerp } from '@engine/base/numbers'
import type { StageSprite } from '@engine/types/sprite'
import type { CharacterStage } from '../character-stage'
import {
  CHARACTER_POSE_TWEEN_CHANNELS,
  type CharacterPoseChannel,
  readCharacterPoseChannel,
  writeCharacterPoseChannel,
} from './pose-channels'

export interface PoseTiming {
  durationMs: number
  easing?: string
}

const keyOf = (id: string, channel: CharacterPoseChannel) => `${id}\0${channel}`

/** One tween for each character and channel, so that a later pose disturbs only the channels it names. */
export class CharacterPoseMotion {
  private readonly tweens = new Map<string, FrameAnimation>()

  constructor(private readonly stage: CharacterStage) {}

  /** Goes on from where the channel stands. Resolves when it is there or is stopped. */
  async start(sprite: StageSprite, channel: CharacterPoseChannel, to: number, timing: PoseTiming): Promise<void> {
    const { stage } = this
    const key = keyOf(sprite.id, channel)
    this.tweens.get(key)?.cancel()
    const from = readCharacterPoseChannel(stage, sprite, channel)
    const mover = new Mover()
    mover.take(sprite, channel === 'scale' ? ['scaleX', 'scaleY'] : [channel])
    // The others are factors: the sprite keeps them for when an animation that has taken the value is over.
    const isPlace = channel === 'x' || channel === 'y' || channel === 'rotation'
    const write = (value: number) => {
      if (!isPlace || mover.moves(sprite, channel)) writeCharacterPoseChannel(stage, sprite, channel, value)
    }
    if (timing.durationMs === 0 || from === to) return write(to)

    const tween = stage.animateSprite(sprite, {
      ...timing,
      write: (progress, isLast) => write(isLast ? to : lerp(from, to, progress)),
    })
    this.tweens.set(key, tween)
    await tween.finished
    if (this.tweens.get(key) === tween) this.tweens.delete(key)
  }

  isMoving(id: string, channel: CharacterPoseChannel): boolean {
    return this.tweens.has(keyOf(id, channel))
  }

  /** They stop where they are. */
  cancel(id: string, channels: readonly CharacterPoseChannel[] = CHARACTER_POSE_TWEEN_CHANNELS): void {
    for (const channel of channels) this.tweens.get(keyOf(id, channel))?.cancel()
  }

  /** They jump to their targets. */
  settle(id: string, channels: readonly CharacterPoseChannel[]): void {
    for (const channel of channels) this.tweens.get(keyOf(id, channel))?.settle()
  }

  cancelAll(): void {
    for (const tween of this.tweens.values()) tween.cancel()
  }

  settleAll(): void {
    for (const tween of this.tweens.values()) tween.settle()
  }
}
