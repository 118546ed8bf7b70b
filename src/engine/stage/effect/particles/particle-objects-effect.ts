/*
 * Keeps a field of particles running under one parent sprite. Each update first tops up the
 * population, then reads wind, gravity and gusts into one shared step, with which the particles
 * are moved, recycled and drawn, either directly or through an optional camera that can place
 * sprites among the characters. Opacity is worked out from elapsed frame times at every draw, and
 * a fade-out takes over from a fade-in. Rebuilding and disposal both reset the camera first and
 * then destroy whatever sprites the home container holds.
 */
import { retainTextureResidency } from '@engine/application/assets/textures/texture-residency'
import { attempt } from '@engine/base/errors'
import { createLogger } from '@engine/base/log'
import { resolveEffectQuality, resolveParticleCount } from '@engine/content/display/graphics'
import type { ParticleCreationOptions, ParticleEffectOptions } from '@engine/types/effects'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import { QEVObjectType } from '@engine/types/kinds'
import type { EffectScenePlacement, QEVEffect } from '@engine/types/render'
import { Container, type Texture } from 'pixi.js'
import { applyImageSampling } from '../../sprite/image-sampling'
import { QEVSprite } from '../../sprite/qev-sprite'
import { Gusts } from './gusts'
import { generateArea, isInsideArea, ParticleObject, readStep, type SpawnArea } from './particle'
import { ParticleCamera, type ParticleCameraBinding } from './particle-camera'
import { createDebugger, type TunableParticles } from './tuning-panel'

const log = createLogger('[粒子系统]')

/**
 * Used when the setup names no batch size. A deferred population of 100 then fills in four
 * updates, as 32, 32, 32 and 4.
 */
const DEFAULT_DEFERRED_PARTICLE_BATCH_SIZE = 32
const NO_CONTAINERS: readonly Container[] = []

export interface ParticleEffectSetup extends ParticleCreationOptions {
  id: string
  texture: Texture
  options: ParticleEffectOptions
  /**
   * Left out or 0, the particles have their full opacity from the first draw.
   */
  fadeInMs?: number
  placement?: EffectScenePlacement
  cameraBinding?: ParticleCameraBinding
}

/** A field of particles that recycle for ever. Whoever shows it disposes `parentSprite`; the rest is the effect's. */
export class ParticleObjectsEffect implements QEVEffect, TunableParticles {
  readonly parentSprite: QEVSprite
  readonly scenePlacement?: EffectScenePlacement
  private ownOptions: ParticleEffectOptions
  private readonly texture: Texture
  private readonly area: SpawnArea
  private readonly batchSize: number
  /** Holds the sprites, except those that are sorted between characters. */
  private readonly home = new Container()
  private readonly camera?: ParticleCamera
  private readonly releases: (() => void)[] = []
  private particles: ParticleObject[] = []
  /**
   * `populate` never goes beyond this number. A fade-out lowers it to the number already there.
   */
  private targetCount = 0
  private gusts = new Gusts()
  private fades: { inMs: number; outMs: number }
  private fadeInElapsedMs = 0
  /**
   * Undefined until a fade-out is asked for. Once finished it stays set and stops all updates,
   * until `regenerateParticleEffect` clears it or another fade replaces it.
   */
  private fadingOut?: { elapsedMs: number; isFinished: boolean; onFinished?: () => void }
  private isDisposed = false

  constructor(
    private readonly engine: QEVEngine,
    setup: ParticleEffectSetup,
  ) {
    const config = engine.getConfig()
    this.parentSprite = new QEVSprite(setup.id, QEVObjectType.Effect)
    this.parentSprite.rawSprite.addChild(this.home)
    this.scenePlacement = setup.placement && { ...setup.placement }
    // The given record belongs to the chapter, and the tuning panel edits this one.
    this.ownOptions = structuredClone(setup.options)
    this.texture = setup.texture
    this.area = generateArea(config)
    // At least 1, because a deferred population with batches of 0 would never fill: 0.2 rounds to
    // 0 and is raised to 1.
    this.batchSize = Math.max(1, Math.round(setup.populationBatchSize ?? DEFAULT_DEFERRED_PARTICLE_BATCH_SIZE))
    this.fades = { inMs: setup.fadeInMs ?? 0, outMs: 0 }
    this.camera = setup.cameraBinding && new ParticleCamera(setup.cameraBinding, this.home, config)
    // Reads `ownOptions`, so it has to come after the clone above.
    this.targetCount = this.getEffectiveParticleCount()

    applyImageSampling(this.texture, config.graphicsRendering?.imageSampling ?? 'auto')
    if (!setup.deferPopulation) this.populate(this.targetCount)
    this.releases.push(retainTextureResidency(this.texture))
    // The constructor ends here for effects without a panel, so set-up that they need too belongs
    // above this line.
    if (setup.skipDebugger) return
    const debug = engine.getSubSystem(QEVEngineSubSystem.EngineDebugSystem)
    this.releases.push(debug.addPanelBuilder((panel) => createDebugger(panel, this)))
  }

  /** Read anew on every frame. */
  get options(): ParticleEffectOptions {
    return this.ownOptions
  }

  get fadeInDuration(): number {
    return this.fades.inMs
  }

  get particleObjects(): readonly ParticleObject[] {
    return this.particles
  }

  get containersAmongCharacters(): readonly Container[] {
    return this.camera?.containersAmongCharacters ?? NO_CONTAINERS
  }

  getId(): string {
    return this.parentSprite.id
  }

  onUpdate(delta: number): void {
    const { fadingOut } = this
    if (this.isDisposed || fadingOut?.isFinished) return
    // Unlike `delta` this has no upper limit, so a fade keeps its length on a slow device.
    const frameMs = this.engine.getRenderTicker().elapsedMS
    // Adds nothing once the target is reached. New particles come before the movement, so they
    // take part in this frame's step.
    this.populate(this.batchSize)
    // Counts hidden frames too, so an effect shown late can appear with its fade-in already over.
    this.fadeInElapsedMs += frameMs
    if (this.parentSprite.visible) this.moveParticles(delta, frameMs)
    else this.camera?.skipFrame()

    if (!fadingOut) return
    fadingOut.elapsedMs += frameMs
    // The strict comparison lets a fade reach its very end: 100 ms in frames of 50 ms are drawn at
    // 1, 0.5 and 0, and the third update finishes it.
    fadingOut.isFinished = fadingOut.elapsedMs > this.fades.outMs
    if (fadingOut.isFinished) fadingOut.onFinished?.()
  }

  /** A second call starts the fade anew from what is on screen then. */
  fadeOut(durationMs = this.fades.outMs, onFinished?: () => void): void {
    // Stops a deferred population from growing while it fades.
    this.targetCount = this.particles.length
    this.setFadeDurations({ outMs: durationMs })
    // Replaces a fade that is still running, whose callback is then never called.
    this.fadingOut = { elapsedMs: 0, isFinished: false, onFinished }
    // The factor starts again at 1, so the drawn opacity has to become the base. A particle of 0.6
    // that is half faded in shows 0.3, and would otherwise jump to 0.6.
    for (const particle of this.particles) particle.keepDrawnOpacity()
  }

  setFadeDurations(durations: { inMs?: number; outMs?: number }): void {
    this.fades = { ...this.fades, ...durations }
  }

  /**
   * Fills the whole field at once, even if the first population was deferred, and drops a running
   * fade-out without calling its callback. Unlike the constructor it keeps the given record
   * itself, not a copy.
   */
  regenerateParticleEffect(options = this.ownOptions): void {
    if (this.isDisposed) return
    this.disposeParticles()
    this.ownOptions = options
    this.gusts = new Gusts()
    this.fadeInElapsedMs = 0
    this.fadingOut = undefined
    this.targetCount = this.getEffectiveParticleCount()
    this.populate(this.targetCount)
  }

  dispose(): void {
    if (this.isDisposed) return
    this.isDisposed = true
    this.disposeParticles()
    for (const release of this.releases) cleanUp('释放材质纹理驻留失败（继续清理）', release)
  }

  private getEffectiveParticleCount(): number {
    return resolveParticleCount(this.options.count, resolveEffectQuality(this.engine.getConfig().graphicsRendering))
  }

  private get opacityFactor(): number {
    const { inMs, outMs } = this.fades
    if (this.fadingOut) return outMs > 0 ? Math.max(0, 1 - this.fadingOut.elapsedMs / outMs) : 0
    return inMs > 0 ? Math.min(1, this.fadeInElapsedMs / inMs) : 1
  }

  private populate(mostParticles: number): void {
    // With a target of 100, 96 particles and a batch of 32 this gives 100, so four are added.
    const count = Math.min(this.targetCount, this.particles.length + mostParticles)
    while (this.particles.length < count) {
      const particle = new ParticleObject(this.texture, this.options, this.area)
      // A new sprite would otherwise stand at the origin, fully opaque, until its first move.
      particle.draw(particle.x, particle.y, particle.scale, this.opacityFactor * particle.baseOpacity)
      this.particles.push(particle)
      this.home.addChild(particle.sprite)
    }
  }

  private moveParticles(delta: number, frameMs: number): void {
    const { options, area, camera, opacityFactor } = this
    // The gusts advance once a frame, outside the loop, so that all particles feel the same force.
    const step = readStep(options, this.gusts.advance(options.wind, delta), delta)
    // Taken before `beginFrame`, since the camera can change its containers there.
    const containerCount = this.containersAmongCharacters.length
    camera?.beginFrame(this.engine.getParticleCameraFrame(), options, frameMs)
    // A mask on the particles has to cut the new containers before they are first drawn.
    if (this.containersAmongCharacters.length !== containerCount) {
      this.engine.getSubSystem(QEVEngineSubSystem.StageMaskSystem).refresh()
    }
    // The index in `particles`, by which the camera tells them apart. It stays valid because
    // particles are only appended, and a recycled one keeps its place.
    let slot = 0
    for (const particle of this.particles) {
      particle.update(step)
      if (!isInsideArea(area, particle.x, particle.y)) {
        particle.respawn(options, area)
        camera?.forgetApproach(slot)
      }
      const alpha = opacityFactor * particle.baseOpacity
      if (camera) camera.draw(particle, slot, alpha)
      else particle.draw(particle.x, particle.y, particle.scale, alpha)
      slot++
    }
    camera?.endFrame()
  }

  /** Sprites that stood in the character layer when it was destroyed never come home; they went with it. */
  private disposeParticles(): void {
    // Has to come before the home container is emptied, because only sprites found there are
    // destroyed.
    cleanUp('清空粒子容器失败（继续清理）', () => this.camera?.reset())
    this.particles = []
    for (const sprite of this.home.removeChildren()) {
      // Each sprite is guarded by itself, so one failure does not keep the others alive. Without
      // options `destroy` leaves the shared texture alone.
      cleanUp('释放粒子 Sprite 失败（继续清理）', () => sprite.destroy())
    }
  }
}

function cleanUp(warning: string, step: () => void): void {
  attempt(step, (error) => log.warn(warning, error))
}
