import { createLogger } from '@engine/base/log'
import type { AssetsServerSystemApi } from '@engine/types/assets'
import type { Texture } from 'pixi.js'
import { HeldTextures } from '../sprite/held-textures'
import { hasNoPicture, sceneTextureUris } from './scene-textures'
import type { SceneRegistry, StandingScene } from './standing-scene'
import type { SceneNotes } from './story-scenes'

const log = createLogger('[QEVSceneSystem]')

/** One change as it is written down. */
export interface SceneNote {
  /** The scene that it brings, if any. */
  scene?: StandingScene
  note(scenes: SceneNotes): void
}

/** The scenes wanted at a seek's target, and which of those on stage have to go for them. */
export class PendingSeekScenes implements SceneNotes {
  desired: SceneRegistry
  private readonly standing: SceneRegistry
  private readonly dirtySceneIds = new Set<string>()
  private notes: SceneNote[] = []
  /** What drove all others off. It may have left since, but had it never come, they would still stand. */
  private lastSuccessor: StandingScene | undefined

  constructor(standing: SceneRegistry) {
    this.standing = new Map(standing)
    this.desired = new Map(standing)
  }

  take(note: SceneNote): void {
    this.notes.push(note)
    note.note(this)
  }

  /** Works the end state out anew without the changes that bring such a scene. */
  passOver(isUnusable: (scene: StandingScene) => boolean): void {
    this.notes = this.notes.filter(({ scene }) => !scene || !isUnusable(scene))
    this.desired = new Map(this.standing)
    this.dirtySceneIds.clear()
    this.lastSuccessor = undefined
    for (const note of this.notes) note.note(this)
  }

  get hasChanges(): boolean {
    return this.dirtySceneIds.size > 0
  }

  /** The scene becomes the last, whether or not its id was wanted before. */
  add(scene: StandingScene): void {
    this.remove(scene.sceneId)
    this.desired.set(scene.sceneId, scene)
  }

  remove(sceneId: string): void {
    this.desired.delete(sceneId)
    this.dirtySceneIds.add(sceneId)
  }

  removeAll(): void {
    for (const sceneId of [...this.desired.keys()]) this.remove(sceneId)
    this.lastSuccessor = undefined
  }

  replaceAll(successor: StandingScene): void {
    this.removeAll()
    this.add(successor)
    this.lastSuccessor = successor
  }

  /** Whether the scene that stands under this id can stay as it is. */
  keeps(sceneId: string): boolean {
    return this.desired.has(sceneId) && !this.dirtySceneIds.has(sceneId)
  }

  /** The end state depends on whether these have a picture. */
  decisiveScenes(): StandingScene[] {
    const toBuild = [...this.desired.values()].filter((scene) => !this.keeps(scene.sceneId))
    const { lastSuccessor } = this
    return lastSuccessor && !toBuild.includes(lastSuccessor) ? [...toBuild, lastSuccessor] : toBuild
  }
}

/** The state of one seek. Work that waited knows it is stale when its transaction is no longer the open one. */
export class SeekSceneTransaction {
  /** The fast-forwarding of what was running when the seek began, while it lasts. */
  preparation: Promise<void> | undefined
  pending: PendingSeekScenes | undefined
  /** A replayed node needed the sprites, so changes are drawn at once until the next change of scene. */
  isImmediate = false
  needsFinalUpload = false
  private readonly textures: HeldTextures

  constructor(assets: AssetsServerSystemApi) {
    this.textures = new HeldTextures(assets)
  }

  /** Holds the scenes' textures until the seek ends. A missing one must not keep a saved game from loading. */
  async preload(scenes: readonly StandingScene[]): Promise<Texture[]> {
    const uris = [...new Set(scenes.flatMap(sceneTextureUris))]
    for (const uri of await this.textures.acquire(uris)) log.warn(`场景纹理加载失败: ${uri}`)
    return uris.flatMap((uri) => this.textures.get(uri) ?? [])
  }

  /** Holds the textures of the end state. As in play, a scene of which no picture loads leaves the one before it. */
  async preloadPending(): Promise<void> {
    const { pending } = this
    while (pending && this.pending === pending) {
      const scenes = pending.decisiveScenes()
      await this.preload(scenes)
      const unusable = new Set(scenes.filter((scene) => this.hasNoPictureOf(scene)).map(picturesOf))
      if (unusable.size === 0) return
      pending.passOver((scene) => unusable.has(picturesOf(scene)))
    }
  }

  hasNoPictureOf(scene: StandingScene): boolean {
    return hasNoPicture(scene, this.textures)
  }

  close(): void {
    this.pending = undefined
    this.textures.release()
  }
}

function picturesOf({ layers }: StandingScene): string {
  return JSON.stringify(layers.map(({ uri }) => uri))
}
