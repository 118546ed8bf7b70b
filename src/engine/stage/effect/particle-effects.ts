import { createLogger } from '@engine/base/log'
import type { ParticleCreationOptions, ParticleEffectOptions, SceneParticleLayer } from '@engine/types/effects'
import { type QEVEngine, QEVEngineSubSystem, QEVRenderLayers } from '@engine/types/engine'
import type { EffectScenePlacement, QEVEffect } from '@engine/types/render'
import type { Texture } from 'pixi.js'
import { HeldTextures } from '../sprite/held-textures'
import type * as particleDisplays from './particles/particle-displays'
import { SeekLog, type SeekOperation } from './seek-log'

const log = createLogger('[QEVEffectSystem]')

const EFFECT_SPRITE_ID_PREFIX = 'QEV_EFFECT_SPRITE_'
const SEEK_FADE_IN_MS = 1

/** Fetched on first use, so a game without particles never loads it. */
export type ParticleCode = typeof particleDisplays

interface ParticleShow {
  id: string
  textureUri: string
  options: ParticleEffectOptions
  placement?: EffectScenePlacement
}

type ParticleStart = ParticleCreationOptions & { fadeInMs: number }

/** Work that waited is stale when its transaction is no longer the open one. */
interface SeekParticleTransaction {
  log: SeekLog<ParticleShow>
  textures: HeldTextures
  missingUris: Set<string>
}

function FORMATTED_EFFECT_ID(id: string): string {
  return id.startsWith(EFFECT_SPRITE_ID_PREFIX) ? id : EFFECT_SPRITE_ID_PREFIX + id
}

/** Puts particle effects on the Scene layer, which owns them from then on, and takes them off. */
export class ParticleEffects {
  /** For each id, the newest show whose picture is still loading. */
  private readonly pendingCreations = new Map<string, ParticleShow>()
  private seek?: SeekParticleTransaction
  private code?: ParticleCode
  private isDestroyed = false

  constructor(
    private readonly engine: QEVEngine,
    private readonly importCode: () => Promise<ParticleCode>,
  ) {}

  /** Never rejects: without the code the story goes on without particles, and the next effect tries again. */
  async loadCode(): Promise<void> {
    try {
      this.code ??= await this.importCode()
    } catch (error) {
      log.error('粒子系统加载失败', error)
    }
  }

  async create(show: ParticleShow, start: ParticleStart): Promise<QEVEffect | undefined> {
    const textures = this.holdTextures()
    this.pendingCreations.set(show.id, show)
    try {
      await Promise.all([textures.acquire([show.textureUri]), this.loadCode()])
      if (this.isDestroyed || this.pendingCreations.get(show.id) !== show) return undefined
      this.pendingCreations.delete(show.id)
      const texture = textures.get(show.textureUri)
      if (!texture) throw new Error(`[QEVEffectSystem] 粒子纹理加载失败: ${show.textureUri}`)
      return this.createFromTexture(show, texture, start)
    } finally {
      // The effect has a hold of its own by now.
      textures.release()
    }
  }

  attachToSceneLayer(layer: SceneParticleLayer): void {
    this.code?.attachSceneParticleDisplay(this.engine, layer)
  }

  cancelCreation(id: string): void {
    this.pendingCreations.delete(id)
  }

  remove(id: string, fadeOutMs: number): void {
    const effect = this.layer.getEffect(FORMATTED_EFFECT_ID(id))
    if (effect) this.takeOff(effect, fadeOutMs)
  }

  removeAll(fadeOutMs: number): void {
    this.pendingCreations.clear()
    // No effect can be on the layer before the code is here.
    if (!this.code) return
    for (const effect of this.layer.getAllEffects()) this.takeOff(effect, fadeOutMs)
  }

  beginSeek(): void {
    this.pendingCreations.clear()
    this.discardSeek()
    this.seek = { log: new SeekLog(), textures: this.holdTextures(), missingUris: new Set() }
  }

  record(operation: SeekOperation<ParticleShow>): boolean {
    this.seek?.log.record(operation)
    return this.seek !== undefined
  }

  /** Holds the pictures of the end state. A missing one brings back an earlier show of its id, hence the loop. */
  async preflightSeek(): Promise<void> {
    const { seek } = this
    while (seek && this.seek === seek) {
      const uris = endStateOf(seek).flatMap((change) => (change.kind === 'show' ? change.textureUri : []))
      if (uris.length === 0) return
      await Promise.all([seek.textures.acquire(uris), this.loadCode()])
      const missing = new Set(uris.filter((uri) => !seek.textures.get(uri)))
      if (this.seek !== seek || missing.size === 0) return
      for (const uri of missing) {
        if (!seek.missingUris.has(uri)) log.error(`粒子纹理加载失败: ${uri}`)
        seek.missingUris.add(uri)
      }
    }
  }

  async completeSeek(creation: ParticleCreationOptions): Promise<void> {
    const { seek } = this
    await this.preflightSeek()
    if (!seek || this.seek !== seek) return
    try {
      if (seek.log.clearsAll) this.removeAll(0)
      for (const change of endStateOf(seek)) {
        if (change.kind === 'destroy') {
          this.remove(change.id, 0)
          continue
        }
        const texture = seek.textures.get(change.textureUri)
        if (texture) this.createFromTexture(change, texture, { ...creation, fadeInMs: SEEK_FADE_IN_MS })
      }
    } finally {
      this.discardSeek()
    }
  }

  discardSeek(): void {
    this.seek?.textures.release()
    this.seek = undefined
  }

  destroy(): void {
    this.isDestroyed = true
    this.pendingCreations.clear()
    this.discardSeek()
  }

  private get layer() {
    return this.engine.getRenderLayer(QEVRenderLayers.Scene)
  }

  private holdTextures(): HeldTextures {
    return new HeldTextures(this.engine.getSubSystem(QEVEngineSubSystem.AssetsServerSystem))
  }

  /** The effect that has the id goes only once its successor is built. */
  private createFromTexture(show: ParticleShow, texture: Texture, start: ParticleStart): QEVEffect | undefined {
    const id = FORMATTED_EFFECT_ID(show.id)
    const { options, placement } = show
    const effect = this.code?.createStageParticles(this.engine, { ...start, id, texture, options, placement })
    if (!effect) return undefined
    const previous = this.layer.getEffect(id)
    if (previous) {
      this.layer.removeEffect(previous)
      log.debug(`previous Effect ${show.id} destroyed.`)
    }
    try {
      this.layer.addEffect(effect, false)
    } catch (error) {
      this.layer.removeEffect(effect)
      effect.dispose()
      throw error
    }
    return effect
  }

  private takeOff(effect: QEVEffect, fadeOutMs: number): void {
    if (!this.code?.isParticleEffect(effect)) return
    if (fadeOutMs > 0) effect.fadeOut(fadeOutMs, () => this.layer.removeEffect(effect))
    else this.layer.removeEffect(effect)
  }
}

function endStateOf({ log, missingUris }: SeekParticleTransaction) {
  return log.lastChanges(({ textureUri }) => !missingUris.has(textureUri))
}
