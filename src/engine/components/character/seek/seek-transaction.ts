import { portraitTexturePaths } from '@engine/content/portrait/texture-paths'
import type { CharacterShowData, CharacterStyle } from '@engine/types/character'
import type { PortraitSources } from '@engine/types/portrait'
import { loadAppearance } from '../appearance'
import type { AssemblyMemory } from '../assembly-memory'
import type { QEVCharacterController } from '../character-controller'
import { seekLog } from '../log'
import { isModelPortrait, resolvePortraitAddress } from '../portrait-displays'
import { hasCharacterCustomPosition } from '../pose/pose-request'
import { pictureKey } from './character-steps'
import type { PendingCharacter, RecordedChange } from './pending-character'
import { PendingOrder } from './pending-order'
import { SeekRecords } from './seek-records'
import { SeekTextures } from './seek-textures'

/** One seek, from its begin to its completion or discard. A commit that outlives it stops silently at its next step. */
export class CharacterSeekTransaction {
  records: SeekRecords
  private readonly textures: SeekTextures
  private readonly finalTexturePaths = new Map<string, string[]>()
  private readonly abort = new AbortController()
  private readonly order: PendingOrder
  private readonly stopFollowingCameras: () => void
  private isCommitting = false
  private isOpen = true

  constructor(
    private readonly controller: QEVCharacterController,
    private readonly assemblies: AssemblyMemory,
  ) {
    this.order = new PendingOrder(controller.stage.getOrder())
    this.records = new SeekRecords(controller, assemblies, this.order)
    this.stopFollowingCameras = controller.stage.director.onChange(() => {
      // A commit writes entries in an order of its own, which play never saw.
      if (!this.isCommitting) this.records.followDepthOrder()
    })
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
    this.records = new SeekRecords(this.controller, this.assemblies, this.order)
    this.isCommitting = true
    await this.textures.hold(records.texturePaths)
    const committed: PendingCharacter[] = []
    for (const character of records.characters.values()) committed.push(await this.commitWhatLoads(character))
    if (this.isOpen) this.restateEntries(committed)
    if (this.isOpen) records.focus.commit()
    this.isCommitting = false
    if (this.isOpen) this.assemblies.markSeekCommitted()
  }

  async uploadFinalTextures(): Promise<void> {
    const textures = await this.textures.hold([...this.finalTexturePaths.values()].flat())
    if (textures.length > 0) await this.controller.stage.layer.prepareTextures(textures)
  }

  complete(): void {
    this.controller.stage.restoreOrder(this.order.reached)
    this.close()
  }

  discard(): void {
    this.close()
    this.abort.abort()
  }

  private close(): void {
    this.isOpen = false
    this.stopFollowingCameras()
    this.textures.release()
  }

  /** In play a request whose picture fails is passed over, so the end state is worked out anew without each such. */
  private async commitWhatLoads(recorded: PendingCharacter): Promise<PendingCharacter> {
    const missing = new Set<string>()
    let character = recorded
    while (this.isOpen) {
      const failed = (await this.findMissingEarlierPicture(character)) ?? (await this.commitCharacter(character))
      if (!failed) break
      missing.add(pictureKey(failed))
      character = recorded.without(missing)
    }
    return character
  }

  /** Gives the snapshot's entries the distance and the order that play would have left. */
  private restateEntries(characters: readonly PendingCharacter[]): void {
    const { stage } = this.controller
    for (const { id, listing } of characters) {
      if (listing.cameraDistance !== undefined)
        stage.director.stageCharacter.setCharacterDistance(id, listing.cameraDistance)
    }
    const changed = characters.flatMap(({ id, listing }) =>
      listing.changedAt === undefined ? [] : { id, listing, turn: listing.changedAt },
    )
    for (const { id, listing } of changed.sort((a, b) => a.turn - b.turn)) {
      const entry = stage.findEntry(id)
      if (entry) listing.bringToFront(stage.director.stageCharacter, entry)
    }
  }

  /** Tries only those whose place, size or the like still holds: mostly none, or that of the last show. */
  private async findMissingEarlierPicture({ id, lastingRecords }: PendingCharacter) {
    const [final, ...earlier] = lastingRecords
    const tried = new Set([final && pictureKey(final)])
    for (const sources of earlier) {
      // A model that fails leaves an invisible character in its place.
      if (!this.isOpen || isModelPortrait(sources) || tried.has(pictureKey(sources))) continue
      tried.add(pictureKey(sources))
      const picture = { ...sources, uri: resolvePortraitAddress(sources) }
      const load = async () => (await loadAppearance(this.controller.stage, id, picture, () => !this.isOpen))?.release()
      if (!(await this.succeeds(id, load))) return sources
    }
    return undefined
  }

  /** Answers the final picture when that cannot be shown. */
  private async commitCharacter(character: PendingCharacter): Promise<PortraitSources | undefined> {
    const { controller } = this
    const { id, latest, style, visibility } = character
    if (this.isOpen && (!character.alive || character.resetPhysicalBeforeShow)) {
      this.forgetFinalPicture(id)
      if (character.destroyRequested || controller.stage.getSprite(id)) await controller.dismissCharacter(id)
    }
    if (this.isOpen && latest && !(await this.succeeds(id, () => this.apply(latest, character)))) return latest.data
    if (this.isOpen && style && latest?.kind !== 'show') await controller.styles.set({ characterIds: [id], style })
    if (this.isOpen && visibility !== undefined) controller.setCharacterVisibility(id, visibility)
    return undefined
  }

  private async succeeds(id: string, load: () => Promise<unknown>): Promise<boolean> {
    try {
      await load()
      return true
    } catch (error) {
      if (this.isOpen) seekLog.warn(`角色 ${id} 的立绘无法显示，保留之前的立绘`, error)
      return false
    }
  }

  private async apply(change: RecordedChange, { id, style }: PendingCharacter): Promise<void> {
    const { signal } = this.abort
    if (change.kind === 'expression') {
      const data = { ...change.data, expressionTransition: undefined }
      if (await this.controller.expressions.change(data, signal, true)) this.noteFinalPicture(id, data)
      return
    }
    const { position, pose } = change.data
    // On a standing character a posed coordinate outranks a position that comes with it. Here the position came first,
    // and still gives the coordinate that the pose leaves open.
    if (position && hasCharacterCustomPosition(pose) && this.controller.stage.getSprite(id)) {
      await this.show({ ...change.data, pose: { ...pose, x: undefined, y: undefined } }, style)
    }
    await this.show(change.data, style)
    this.noteFinalPicture(id, change.data)
  }

  private async show(data: CharacterShowData, initialStyle: CharacterStyle | undefined): Promise<void> {
    await this.controller.addCharacter(
      { ...data, animated: false, replayEntryMotion: false, expressionTransition: undefined, initialStyle },
      undefined,
      { signal: this.abort.signal, preserveExistingVisibility: true, differentialStateResolved: true },
    )
  }
}
