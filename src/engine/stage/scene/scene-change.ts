/*
 * Replaces sprites on the Scene layer, or takes the new ones back when that fails. The caller
 * hands over new sprites with bringOn, awaits play, and calls rollBack if something throws. play
 * splits the old sprites by whether their id recurs among the new, then picks the order: remove
 * then add for a cut, add beneath and fade the old for a cover, or let both stand under a
 * shader-style reveal. The fields outgoing and standIns carry that split to the later steps, and
 * removeOutgoing may run more than once on them.
 */
import { attempt } from '@engine/base/errors'
import { createLogger } from '@engine/base/log'
import { finiteOr } from '@engine/base/numbers'
import { DEFAULT_SCENE_TRANSITION_DURATION } from '@engine/content/stage/scene-cue'
import { type QEVEngine, QEVEngineSubSystem, QEVRenderLayers } from '@engine/types/engine'
import type { SceneLayerApi } from '@engine/types/render'
import type { AdvancedSceneTransitionMode, SceneData, SceneTransitionMode } from '@engine/types/scene'
import { QEVSlotType } from '@engine/types/slots'
import type { StageSprite } from '@engine/types/sprite'
import type { StageDirectorApi } from '@engine/types/stage'
import type { Texture } from 'pixi.js'
import { runFadeToBlack } from '../transition/color-fade'
import { fadeOutSceneSpriteGroup } from '../transition/group-fade'
import { isAdvancedSceneTransitionMode, type SceneTransitionRequest, type TransitionStage } from '../transition/request'
import type { StandingLayer, StandingScene } from './standing-scene'

const log = createLogger('[场景控制器]')

/**
 * Only an explicit false makes a cut, and it outranks transition_mode. With animated undefined and
 * no mode the result is 'cover'.
 */
export function transitionModeOf(scene: SceneData): SceneTransitionMode {
  return scene.animated === false ? 'cut' : (scene.transition_mode ?? 'cover')
}

/**
 * A rule_uri given with another mode is ignored. So { animated: false, transition_mode: 'rule' }
 * gives undefined, and the controller downloads no rule picture for it.
 */
export function ruleUriOf(scene: SceneData): string | undefined {
  return transitionModeOf(scene) === 'rule' ? scene.transition_options?.rule_uri?.trim() : undefined
}

/** One exchange of sprites on the Scene layer, in the order that the scene's transition asks for. */
export class SceneChange {
  private readonly layer: SceneLayerApi
  private readonly director: StageDirectorApi
  private readonly stage: TransitionStage
  /**
   * Insertion order is stacking order: addIncoming derives child positions from it.
   */
  private readonly incoming = new Map<StageSprite, StandingLayer>()
  private outgoing: readonly StageSprite[] = []
  /** Old sprites that have handed their ids to new ones, and stay drawn beneath the reveal. */
  private standIns: StageSprite[] = []

  constructor(
    private readonly engine: QEVEngine,
    private readonly scene: StandingScene,
    private readonly options: { deferDirectorRender?: boolean; onLayersStand?(): void },
  ) {
    const { width, height } = engine.getConfig()
    this.layer = engine.getRenderLayer(QEVRenderLayers.Scene)
    this.director = engine.getSubSystem(QEVEngineSubSystem.StageDirector)
    this.stage = {
      container: this.layer.getOffscreenContainer(),
      tweenGroup: engine.sceneTweenGroup,
      duration: finiteOr(scene.transition_duration, DEFAULT_SCENE_TRANSITION_DURATION),
      width,
      height,
    }
  }

  /** Bottom layer first. From here on the change owns the sprite. */
  bringOn(layer: StandingLayer, sprite: StageSprite): void {
    this.incoming.set(sprite, layer)
  }

  /** An old sprite whose id recurs is replaced in place, unless a reveal needs it to stand on. */
  async play(oldSprites: readonly StageSprite[], ruleTexture: Texture | undefined): Promise<void> {
    // With old ids sky and town and new ids sky and sea, sky recurs and only town becomes
    // outgoing.
    const recurring = new Set([...this.incoming.keys()].map(({ id }) => id))
    this.outgoing = oldSprites.filter(({ id }) => !recurring.has(id))
    for (const sprite of this.outgoing) sprite.clearFilters()

    const mode = transitionModeOf(this.scene)
    if (mode === 'cut') return this.swap('top')
    if (mode === 'fade-to-black') return runFadeToBlack(this.stage, () => this.swap('bottom'))
    if (isAdvancedSceneTransitionMode(mode)) {
      // The import comes before any sprite is touched, so a failed load can still end in a plain
      // swap. The handler returns nothing, which leaves code undefined.
      const code = await import('../transition/advanced-transition').catch((error: unknown) => {
        log.warn('场景转场代码加载失败，直接切换场景', error)
      })
      if (!code) return this.swap('top')
      this.standIns = oldSprites.filter(({ id }) => recurring.has(id))
      return this.reveal(code.runAdvancedSceneTransition, mode, ruleTexture)
    }
    // The new sprites go in beneath, so fading the old ones uncovers them. If the fade throws,
    // removal is not reached and the outgoing sprites are still there.
    await this.addIncoming('bottom')
    await this.fadeOutOutgoing()
    await this.removeOutgoing()
  }

  /** Takes the new sprites back after a failure. Old ones that have left stay away. */
  async rollBack(): Promise<void> {
    for (const sprite of this.incoming.keys()) {
      if (this.isOnStage(sprite)) {
        await this.remove(sprite).catch((error: unknown) => log.warn('回滚已登记场景 Sprite 失败', error))
      }
      // Asks the layer again instead of using else. A sprite that never got added, or was removed
      // just now, is disposed here; one whose removal failed and is still listed stays with the
      // layer.
      if (!this.isOnStage(sprite)) this.abandon(sprite)
    }
  }

  private async swap(place: 'top' | 'bottom'): Promise<void> {
    await this.removeOutgoing()
    await this.addIncoming(place)
  }

  private async addIncoming(place: 'top' | 'bottom'): Promise<void> {
    // For 'bottom' the index counts new sprites only: two of them ask for positions 0 and 1, below
    // whatever stands. For 'top' no index is given.
    for (const [index, [sprite, layer]] of [...this.incoming].entries()) {
      this.layer.setSceneLayerDistance(sprite.id, layer.distance ?? 1)
      // Not earlier: until now the base belongs to an old sprite of the same id, which may still be showing.
      this.director.preRegisterLayerBase(this.scene.sceneId, layer.id, sprite.x, sprite.y, sprite.scaleX, sprite.scaleY)
      await this.layer.addSprite(sprite, false, place === 'bottom' ? index : undefined)
    }
    // Both steps wait for the whole loop, so the director renders the complete set, and
    // onLayersStand is not called when an addSprite fails.
    if (!this.options.deferDirectorRender) this.director.renderNow()
    this.options.onLayersStand?.()
  }

  private async reveal(
    runTransition: (request: SceneTransitionRequest) => Promise<void>,
    mode: AdvancedSceneTransitionMode,
    ruleTexture: Texture | undefined,
  ): Promise<void> {
    // Must precede addIncoming, which would otherwise replace these sprites in place as it takes
    // over their ids.
    for (const sprite of this.standIns) this.layer.disownSprite(sprite)
    try {
      await this.addIncoming('bottom')
      await runTransition({
        ...this.stage,
        mode,
        options: this.scene.transition_options,
        renderResolution: this.layer.getEffectResolution(),
        oldSprites: [...this.outgoing, ...this.standIns],
        newSprites: [...this.incoming.keys()],
        ruleTexture,
        onMidpoint: () => this.removeOutgoing(),
      })
    } finally {
      // Runs after a failure too, so the old sprites leave even if the reveal throws. After
      // onMidpoint it finds nothing more to do.
      await this.removeOutgoing()
    }
  }

  /** A game that has restyled the scene transition gets its own animation, sprite by sprite. */
  private async fadeOutOutgoing(): Promise<void> {
    if (this.outgoing.length === 0) return
    const slots = this.engine.getSubSystem(QEVEngineSubSystem.CustomSlotSystem)
    const slot = QEVSlotType.ChangeSceneTransition
    if (slots.isSlotUsingBuiltInDefaults(slot)) return this.fadeOutTogether()
    const durationOverride = this.stage.duration
    // The first rejected animation rejects the whole, which sends the controller to rollBack.
    await Promise.all(this.outgoing.map((sprite) => slots.useSlot(slot, { sprite, type: 'leave', durationOverride })))
  }

  /**
   * Engine shutdown and a render fault abort the same signal, but only the fault is recorded. So
   * shutdown ends the fade without an error, and a fault is thrown once the subscriptions are
   * gone.
   */
  private async fadeOutTogether(): Promise<void> {
    const cancellation = new AbortController()
    const faults: unknown[] = []
    const subscriptions = [
      this.engine.onDestroy(() => cancellation.abort()),
      this.layer.onRenderFault((fault) => {
        faults.push(fault)
        cancellation.abort()
      }),
    ]
    try {
      await fadeOutSceneSpriteGroup(this.stage, this.outgoing, cancellation.signal)
    } finally {
      for (const unsubscribe of subscriptions) unsubscribe()
    }
    if (faults.length > 0) throw faults[0]
  }

  private async removeOutgoing(): Promise<void> {
    for (const sprite of this.standIns.splice(0)) this.abandon(sprite)
    // Sprites the layer no longer lists are skipped. Removal goes by id, and could otherwise hit a
    // newcomer under the same id.
    await Promise.all(this.outgoing.filter((sprite) => this.isOnStage(sprite)).map((sprite) => this.remove(sprite)))
  }

  /**
   * Compares the object, not just the id, because a successor may hold that id by now.
   */
  private isOnStage(sprite: StageSprite): boolean {
    return this.layer.getSprite(sprite.id) === sprite
  }

  private async remove({ id }: StageSprite): Promise<void> {
    await this.layer.removeSprite(id, false)
    this.forgetDistance(id)
  }

  /**
   * Each step is guarded separately, so a sprite that fails to detach is still disposed.
   */
  private abandon(sprite: StageSprite): void {
    const step = (name: string, work: () => void) => attempt(work, (error) => log.warn(`${name}失败`, error))
    step('摘除未接管场景 Sprite ', () => sprite.rawSprite.removeFromParent())
    step('释放未接管场景 Sprite ', () => sprite.dispose())
    step('清理场景图层距离', () => this.forgetDistance(sprite.id))
  }

  /**
   * Distances are kept per id. While a successor holds the id, the entry is the one addIncoming
   * set for it and must stay.
   */
  private forgetDistance(spriteId: string): void {
    if (!this.layer.getSprite(spriteId)) this.layer.removeSceneLayerDistance(spriteId)
  }
}
