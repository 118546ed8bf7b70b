import { QEVEngineSystem } from '@engine/application/engine-system'
import { resetPortraitPerformanceRuntimeState } from '@engine/content/performance/runtime-state'
import { normalizeDifferentialPortrait } from '@engine/content/portrait/differential'
import type {
  CharacterDeferOptions,
  CharacterDestroyData,
  CharacterExpressionData,
  CharacterFocusData,
  CharacterPresentationHooks,
  CharacterShowData,
  CharacterShowOptions,
  CharacterStyleData,
  CharacterSystemApi,
  CharacterVisibilityData,
  PreparedCharacterExpression,
} from '@engine/types/character'
import type { CharacterAssemblyState, DifferentialPortraitConfig, PortraitSources } from '@engine/types/portrait'
import { AssemblyMemory } from './assembly-memory'
import { QEVCharacterController } from './character-controller'
import { ALL_CHARACTERS, type RemovalTarget, resolveCharacterId, resolveRemovalTargets } from './character-ids'
import type { SeekRecords } from './seek/seek-records'
import { CharacterSeekTransaction } from './seek/seek-transaction'

/** The one entry for changes to stage characters. In play they go to the controller; a seek records them instead. */
export class QEVCharacterSystem extends QEVEngineSystem implements CharacterSystemApi {
  readonly controller = new QEVCharacterController(this.application)
  private readonly assemblies = new AssemblyMemory(this.application)
  private seek?: CharacterSeekTransaction

  override destroy(): void {
    this.discardPendingSeekCharacters()
    this.assemblies.reset()
    this.cancelAllPortraitMotionAnimations()
  }

  /** Unlike the other requests, a show is recorded only when its caller asks for that. */
  async showCharacter(
    request: CharacterShowData,
    hooks?: CharacterPresentationHooks,
    options: CharacterShowOptions = {},
  ): Promise<void> {
    if (this.seek && options.deferMaterialization) {
      return this.seek.records.show(request, options.preserveExistingVisibility)
    }
    const id = resolveCharacterId(request.id)
    const isMemoryCurrent = this.assemblies.watch()
    const { data, isResolved } = this.withAssembly(request, id)
    await this.controller.addCharacter(data, hooks, { ...options, differentialStateResolved: isResolved })
    if (options.signal?.aborted || !this.controller.stage.getSprite(id)) return
    if (isMemoryCurrent()) this.assemblies.remember(data.differential)
    this.seek?.noteFinalPicture(id, data)
    this.seek?.records.noteDirectShow(id)
  }

  async updateCharacter(data: CharacterShowData, options?: CharacterShowOptions): Promise<boolean> {
    if (this.getCharacterVisibility(data.id) === undefined) return false
    const update = { ...data, animated: false, entryMotion: undefined, replayEntryMotion: false }
    await this.showCharacter(update, undefined, { ...options, preserveExistingVisibility: true })
    return true
  }

  /** Several characters leave together; the first failure is reported once all have gone. */
  async destroyCharacter(data: CharacterDestroyData, options?: CharacterDeferOptions): Promise<void> {
    const records = this.recordsFor(options)
    if (records) return records.destroy(data)
    const removals = this.callOffArrivals(data).map((target) => {
      this.seek?.forgetFinalPicture(target.id)
      return this.controller.destroyCharacter(target)
    })
    const failure = (await Promise.allSettled(removals)).find((outcome) => outcome.status === 'rejected')
    if (failure) throw failure.reason
  }

  async changeCharacterExpression(
    request: CharacterExpressionData,
    signal?: AbortSignal,
    differentialStateResolved = false,
  ): Promise<boolean> {
    if (this.seek) return this.seek.records.changeExpression(request, differentialStateResolved)
    const isMemoryCurrent = this.assemblies.watch()
    const { data, isResolved } = this.withAssembly(request, request.id, differentialStateResolved)
    const isChanged = await this.controller.expressions.change(data, signal, isResolved)
    if (isChanged && isMemoryCurrent() && !signal?.aborted) this.assemblies.remember(data.differential)
    return isChanged
  }

  /** A preparation needs the sprite, so a seek puts its records on stage first. */
  async prepareCharacterExpression(
    request: CharacterExpressionData,
    signal?: AbortSignal,
    differentialStateResolved = false,
  ): Promise<PreparedCharacterExpression | undefined> {
    if (this.seek) await this.seek.commit()
    const { data, isResolved } = this.withAssembly(request, request.id, differentialStateResolved)
    return this.controller.expressions.prepare(data, signal, isResolved)
  }

  commitCharacterExpression(prepared: PreparedCharacterExpression): boolean {
    if (!this.controller.expressions.commit(prepared)) return false
    this.assemblies.remember(prepared.data.differential)
    this.seek?.noteFinalPicture(prepared.id, prepared.data)
    return true
  }

  discardPreparedCharacterExpression(prepared: PreparedCharacterExpression): void {
    this.controller.expressions.discard(prepared)
  }

  setCharacterVisibility(data: CharacterVisibilityData, options?: CharacterDeferOptions): boolean {
    const records = this.recordsFor(options)
    return records ? records.setVisibility(data) : this.controller.setCharacterVisibility(data.id, data.visible)
  }

  getCharacterVisibility(id?: string): boolean | undefined {
    const pending = this.seek?.records.characters.get(resolveCharacterId(id))
    return pending ? pending.visible : this.controller.getCharacterVisibility(id)
  }

  getStandingCharacterIds(): readonly string[] {
    return this.seek?.records.standingIds ?? this.controller.stage.getOrder().entered
  }

  isCharacterCameraBound(id: string): boolean {
    const { stage } = this.controller
    const pending = this.seek?.records.characters.get(id)
    if (pending) return pending.listing.cameraDistance !== undefined
    return stage.isCameraBound(id) && stage.getStandingSprite(id) !== undefined
  }

  async setCharacterStyle(data: CharacterStyleData, options?: CharacterDeferOptions): Promise<void> {
    const records = this.recordsFor(options)
    return records ? records.setStyle(data) : this.controller.styles.set(data)
  }

  async setCharacterFocus(data: CharacterFocusData, options?: CharacterDeferOptions): Promise<void> {
    const records = this.recordsFor(options)
    return records ? records.setFocus(data) : this.controller.focus.set(data)
  }

  getDifferentialPortraitState(characterId?: string): DifferentialPortraitConfig | undefined {
    const id = resolveCharacterId(characterId)
    const portrait = this.seek
      ? this.seek.records.getDifferential(id)
      : this.controller.stage.getSprite(id)?.getDifferentialPortraitState()
    return normalizeDifferentialPortrait(portrait)
  }

  getDifferentialPortraitAssemblyState(characterId: string): CharacterAssemblyState | undefined {
    return this.assemblies.get(characterId)
  }

  resetDifferentialPortraitAssemblyStates(): void {
    this.assemblies.reset()
  }

  beginSeekCharacterTransaction(): void {
    if (this.seek) return
    this.controller.settlePortraitAnimationsForSeek()
    this.seek = new CharacterSeekTransaction(this.controller, this.assemblies)
    this.assemblies.beginSeek()
  }

  isSeekCharacterTransactionActive(): boolean {
    return this.seek !== undefined
  }

  async preflightPendingSeekCharacterTextures(): Promise<void> {
    await this.seek?.preflight()
  }

  async flushPendingSeekCharacters(): Promise<void> {
    await this.seek?.commit()
  }

  async prepareFinalSeekCharacterTextures(): Promise<void> {
    await this.seek?.uploadFinalTextures()
  }

  completeSeekCharacterTransaction(): void {
    this.assemblies.completeSeek()
    this.seek?.complete()
    this.seek = undefined
  }

  discardPendingSeekCharacters(): void {
    this.assemblies.discardSeek()
    this.seek?.discard()
    this.seek = undefined
  }

  bindCharactersToCamera(depths?: Readonly<Record<string, number>>): void {
    if (this.seek) {
      this.seek.records.ensurePendingCharactersCameraBound(depths)
      return
    }
    const { stage, poses } = this.controller
    // A glide in depth would overwrite the distance.
    for (const id of Object.keys(depths ?? {})) poses.settleDepth(id)
    if (depths) stage.director.bindCharactersForRealCamera(depths)
    else stage.director.ensureVisibleCharactersCameraBound()
  }

  cancelAllPortraitMotionAnimations(): void {
    this.controller.cancelAllPortraitMotionAnimations()
    this.application.peekStageBreath()?.reset()
    this.application.peekRealCameraController()?.reset()
    resetPortraitPerformanceRuntimeState(this.application)
  }

  settlePortraitAnimations(): void {
    this.controller.settlePortraitAnimations()
  }

  completePortraitFocusAnimations(options?: { keepFollow?: boolean }): void {
    this.controller.focus.completeAnimations(options)
  }

  invalidatePendingPortraitFocusCameraRequests(): void {
    this.controller.focus.invalidatePendingCameraRequests()
  }

  releasePortraitFocusCameraOwnership(): void {
    this.controller.focus.releaseCameraOwnership()
  }

  private recordsFor(options: CharacterDeferOptions | undefined): SeekRecords | undefined {
    return options?.deferMaterialization === false ? undefined : this.seek?.records
  }

  /** An assembled portrait is resolved here, where the memory is; any other is left to the controller. */
  private withAssembly<Data extends PortraitSources>(data: Data, id: string, isResolved = false) {
    if (!data.differential?.assembly) return { data, isResolved }
    const previous = isResolved ? undefined : this.getDifferentialPortraitState(id)
    return { data: { ...data, differential: this.assemblies.resolve(data.differential, previous) }, isResolved: true }
  }

  /** Returns whom to take off stage. Of several, those still on the way to it are called off here. */
  private callOffArrivals(data: CharacterDestroyData): RemovalTarget[] {
    const { stage } = this.controller
    const { animated, exitMotion } = data
    const named = resolveRemovalTargets(data)
    if (named.length === 0 && data.id !== ALL_CHARACTERS) {
      return [{ id: resolveCharacterId(data.id), animated, exitMotion }]
    }
    const targets = named.length > 0 ? named : stage.requestedIds.map((id) => ({ id, animated, exitMotion }))
    for (const { id } of targets) if (!stage.getSprite(id)) void this.controller.dismissCharacter(id)
    return targets.filter(({ id }) => stage.getSprite(id))
  }
}
