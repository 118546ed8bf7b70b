import { resolveParticleEffectOptions } from '@engine/content/stage/particle-options'
import type { EffectSystemApi } from '@engine/types/effects'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import type { StageAnimationClip, StageAnimationParticleCue } from '@engine/types/stage-clip'
import { log } from '../log'

/** The particle effects of one clip id, played or previewed. A failing effect is logged; no method rejects. */
export class ParticleCues {
  /** The effects that previews have created, each with the signature of its look. */
  private readonly previewed = new Map<string, string>()

  constructor(
    private readonly engine: QEVEngine,
    private readonly clipId: string,
  ) {}

  start(cue: StageAnimationParticleCue): Promise<void> {
    return this.create(cue, cue.fadeInDuration)
  }

  stop(cue: StageAnimationParticleCue): void {
    void this.destroy(this.effectIdOf(cue), cue.fadeOutDuration)
  }

  /** Removes every effect of the clip without fading, those that are fading out already too. */
  clear(clip: StageAnimationClip): void {
    for (const cue of particleCuesOf(clip)) void this.destroy(this.effectIdOf(cue), 0)
  }

  /** Shows the effects that are due at that time. A pass that stops being current removes what it has created. */
  async sample(clip: StageAnimationClip, timeMs: number, isCurrent: () => boolean): Promise<void> {
    const due = particleCuesOf(clip).filter(({ time, duration }) => time <= timeMs && timeMs < time + duration)
    const dueIds = due.map((cue) => this.effectIdOf(cue))
    await this.dropPreviewed([...this.previewed.keys()].filter((effectId) => !dueIds.includes(effectId)))

    const created: string[] = []
    for (const cue of due) {
      if (!isCurrent()) break
      const effectId = this.effectIdOf(cue)
      const signature = JSON.stringify([cue.textureUri, cue.options, cue.preset, cue.optionsJson])
      if (this.previewed.get(effectId) === signature) continue
      await this.create(cue, 0)
      this.previewed.set(effectId, signature)
      created.push(effectId)
    }
    if (!isCurrent()) await this.dropPreviewed(created)
  }

  clearPreviewed(): void {
    void this.dropPreviewed([...this.previewed.keys()])
  }

  private get effects(): EffectSystemApi {
    return this.engine.getSubSystem(QEVEngineSubSystem.EffectSystem)
  }

  private effectIdOf(cue: StageAnimationParticleCue): string {
    return `${this.clipId}:particle:${cue.effectId}`
  }

  private async dropPreviewed(effectIds: string[]): Promise<void> {
    for (const effectId of effectIds) this.previewed.delete(effectId)
    await Promise.all(effectIds.map((effectId) => this.destroy(effectId, 0)))
  }

  private async create(cue: StageAnimationParticleCue, fadeInMs: number): Promise<void> {
    if (!cue.textureUri) return log.warn(`粒子段 ${cue.id} 缺少粒子贴图，已跳过。`)
    try {
      const options = { ...resolveParticleEffectOptions(cue.preset, cue.optionsJson), ...cue.options }
      await this.effects.createParticleEffect(this.effectIdOf(cue), cue.textureUri, options, fadeInMs)
    } catch (error) {
      log.warn(`粒子段 ${cue.id} 创建失败:`, error)
    }
  }

  private async destroy(effectId: string, fadeOutMs: number): Promise<void> {
    try {
      await this.effects.destroyEffect(effectId, fadeOutMs)
    } catch (error) {
      log.warn(`粒子 ${effectId} 移除失败:`, error)
    }
  }
}

function particleCuesOf({ events }: StageAnimationClip): StageAnimationParticleCue[] {
  return events.filter((event) => event.type === 'particleCue')
}
