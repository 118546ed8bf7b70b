/*
 * Shows and destroys particle effects through the effect system. Live play creates or destroys
 * them directly with the authored fades; a replay first offers the change to the effect system's
 * seek record and touches the stage itself only when the record declines it. Data without a
 * texture or options is logged and passed over.
 */
import { createLogger } from '@engine/base/log'
import { untilAborted } from '@engine/base/signals'
import type { ParticleEffectOptions } from '@engine/types/effects'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import { type OPCompletion, OPType } from '@engine/types/operation'
import type { EffectScenePlacement } from '@engine/types/render'
import { ReplayableNode } from '../replayable-node'

const log = createLogger()

/**
 * Stands in for the authored fade-in when a replay has to create the effect itself.
 */
const REPLAY_FADE_IN_MS = 1

interface ShowParticlesData {
  id: string
  texture_uri: string
  options: ParticleEffectOptions
  /** The fade-in. */
  duration?: number
  scene_placement?: EffectScenePlacement
}

export class OPShowParticles extends ReplayableNode<ShowParticlesData> {
  constructor(data: ShowParticlesData) {
    super(OPType.OP_ShowParticles, data)
  }

  run(engine: QEVEngine): OPCompletion {
    if (this.checkData()) return this.create(engine, this.data.duration ?? 0)
  }

  runImmediately(engine: QEVEngine): OPCompletion {
    if (!this.checkData()) return
    const { id, texture_uri, options, scene_placement } = this.data
    const effects = engine.getSubSystem(QEVEngineSubSystem.EffectSystem)
    // A true answer means that the seek has taken the effect over, so creating it here as well
    // would show it twice.
    if (effects.recordSeekParticleShow(id, texture_uri, options, scene_placement)) return
    return this.create(engine, REPLAY_FADE_IN_MS)
  }

  private checkData(): boolean {
    const isComplete = Boolean(this.data.texture_uri && this.data.options)
    if (!isComplete) log.error('Invalid particle effect data.')
    return isComplete
  }

  /** A picture that cannot be loaded costs the effect, not the story. */
  private async create(engine: QEVEngine, fadeInMs: number): Promise<void> {
    const { id, texture_uri, options, scene_placement } = this.data
    const creation = engine
      .getSubSystem(QEVEngineSubSystem.EffectSystem)
      .createParticleEffect(id, texture_uri, options, fadeInMs, {}, scene_placement)
    try {
      // The end of the run ends this wait, not the creation, which is given no signal. Without it
      // a slow picture would hold up a load.
      await untilAborted(creation, engine.getSubSystem(QEVEngineSubSystem.ScriptingSystem).getRunOverSignal())
    } catch (error) {
      log.error(`粒子特效 ${id} 无法显示`, error)
    }
  }
}

interface DestroyParticlesData {
  /** Empty destroys every particle effect. */
  id?: string
  duration?: number
}

export class OPDestroyParticles extends ReplayableNode<DestroyParticlesData> {
  constructor(data: DestroyParticlesData) {
    super(OPType.OP_DestroyParticles, data)
  }

  run(engine: QEVEngine): Promise<void> {
    return this.destroy(engine, this.data.duration)
  }

  runImmediately(engine: QEVEngine): OPCompletion {
    const effects = engine.getSubSystem(QEVEngineSubSystem.EffectSystem)
    // An empty id becomes undefined, so that '' and an absent id are recorded alike, just as
    // `destroy` treats both as all effects.
    if (!effects.recordSeekParticleDestroy(this.data.id || undefined)) return this.destroy(engine, 0)
  }

  private destroy(engine: QEVEngine, fadeOutMs: number | undefined): Promise<void> {
    const { id } = this.data
    const effects = engine.getSubSystem(QEVEngineSubSystem.EffectSystem)
    return id ? effects.destroyEffect(id, fadeOutMs) : effects.destroyAllParticleEffects(fadeOutMs)
  }
}
