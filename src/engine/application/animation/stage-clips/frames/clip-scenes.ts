import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import { isStageAnimationSceneActive } from '../targets'

/** Which scene is shown, as a clip sees it. A scene that the story brings while the clip plays does not count for it. */
export class ClipScenes {
  private held?: { id: string | undefined }

  constructor(private readonly engine: QEVEngine) {}

  get isHeld(): boolean {
    return this.held !== undefined
  }

  isShown(sceneId: string): boolean {
    return this.held ? this.held.id === sceneId : isStageAnimationSceneActive(this.engine, sceneId)
  }

  /** From now on the clip sees the scene that is still shown. */
  hold(): void {
    this.held ??= { id: this.engine.getSubSystem(QEVEngineSubSystem.SceneSystem).getStorySceneId() }
  }

  /** For a scene change of the clip itself that comes too late to be seen. */
  passUnseen(sceneId: string): void {
    this.held = { id: sceneId }
  }
}
