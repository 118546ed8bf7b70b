import type { FrameAnimation } from '@engine/application/render/frame-animation'
import { Mover } from '@engine/base/mover'
import { finiteOr, lerp } from '@engine/base/numbers'
import { keysOf } from '@engine/base/records'
import { readLooseNumber } from '@engine/content/read'
import type { CharacterStyle, CharacterStyleData, CharacterTransition } from '@engine/types/character'
import type { SpriteStyle, SpriteStyleValues, StageSprite } from '@engine/types/sprite'
import { distinctCharacterIds } from './character-ids'
import type { CharacterStage } from './character-stage'
import { runInBackground } from './run-in-background'

const NEUTRAL_STYLE: SpriteStyleValues = { alpha: 1, scale: 1, brightness: 1, saturation: 1, contrast: 1, blur: 0 }
const NUMERIC_STYLE_FIELDS = keysOf(NEUTRAL_STYLE)

interface CharacterTransitionRuntime {
  durationMs: number
  easing: string
  blocking: boolean
}

export function resolveCharacterTransitionRuntime(transition: CharacterTransition = {}): CharacterTransitionRuntime {
  return {
    durationMs: transition.enabled === false ? 0 : readLooseNumber(transition.duration, 0, 0),
    easing: transition.easing ?? 'outQuad',
    blocking: transition.blocking !== false,
  }
}

/** Opacity, scale, colour and blur of the characters on stage. A sprite has at most one running transition. */
export class CharacterStyles {
  private readonly transitions = new Map<StageSprite, FrameAnimation>()

  constructor(private readonly stage: CharacterStage) {}

  async set({ characterIds, style, transition }: CharacterStyleData): Promise<void> {
    const runtime = resolveCharacterTransitionRuntime(transition)
    const tasks = distinctCharacterIds(characterIds).map((id) => this.change(id, style, runtime))
    if (runtime.blocking) await Promise.all(tasks)
    else for (const task of tasks) runInBackground(task, '非阻塞 transition 抛错(已吞掉)')
  }

  /** For a sprite that is being laid out, whose scale no camera has touched yet. */
  applyInitial(sprite: StageSprite, style: CharacterStyle | undefined): void {
    if (!style) return
    this.transitions.get(sprite)?.cancel()
    sprite.applyCharacterStyle(style)
  }

  /** Every transition stops where it is. */
  cancelAll(): void {
    for (const animation of this.transitions.values()) animation.cancel()
  }

  /** Every transition jumps to its end. */
  settleAll(): void {
    for (const animation of this.transitions.values()) animation.settle()
  }

  private async change(id: string, style: CharacterStyle, runtime: CharacterTransitionRuntime): Promise<void> {
    const sprite = this.stage.getSprite(id)
    if (!sprite) return
    this.transitions.get(sprite)?.cancel()
    if (runtime.durationMs === 0) return this.apply(sprite, style)

    const since = Mover.now
    const from = sprite.getCharacterStyleSnapshot()
    // Set once: a new picture takes the tint away, and a later frame must not bring it back.
    this.apply(sprite, blendStyle(from, style, 0))
    const animation = this.stage.animate({
      ...runtime,
      write: (progress, isLast) => {
        if (this.stage.holds(sprite))
          this.apply(sprite, { ...(isLast ? style : blendStyle(from, style, progress)), tint: sprite.tint }, since)
        else animation.cancel()
      },
    })
    this.transitions.set(sprite, animation)
    await animation.finished
    if (this.transitions.get(sprite) === animation) this.transitions.delete(sprite)
  }

  /** The scale of a camera-bound character is the projection's to write. */
  private apply(sprite: StageSprite, style: SpriteStyle, since?: number): void {
    const cameraBound = this.stage.isCameraBound(sprite.id)
    sprite.applyCharacterStyle(style, { applyScale: !cameraBound, since })
    if (cameraBound) this.stage.director.renderNow()
  }
}

/** The numbers glide; the tint stands from the first frame. */
function blendStyle(from: SpriteStyleValues, to: CharacterStyle, progress: number): CharacterStyle {
  const blended = { ...to }
  for (const field of NUMERIC_STYLE_FIELDS) {
    blended[field] = lerp(from[field], finiteOr(to[field], NEUTRAL_STYLE[field]), progress)
  }
  return blended
}
