/*
 * Gives the engine one entry point for particle effects and mixed videos and hands each call to
 * the half that owns it. Live calls act at once or after loading. During a seek, shows and
 * destroys are recorded instead, and the end state is applied when the transaction is completed,
 * or dropped when it is discarded. As an id may belong to either half, removals by id first work
 * out the owner.
 */
import { QEVEngineSystem } from '@engine/application/engine-system'
import type {
  EffectSystemApi,
  MixVideoOptions,
  ParticleCreationOptions,
  ParticleEffectOptions,
  SceneParticleLayer,
  VideoCameraTransform,
} from '@engine/types/effects'
import type { QEVEngine } from '@engine/types/engine'
import type { EffectScenePlacement, QEVEffect } from '@engine/types/render'
import { type ParticleCode, ParticleEffects } from './particle-effects'
import { MixVideos } from './video/mix-videos'

/** Particle effects and videos, which share one space of ids. Each of the two has a seek transaction of its own. */
export class QEVEffectSystem extends QEVEngineSystem implements EffectSystemApi {
  private readonly particles: ParticleEffects
  private readonly videos: MixVideos

  /**
   * The import is a parameter so that a caller can supply the particle module itself, as the
   * particle tests do to count how often it is fetched.
   */
  constructor(
    application: QEVEngine,
    importParticleCode: () => Promise<ParticleCode> = () => import('./particles/particle-displays'),
  ) {
    super(application)
    this.particles = new ParticleEffects(application, importParticleCode)
    this.videos = new MixVideos(application)
  }

  createParticleEffect(
    id: string,
    textureUri: string,
    options: ParticleEffectOptions,
    fadeInMs = 0,
    creation: ParticleCreationOptions = {},
    placement?: EffectScenePlacement,
  ): Promise<QEVEffect | undefined> {
    // The fade-in comes after the spread, so it wins over a field of the same name in the creation
    // options.
    return this.particles.create({ id, textureUri, options, placement }, { ...creation, fadeInMs })
  }

  async destroyEffect(id: string, fadeOutMs = 0): Promise<void> {
    // The owner is settled before the video is removed. Asked afterwards, a shared id could
    // already count as a particle effect, and one call would take away both.
    const owner = this.ownerOf(id)
    // Done whoever owns the id, so a particle effect whose picture is still loading does not
    // appear after its removal.
    this.particles.cancelCreation(id)
    // Also one that is leaving already, whose id is free.
    this.videos.remove(id, fadeOutMs)
    if (owner === this.particles) this.particles.remove(id, fadeOutMs)
  }

  async destroyAllParticleEffects(fadeOutMs = 0): Promise<void> {
    this.particles.removeAll(fadeOutMs)
  }

  prepareSceneParticles(): Promise<void> {
    return this.particles.loadCode()
  }

  attachSceneParticleDisplay(layer: SceneParticleLayer): void {
    this.particles.attachToSceneLayer(layer)
  }

  createMixVideoEffect(id: string, uri: string, options: MixVideoOptions): Promise<void> {
    return this.videos.create({ id, uri, options })
  }

  passOverMixVideo(id: string): void {
    // If an open seek takes the record, the live video is left alone.
    if (!this.videos.record({ kind: 'show', id, isOver: true })) this.videos.passOver(id)
  }

  async destroyAllMixVideoEffects(fadeOutMs = 0): Promise<void> {
    this.videos.removeAll(fadeOutMs)
  }

  pauseMixVideoEffect(id: string): boolean {
    return this.videos.getShown(id)?.pause() ?? false
  }

  async resumeMixVideoEffect(id: string, options?: { correctToPerformanceClock?: boolean }): Promise<boolean> {
    // No shown video gives false, and a missing option means no time correction.
    return this.videos.getShown(id)?.resume({ correctTime: options?.correctToPerformanceClock === true }) ?? false
  }

  setVideoCameraTransform(transform: VideoCameraTransform): void {
    this.videos.setCameraTransform(transform)
  }

  onActiveVideoElementChanged(listener: (element: HTMLVideoElement | undefined) => void): () => void {
    return this.videos.activeElement.subscribe(listener)
  }

  beginSeekParticleTransaction(): void {
    this.particles.beginSeek()
  }

  recordSeekParticleShow(
    id: string,
    textureUri: string,
    options: ParticleEffectOptions,
    placement?: EffectScenePlacement,
  ): boolean {
    return this.particles.record({ kind: 'show', id, textureUri, options, placement })
  }

  recordSeekParticleDestroy(id?: string): boolean {
    // With an id, the destroy goes into the log of the half that owns the id, which may be the
    // videos. The result then tells whether that half took the record.
    return id ? this.ownerOf(id).record({ kind: 'destroy', id }) : this.particles.record({ kind: 'destroy-all' })
  }

  /**
   * Optional before completing, which runs the same check itself. Calling it early moves the wait
   * for pictures ahead of the commit.
   */
  preflightPendingSeekParticleTextures(): Promise<void> {
    return this.particles.preflightSeek()
  }

  completeSeekParticleTransaction(creation: ParticleCreationOptions = {}): Promise<void> {
    return this.particles.completeSeek(creation)
  }

  discardSeekParticleTransaction(): void {
    this.particles.discardSeek()
  }

  beginSeekVideoTransaction(): void {
    this.videos.beginSeek()
  }

  recordSeekVideoShow(id: string, uri: string, options: MixVideoOptions): boolean {
    // The options are copied, so replacing a field on the caller's object later does not alter the
    // record.
    return this.videos.record({ kind: 'show', id, uri, options: { ...options } })
  }

  recordSeekVideoDestroy(id?: string): boolean {
    // Both undefined and the word 'all' stand for every video.
    const isOne = id !== undefined && id !== 'all'
    return isOne ? this.ownerOf(id).record({ kind: 'destroy', id }) : this.videos.record({ kind: 'destroy-all' })
  }

  completeSeekVideoTransaction({ signal }: { signal: AbortSignal }): Promise<void> {
    return this.videos.completeSeek(signal)
  }

  discardSeekVideoTransaction(): void {
    this.videos.discardSeek()
  }

  /**
   * Also calls off particle effects that are still loading: their promises resolve with undefined
   * and nothing is added to the layer.
   */
  override destroy(): void {
    this.particles.destroy()
    this.videos.destroy()
  }

  /** When a video and a particle effect have the same id, a removal means the video. */
  private ownerOf(id: string): MixVideos | ParticleEffects {
    return this.videos.has(id) ? this.videos : this.particles
  }
}
