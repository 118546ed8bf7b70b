import { portraitTexturePaths } from '@engine/content/portrait/texture-paths'
import type { PortraitSources } from '@engine/types/portrait'
import type { AssemblyMemory } from '../assembly-memory'
import type { QEVCharacterController } from '../character-controller'
import { seekLog } from '../log'
import type { PendingCharacter, RecordedChange } from './pending-character'
import { SeekRecords } from './seek-records'
import { SeekTextures } from './seek-textures'

/** One seek, from its begin to its completion or discard. A commit that outlives it stops silently at its next step. */
export class CharacterSeekTransaction {
  records: SeekRecords
  private readonly textures: SeekTextures
  private readonly finalTexturePaths = new Map<string, string[]>()
  private readonly abort = new AbortController()
  private isOpen = true

  constructor(
    private readonly controller: QEVCharacterController,
    private readonly assemblies: AssemblyMemory,
  ) {
    this.records = new SeekRecords(controller, assemblies)
    this.textures = new SeekTextures(controller.stage)
  }

  noteFinalPicture(id: string, sources: PortraitSources): void {
    this.finalTexturePaths.set(id, portraitTexturePaths(sources))
  }

  forgetFinalPicture(id: string): void {
    this.finalTexturePaths.delete(id)
  }

  async preflight(): Promise<void> {
    await this.textures.hold(this.records.texturePaths)
  }

  /** Puts the records on stage. What is recorded meanwhile waits for the next commit. */
  async commit(): Promise<void> {
    const { records } = this
    this.records = new SeekRecords(this.controller, this.assemblies)
    await this.textures.hold(records.texturePaths)
    for (const character of records.characters.values()) {
      if (this.isOpen) await this.commitCharacter(character)
    }
    for (const request of records.focus.toRequests()) {
      if (this.isOpen) await this.controller.focus.set(request)
    }
    if (this.isOpen) this.assemblies.markSeekCommitted()
  }

  async uploadFinalTextures(): Promise<void> {
    const textures = await this.textures.hold([...this.finalTexturePaths.values()].flat())
    if (textures.length > 0) await this.controller.stage.layer.prepareTextures(textures)
  }

  complete(): void {
    this.isOpen = false
    this.textures.release()
  }

  discard(): void {
    this.complete()
    this.abort.abort()
  }

  private async commitCharacter(character: PendingCharacter): Promise<void> {
    const { controller } = this
    const { id, style, visibility } = character
    if (!character.alive || character.resetPhysicalBeforeShow) {
      this.forgetFinalPicture(id)
      if (character.destroyRequested || controller.stage.getSprite(id)) await controller.dismissCharacter(id)
    }
    const applied = await this.applyNewestLoadable(character)
    if (this.isOpen && style && applied?.kind !== 'show') await controller.styles.set({ characterIds: [id], style })
    if (this.isOpen && visibility !== undefined) controller.setCharacterVisibility(id, visibility)
  }

  private async applyNewestLoadable(character: PendingCharacter): Promise<RecordedChange | undefined> {
    for (const change of character.changes) {
      if (!this.isOpen) break
      try {
        if (await this.apply(change, character)) this.noteFinalPicture(character.id, change.data)
        return change
      } catch (error) {
        if (this.isOpen) seekLog.warn(`角色 ${character.id} 的立绘无法显示，保留之前的立绘`, error)
      }
    }
    return undefined
  }

  private async apply(change: RecordedChange, { style }: PendingCharacter): Promise<boolean> {
    const { signal } = this.abort
    if (change.kind === 'expression') {
      return this.controller.expressions.change({ ...change.data, expressionTransition: undefined }, signal, true)
    }
    await this.controller.addCharacter(
      {
        ...change.data,
        animated: false,
        replayEntryMotion: false,
        expressionTransition: undefined,
        initialStyle: style,
      },
      undefined,
      { signal, preserveExistingVisibility: true, differentialStateResolved: true },
    )
    return true
  }
}
