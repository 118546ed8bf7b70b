import { portraitTexturePaths } from '@engine/content/portrait/texture-paths'
import type { PortraitSources } from '@engine/types/portrait'
import { HeldTextures } from '../../sprite/held-textures'
import { loadAppearance } from '../appearance'
import type { AssemblyMemory } from '../assembly-memory'
import type { QEVCharacterController } from '../character-controller'
import { seekLog } from '../log'
import { isModelPortrait, resolvePortraitAddress } from '../portrait-displays'
import { pictureKey } from './character-steps'
import type { PendingCharacter } from './pending-character'
import { PendingOrder } from './pending-order'
import { type Replay, replaySteps, showAtOnce } from './replay-steps'
import { type Departure, SeekRecords } from './seek-records'

/** One seek, from its begin to its completion or discard. A commit that outlives it stops silently at its next step. */
export class CharacterSeekTransaction {
  records: SeekRecords
  private readonly textures: HeldTextures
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
    this.textures = new HeldTextures(controller.stage.assets)
  }

  noteFinalPicture(id: string, sources: PortraitSources): void {
    this.finalTexturePaths.set(id, portraitTexturePaths(sources))
  }

  forgetFinalPicture(id: string): void {
    this.finalTexturePaths.delete(id)
  }

  async preflight(): Promise<void> {
    await this.holdTextures(this.records.texturePaths)
  }

  /** Puts the records on stage. What is recorded meanwhile waits for the next commit. */
  async commit(): Promise<void> {
    const { records } = this
    const { heldDeparture } = records
    this.records = new SeekRecords(this.controller, this.assemblies, this.order)
    this.isCommitting = true
    await this.holdTextures(records.texturePaths)
    const committed: PendingCharacter[] = []
    if (heldDeparture) await this.measureDeparture(heldDeparture, records.characters.get(heldDeparture.character.id))
    for (const character of records.characters.values()) {
      const stepsDone = character.id === heldDeparture?.character.id ? heldDeparture.character.steps.length : 0
      committed.push(await this.commitWhatLoads(character, stepsDone))
    }
    if (this.isOpen) this.restateEntries(committed)
    if (this.isOpen) records.focus.commit()
    this.isCommitting = false
    if (this.isOpen) this.assemblies.markSeekCommitted()
  }

  async uploadFinalTextures(): Promise<void> {
    const paths = [...new Set([...this.finalTexturePaths.values()].flat())]
    await this.holdTextures(paths)
    const textures = paths.map((path) => this.textures.get(path)).filter((texture) => texture !== undefined)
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

  /** A picture that cannot be loaded is left out: it must not cost the player a save. */
  private async holdTextures(paths: readonly string[]): Promise<void> {
    for (const path of await this.textures.acquire(paths)) seekLog.warn(`角色纹理加载失败: ${path}`)
  }

  /** The framing that the real camera holds depends on its subject's picture, so the subject stands once more. */
  private async measureDeparture({ character, focus }: Departure, final: PendingCharacter | undefined): Promise<void> {
    const { controller } = this
    const { id } = character
    const committed = await this.commitWhatLoads(character)
    if (!this.isOpen) return
    this.restateEntries([committed])
    controller.stage.director.stageCharacter.restoreCharacterFocus(id, focus)
    // A sprite holds its picture back during a seek, and has no bounds without it.
    controller.stage.getSprite(id)?.forceLoadTexture()
    controller.stage.engine.peekRealCameraController()?.measureHeldSubject()
    if (!final?.keepsSprite) await controller.dismissCharacter(id)
  }

  /** In play a request whose picture fails is passed over, so the end state is worked out anew without each such. */
  private async commitWhatLoads(recorded: PendingCharacter, stepsDone = 0): Promise<PendingCharacter> {
    const missing = new Set<string>()
    const steps = recorded.steps.slice(stepsDone)
    let character = recorded
    while (this.isOpen) {
      const failed =
        (await this.findMissingEarlierPicture(character)) ?? (await this.commitCharacter(character, { steps, missing }))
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

  /** Returns the final picture when that cannot be shown. */
  private async commitCharacter(
    character: PendingCharacter,
    replay: Pick<Replay, 'steps' | 'missing'>,
  ): Promise<PortraitSources | undefined> {
    const { controller } = this
    const { signal } = this.abort
    const { id, latest, style, visibility, keepsSprite } = character
    if (this.isOpen && !keepsSprite) {
      this.forgetFinalPicture(id)
      if (character.destroyRequested || controller.stage.getSprite(id)) await controller.dismissCharacter(id)
    }
    const apply = async () => {
      if (keepsSprite) await replaySteps(controller, { ...replay, id, picture: latest?.data, signal })
      else if (latest) {
        await showAtOnce(controller, { ...latest.data, initialStyle: style }, signal)
        if (this.isOpen) controller.poses.restoreShownSize(id, character.shownSize)
      }
    }
    if (this.isOpen && !(await this.succeeds(id, apply))) return latest?.data
    if (this.isOpen && latest) this.noteFinalPicture(id, latest.data)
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
}
