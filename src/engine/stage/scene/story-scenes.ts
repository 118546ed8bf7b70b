import type { StandingScene } from './standing-scene'

/** What follows the changes of scene. */
export interface SceneNotes {
  /** The scene becomes the last. */
  add(scene: StandingScene): void
  remove(sceneId: string): void
  removeAll(): void
  replaceAll(successor: StandingScene): void
}

/**
 * The scenes that the story has asked for. One of which no picture can be loaded counts too: a replay loads only the
 * pictures at its end, and what the story does to that scene on the way must not depend on them.
 */
export class StoryScenes implements SceneNotes {
  private readonly ids = new Set<string>()

  get lastId(): string | undefined {
    return [...this.ids].at(-1)
  }

  add({ sceneId }: StandingScene): void {
    this.remove(sceneId)
    this.ids.add(sceneId)
  }

  remove(sceneId: string): void {
    this.ids.delete(sceneId)
  }

  removeAll(): void {
    this.ids.clear()
  }

  replaceAll(successor: StandingScene): void {
    this.removeAll()
    this.add(successor)
  }
}
