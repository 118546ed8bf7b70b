import { attempt } from '@engine/base/errors'
import { Listeners } from '@engine/base/listeners'
import { createLogger } from '@engine/base/log'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import type { PortraitMotion, PortraitMotionPhase } from '@engine/types/portrait-motion'
import type { QEVEffect } from '@engine/types/render'
import { type CharacterSlotParams, QEVSlotType } from '@engine/types/slots'
import type { SpriteFilter, StageSprite } from '@engine/types/sprite'
import type { Container, Texture } from 'pixi.js'
import { releaseStep } from './release-step'
import { applyCharacterPoseLayerOrder, raiseToTop, syncSceneEffectPlacements } from './stage-order'

const log = createLogger()

function refuse(message: string): never {
  log.error(`❌ [渲染层] ${message}`)
  throw new Error(message)
}

/**
 * The half of a render layer that holds its sprites and effects and orders them; `QEVRenderLayer` draws them.
 * Both lists are replaced on every change, never edited, because their members come and go during the frame loop.
 */
export abstract class LayerContent {
  protected sprites: readonly StageSprite[] = []
  protected effects: readonly QEVEffect[] = []
  protected isInSeekMode = false
  private readonly spritesMap = new Map<string, StageSprite>()
  /** A removal that waited for its animation goes on only if nothing else happened to the id meanwhile. */
  private readonly spriteRemovalVersions = new Map<string, number>()
  private readonly spriteChangeListeners = new Listeners('[渲染层] Sprite 集合变化监听器执行失败:')
  private readonly effectChangeListeners = new Listeners('[渲染层] 特效集合变化监听器执行失败:')

  constructor(protected readonly application: QEVEngine) {}

  abstract markRenderDirty(): void
  abstract getOffscreenContainer(): Container | undefined

  /** A sprite that cannot be added is refused at once, by throwing; the promise is that of its entrance. */
  addSprite(sprite: StageSprite, animate = true, index?: number, portraitMotion?: PortraitMotion): Promise<void> {
    if (!sprite.id) refuse('精灵ID不能为空')
    try {
      this.register(sprite, index)
    } catch (error) {
      this.unregister(sprite)
      attempt(() => sprite.rawSprite.removeFromParent())
      attempt(() => sprite.setRenderInvalidationCallback(undefined))
      attempt(() => sprite.dispose())
      attempt(() => this.markRenderDirty())
      throw error
    }
    return this.playEntrance(sprite, animate, portraitMotion)
  }

  async removeSprite(id: string, animate = true, portraitMotion?: PortraitMotion): Promise<void> {
    const version = this.bumpSpriteRemovalVersion(id)
    const sprite = this.spritesMap.get(id)
    if (!sprite) return log.warn(`⚠️ [渲染层] 移除精灵失败: 精灵 ${id} 未找到`)
    try {
      if (animate && !this.isInSeekMode) await this.playExit(sprite, portraitMotion)
    } finally {
      // Whatever replaced or cleared the sprite meanwhile has disposed it too.
      if (this.spriteRemovalVersions.get(id) === version && this.spritesMap.get(id) === sprite) {
        this.discard(sprite)
        log.debug(() => `✅ [渲染层] 精灵移除成功: ${id}, 剩余精灵数: ${this.sprites.length}`)
      }
    }
  }

  disownSprite(sprite: StageSprite): void {
    this.unregister(sprite)
    this.spriteChangeListeners.notify()
  }

  cancelPendingSpriteRemoval(id: string): void {
    this.bumpSpriteRemovalVersion(id)
    const sprite = this.spritesMap.get(id)
    if (sprite) this.slots.cancelSpriteAnimationForReplacement(sprite)
  }

  getSprite(id: string): StageSprite | undefined {
    return this.spritesMap.get(id)
  }

  getSpriteList(): readonly StageSprite[] {
    return this.sprites
  }

  updateSpriteTexture(id: string, texture: Texture): void {
    if (!id) refuse('精灵ID不能为空')
    const sprite = this.spritesMap.get(id) ?? refuse(`更新精灵失败: 精灵 ${id} 未找到`)
    sprite.texture = texture
    this.markRenderDirty()
  }

  setFilter(filter: SpriteFilter): void {
    for (const sprite of this.sprites) sprite.addFilter(filter)
    this.markRenderDirty()
  }

  onSpritesChanged(listener: () => void): () => void {
    return this.spriteChangeListeners.add(listener)
  }

  addEffect(effect: QEVEffect, animate = true): void {
    this.addSprite(effect.parentSprite, animate).catch((error: unknown) =>
      log.error(`❌ [渲染层] 特效入场失败: ${effect.getId()}`, error),
    )
    this.effects = [...this.effects, effect]
    this.effectChangeListeners.notify()
    const container = this.getOffscreenContainer()
    if (container && !this.isInSeekMode) {
      if (effect.scenePlacement) this.placeAnchoredEffects(container)
      else raiseToTop(container, effect.parentSprite.rawSprite)
    }
    log.debug(() => `✅ [渲染层] 特效添加完成: ${effect.getId()}`)
  }

  /** An effect that is already gone is left alone: its id may belong to a successor by now. */
  removeEffect(effect: QEVEffect): void {
    if (!this.effects.includes(effect)) return
    const sprite = effect.parentSprite
    this.effects = this.effects.filter((other) => other !== effect)
    sprite.rawSprite.removeFromParent()
    this.unregister(sprite)
    this.spriteChangeListeners.notify()
    this.effectChangeListeners.notify()
    sprite.setRenderInvalidationCallback(undefined)
    effect.dispose()
    sprite.dispose()
    this.markRenderDirty()
    log.debug(() => `✅ [渲染层] 特效 ${sprite.id} 已移除`)
  }

  removeAllEffectsBySpriteId(id: string): void {
    for (const effect of this.effects) {
      if (effect.parentSprite.id === id) this.removeEffect(effect)
    }
  }

  getEffect(id: string): QEVEffect | undefined {
    return this.effects.find((effect) => effect.getId() === id)
  }

  getAllEffects(): QEVEffect[] {
    return [...this.effects]
  }

  onEffectsChanged(listener: () => void): () => void {
    return this.effectChangeListeners.add(listener)
  }

  /** Also ends seek mode: this is how a reload leaves a seek that it interrupts. */
  clearAllSprites(): void {
    this.disposeContent()
    this.isInSeekMode = false
    this.markRenderDirty()
  }

  protected destroyContent(): void {
    this.effectChangeListeners.clear()
    this.disposeContent()
  }

  /** Advances effects, then sprites. Returns whether a sprite's picture changed. */
  protected updateContent(delta: number): boolean {
    const effects = this.effects
    for (const effect of effects) {
      if (effects === this.effects || this.effects.includes(effect)) effect.onUpdate(delta)
    }
    let changed = false
    for (const sprite of this.sprites) {
      if (this.spritesMap.get(sprite.id) === sprite && sprite.onUpdate(delta)) changed = true
    }
    return changed
  }

  protected placeAnchoredEffects(container: Container): void {
    if (this.effects.length > 0) syncSceneEffectPlacements(container, this.effects, (id) => this.getSprite(id))
  }

  /** Sprites added during a seek have only been registered; now they take their places. */
  protected reloadSpritesAfterSeek(container: Container): void {
    const unplaced = this.sprites.filter(({ rawSprite }) => !rawSprite.parent)
    for (const { rawSprite } of unplaced) container.addChild(rawSprite)
    if (unplaced.length > 0) applyCharacterPoseLayerOrder(this.sprites)
    this.raiseFreeEffects(container)
    this.placeAnchoredEffects(container)
    this.markRenderDirty()
  }

  /** An effect without a place in a scene lies above every sprite, also above those that come after it. */
  private raiseFreeEffects(container: Container): void {
    for (const effect of this.effects) {
      if (!effect.scenePlacement) raiseToTop(container, effect.parentSprite.rawSprite)
    }
  }

  private get slots() {
    return this.application.getSubSystem(QEVEngineSubSystem.CustomSlotSystem)
  }

  private register(sprite: StageSprite, index: number | undefined): void {
    this.cancelPendingSpriteRemoval(sprite.id)
    if (this.spritesMap.get(sprite.id) === sprite) this.unregister(sprite)
    else this.discardHolderOf(sprite.id)

    if (this.isInSeekMode) sprite.setSeekMode(true)
    this.bindSpriteRenderInvalidation(sprite)
    this.spritesMap.set(sprite.id, sprite)
    const container = this.getOffscreenContainer()
    if (container && !this.isInSeekMode) {
      if (index !== undefined && index >= 0 && index <= container.children.length) {
        container.addChildAt(sprite.rawSprite, index)
      } else {
        container.addChild(sprite.rawSprite)
        this.raiseFreeEffects(container)
      }
    }
    this.sprites = [...this.sprites, sprite].sort((a, b) => Number(b.isMixVideoEffect()) - Number(a.isMixVideoEffect()))
    this.markRenderDirty()
    this.spriteChangeListeners.notify()
  }

  private unregister(sprite: StageSprite): void {
    if (this.spritesMap.get(sprite.id) === sprite) this.spritesMap.delete(sprite.id)
    this.sprites = this.sprites.filter((other) => other !== sprite)
  }

  private discardHolderOf(id: string): void {
    this.removeAllEffectsBySpriteId(id)
    const holder = this.spritesMap.get(id)
    if (holder) this.discard(holder)
  }

  private discard(sprite: StageSprite): void {
    sprite.rawSprite.removeFromParent()
    this.unregister(sprite)
    this.spriteChangeListeners.notify()
    sprite.setRenderInvalidationCallback(undefined)
    sprite.dispose()
    this.markRenderDirty()
  }

  private disposeContent(): void {
    const { effects, sprites } = this
    this.effects = []
    if (effects.length > 0) this.effectChangeListeners.notify()
    this.sprites = []
    this.spritesMap.clear()
    this.spriteRemovalVersions.clear()
    if (sprites.length > 0) this.spriteChangeListeners.notify()

    for (const sprite of sprites) {
      releaseStep('解绑业务精灵失效回调', () => sprite.setRenderInvalidationCallback(undefined))
    }
    for (const effect of effects) releaseStep('释放特效子对象', () => effect.dispose())
    for (const sprite of sprites) {
      releaseStep('释放业务精灵', () => {
        sprite.rawSprite.removeFromParent()
        sprite.dispose()
      })
    }
  }

  private bindSpriteRenderInvalidation(sprite: StageSprite): void {
    let displayObject = sprite.rawSprite
    sprite.setRenderInvalidationCallback(() => {
      this.markRenderDirty()
      if (sprite.rawSprite === displayObject) return
      displayObject = sprite.rawSprite
      this.spriteChangeListeners.notify()
    })
  }

  private bumpSpriteRemovalVersion(id: string): number {
    const version = (this.spriteRemovalVersions.get(id) ?? 0) + 1
    this.spriteRemovalVersions.set(id, version)
    return version
  }

  private async playEntrance(sprite: StageSprite, animate: boolean, motion?: PortraitMotion): Promise<void> {
    if (animate && sprite.isCharacter()) {
      await this.slots.useSlot(QEVSlotType.ShowCharacter, this.characterSlotParams(sprite, motion, 'enter'))
    }
    log.debug(() => `✅ [渲染层] 精灵添加完成: ${sprite.id}`)
  }

  private playExit(sprite: StageSprite, motion?: PortraitMotion): Promise<unknown> {
    return sprite.isScene()
      ? this.slots.useSlot(QEVSlotType.DestroyScene, { sprite })
      : this.slots.useSlot(QEVSlotType.DestroyCharacter, this.characterSlotParams(sprite, motion, 'exit'))
  }

  private characterSlotParams(
    sprite: StageSprite,
    portraitMotion: PortraitMotion | undefined,
    portraitMotionPhase: PortraitMotionPhase,
  ): CharacterSlotParams {
    const { width, height } = this.application.getConfig()
    return { sprite, portraitMotion, portraitMotionPhase, viewportWidth: width, viewportHeight: height }
  }
}
