/*
 * Empties the running stage with the parts it looks up in the registry, from animations and text
 * to sprites, videos, scenes and tweens. The public methods are separate steps, and the caller
 * decides their order. Work passed through one of the tolerating helpers reports its failure and
 * lets the next line run, whereas a failure in a direct call reaches the caller. Reports are
 * written only when the options ask for warnings.
 */
import { attempt } from '@engine/base/errors'
import { createLogger } from '@engine/base/log'
import { resetStaticState } from '@engine/scripting/operations/dialogue/line-voice'
import type { QEVEngine } from '@engine/types/engine'
import type { PartRegistry } from './engine-parts'

const log = createLogger('[Engine Reload]')

/** The steps that empty the stage before the script starts anew. What a step leaves behind does not stop the others. */
export class StageClearing {
  constructor(
    private readonly engine: QEVEngine,
    private readonly parts: PartRegistry,
    private readonly options: { warns: boolean },
  ) {}

  cancelAnimations(): void {
    this.parts.get('StageDirector').camera.cancelAnimations()
    this.tolerate('提前取消 AnimationSystem ', () => this.parts.get('AnimationSystem').cancelAllRecorded())
    this.tolerate('提前取消相机绑定立绘动画', () =>
      this.parts.get('CharacterSystem').cancelAllPortraitMotionAnimations(),
    )
    this.tolerate('提前取消 Slot 立绘动画', () => this.parts.get('CustomSlotSystem').cancelAllAnimations())
  }

  closeText(): void {
    // Started but not awaited: the call runs up to its first wait, and the paragraph below is
    // begun without waiting for the dialogue to finish.
    this.startTolerated('提前中止 DialogueTypewriter ', () => this.parts.get('DialogueSystem').destroyDialogue(false))
    this.startTolerated('destroyParagraph ', () => this.parts.get('ParagraphSystem').destroyParagraph(false))
  }

  closeScreens(): void {
    this.tolerate('closeAllContainers ', () => this.parts.get('UISystem').closeAllContainers())
  }

  clearSprites(): void {
    this.parts.get('StageMaskSystem').clear()
    this.parts.get('CharacterSystem').resetDifferentialPortraitAssemblyStates()
    this.closeScreens()
    // Also calls off the effects whose pictures are still loading.
    this.startTolerated('destroyAllParticleEffects ', () => this.parts.get('EffectSystem').destroyAllParticleEffects(0))
    for (const layer of this.engine.getRenderLayers()) layer.clearAllSprites()
  }

  /**
   * One after the other: the scenes are destroyed only once the video effects have settled,
   * whether they succeeded or failed.
   */
  async destroyVideosAndScenes(): Promise<void> {
    await this.awaitTolerated('destroyAllMixVideoEffects ', () =>
      this.parts.get('EffectSystem').destroyAllMixVideoEffects(0),
    )
    await this.awaitTolerated('destroyAllScenes ', () => this.parts.get('SceneSystem').destroyAllScenes())
  }

  resetDirection(): void {
    this.engine.sceneTweenGroup.removeAll()
    this.engine.uiTweenGroup.removeAll()
    this.parts.get('StageDirector').reset()
    resetStaticState(this.engine)
  }

  tolerate(what: string, step: () => void): void {
    attempt(step, (error) => this.report(what, error))
  }

  private startTolerated(what: string, step: () => Promise<void>): void {
    // Dropping the promise leaves no unhandled rejection, because awaitTolerated catches what the
    // step throws.
    void this.awaitTolerated(what, step)
  }

  private async awaitTolerated(what: string, step: () => Promise<void>): Promise<void> {
    try {
      // The step is called inside the try, so a part lookup that throws at once is reported just
      // like a later rejection.
      await step()
    } catch (error) {
      this.report(what, error)
    }
  }

  private report(what: string, error: unknown): void {
    if (this.options.warns) log.warn(`${what}失败（忽略）`, error)
  }
}
