/*
 * Drives the dialogue box from the request for a line to its removal, joining the text, the motion
 * of the box, the portrait and the published line data, with the store as the state that the view
 * reads. A line is first made known and its style resolved, then the box enters, and only then is
 * the text started. These steps are asynchronous, so a run remembers a generation number and gives
 * up after a wait when the number has moved on. Hiding and closing change the state at once while
 * the exit still plays; the "presented" getters cover that gap.
 */
import { type EventSource, QEVEventEmitter, type Subscription } from '@engine/base/event-emitter'
import { onAbort } from '@engine/base/signals'
import type {
  DialogueControllerApi,
  DialogueEvents,
  DialogueLine,
  DialogueSpeakerPortrait,
  PreparedSpeakerPortrait,
  SpeakerPortraitRenderSnapshot,
  VariableRefreshResult,
} from '@engine/types/dialogue'
import type { QEVEngine } from '@engine/types/engine'
import { ContentUIStatus } from '@engine/types/kinds'
import type { DialogueBoxV2Config } from '@engine/types/slot-styles'
import type { TypewriterMode } from '@engine/types/text-reveal'
import { resolveDialogueLayerRect } from '@engine/ui/text/paint/layer-geometry'
import { SpeakerPortraits } from '../dialogue-portrait/speaker-portraits'
import { CurrentLine } from './current-line'
import type { DialogueBoxStore } from './dialogue-box-store'
import type { LineRequest } from './line-request'
import { resolveLineStyle } from './line-style'
import { LineText } from './line-text'
import { DialogueBoxMotion } from './motion/box-motion'
import type { DialoguePresentationSnapshot } from './motion/presentation-controller'

/** Carries one line at a time to the screen. A newer line, or closing the box, ends all work on the older one. */
export class QEVDialogueBoxController implements DialogueControllerApi, EventSource<DialogueEvents> {
  private readonly events = new QEVEventEmitter<DialogueEvents>()
  private readonly line: CurrentLine
  private readonly text: LineText
  private readonly motion: DialogueBoxMotion
  private readonly portraits: SpeakerPortraits
  /**
   * Raised by leaveLine when a line begins or the box closes. Work that awaits compares its own
   * number with this one afterwards and gives up when they differ.
   */
  private generation = 0
  /** The status that the box had when its exit began, and shows until it is gone. */
  private exitStatus: ContentUIStatus | null = null

  constructor(
    readonly application: QEVEngine,
    readonly store: DialogueBoxStore,
  ) {
    // The text and the line meet through these two callbacks: a status reported by the text can
    // make the line flush its variables, which in turn calls back into the text with the new
    // words.
    this.text = new LineText(application, store, this.events, (status) => this.setDialogueStatus(status))
    this.line = new CurrentLine(application, store, this.events, (text) => this.text.showCompleted(text))
    this.portraits = new SpeakerPortraits(application, (portrait, hasChanged) => {
      store.setSpeakerPortrait(portrait)
      if (hasChanged) this.events.emit('speakerPortrait', portrait)
    })
    this.motion = new DialogueBoxMotion(application, {
      hasLine: () => this.hasDialogueLine(),
      isHidden: () => this.isDialogueHidden(),
      onPresentationChanged: () => this.events.emit('presentation', undefined),
    })
  }

  get lipSync() {
    return this.text.lipSync
  }

  on<Name extends keyof DialogueEvents>(event: Name, subscription: Subscription<DialogueEvents[Name]>): void {
    this.events.on(event, subscription)
  }

  off<Name extends keyof DialogueEvents>(event: Name, key?: unknown, callback?: (value: DialogueEvents[Name]) => void) {
    this.events.off(event, key, callback)
  }

  /** Returns the remover. */
  listen<Name extends keyof DialogueEvents>(event: Name, callback: (value: DialogueEvents[Name]) => void): () => void {
    return this.events.listen(event, callback)
  }

  /** Resolves when the line is revealed, has reached its first inline wait, or was given up. */
  async startDialogue(request: LineRequest): Promise<void> {
    if (!request.isCurrent()) return
    this.text.setInlineWaitSegment(null)
    this.motion.synchronizePlan()
    // Read before the old line is left, since it decides later whether the box has to enter or
    // only swaps its line.
    const wasShowing = this.hasDialogueLine() && !this.isDialogueHidden() && !this.isClosed
    const generation = this.leaveLine()
    if (wasShowing) this.motion.finishCurrent()
    this.motion.contentHasStarted = !this.motion.isCustom
    this.exitStatus = null

    // Two conditions in one: the caller still wants the line, and the box has not moved on to
    // another. The steps that follow ask this wrapper, not the caller's own check.
    const line = { ...request, isCurrent: () => generation === this.generation && request.isCurrent() }
    const stopListening = onAbort(line.signal, () => {
      // An abort closes the box at once only under a style with its own motion. The generation
      // check keeps the signal of an older line from closing the box under a newer one.
      if (this.motion.isCustom && generation === this.generation) void this.destroyDialogue(false)
    })
    try {
      if (!line.signal?.aborted) await this.present(line, generation, wasShowing)
    } catch (error) {
      // Failures of a line that has been overtaken are dropped; only the current one's error
      // reaches the caller.
      if (line.isCurrent()) throw error
    } finally {
      stopListening()
    }
  }

  async destroyDialogue(animated = true): Promise<void> {
    // Must come before the status turns to Destroyed below, or the leaving box would present
    // itself as closed.
    this.rememberExitStatus()
    const generation = this.leaveLine()
    const exit = this.motion.play({ intent: 'destroy', animated })
    this.setDialogueStatus(ContentUIStatus.Destroyed)
    this.setDialogueHidden(true)
    // Without animation nothing is awaited, so the content is cleared before the call hands back
    // its promise.
    if (animated) await exit
    // A line that began during the exit has raised the generation; clearing now would wipe its
    // text, name and portrait.
    if (generation !== this.generation) return
    this.text.clear()
    this.store.clearContent()
    this.portraits.set(null)
    this.line.set(null)
  }

  /** After a switch of style under the line on screen: the extensions' hooks have their say again. */
  async restyleLine(): Promise<void> {
    const { generation } = this
    const line = this.line.get()
    if (!line) return
    const style = await resolveLineStyle(this.application, {
      ...line,
      name: line.speakerName,
      characterId: line.characterId ?? undefined,
    })
    // Resolving may take a while, and a style worked out for a line that has since been replaced
    // must not land on its successor.
    if (generation === this.generation) this.applyStyle(style)
  }

  finishedDialogue(mode: TypewriterMode = 'normal'): Promise<void> {
    return this.text.finish(mode)
  }

  continueDialogue(mode: TypewriterMode = 'normal'): Promise<void> {
    return this.text.continue(mode)
  }

  async hideDialogue(animated = true, signal?: AbortSignal): Promise<void> {
    // A box that is already hidden is left alone, except under a style with its own motion, which
    // gets the request even then.
    if (signal?.aborted || (this.isDialogueHidden() && !this.motion.isCustom)) return
    this.rememberExitStatus()
    const exit = this.motion.play({ intent: 'hide', animated, signal })
    // Set while the exit still plays, so getDialogueLine is null at once, and
    // getPresentedDialogueLine serves those who draw the leaving box.
    this.setDialogueHidden(true)
    await exit
  }

  async showDialogue(animated = true, signal?: AbortSignal): Promise<void> {
    // A closed box stays closed here; it takes startDialogue to open it again.
    if (signal?.aborted || this.isClosed || !(this.isDialogueHidden() || this.motion.isCustom)) return
    this.setDialogueHidden(false)
    await this.motion.play({ intent: 'show', animated, signal })
  }

  isDialogueHidden(): boolean {
    return this.store.state.hidden
  }

  getDialogueStatus(): ContentUIStatus {
    return this.store.state.status
  }

  getDialogueLine(): DialogueLine | null {
    return this.isDialogueHidden() ? null : this.line.get()
  }

  hasDialogueLine(): boolean {
    return this.line.isSet
  }

  getPresentedDialogueLine(): DialogueLine | null {
    return this.motion.isExiting ? this.line.get() : this.getDialogueLine()
  }

  getPresentedDialogueStatus(): ContentUIStatus {
    return (this.motion.isExiting ? this.exitStatus : null) ?? this.getDialogueStatus()
  }

  getInlineWaitSegment(): HTMLElement | null {
    return this.text.inlineWaitSegment
  }

  refreshVisibleVariableProjection(names: readonly string[]): VariableRefreshResult {
    return this.line.refresh(names)
  }

  attachElements(
    nameCard: HTMLElement,
    nameCardBg: HTMLElement,
    box: HTMLElement,
    boxBg: HTMLElement,
    text: HTMLElement,
    textContent = text,
    textMotion = text,
  ): void {
    this.motion.setBoxElements([nameCard, nameCardBg, box, boxBg, text])
    this.text.attach(textContent, textMotion)
  }

  setTextContentElement(element: HTMLElement): void {
    this.text.setContentElement(element)
  }

  setTextEffectElement(element: HTMLElement | null): void {
    this.text.setEffectElement(element)
  }

  /** The element fades with the box when the slots animate it. Returns the remover. */
  attachSupplementalAnimationElement(element: HTMLElement): () => void {
    return this.motion.addSupplementalElement(element)
  }

  /** `key` is a motion target's id, its role or the root's id. Returns the remover. */
  attachDialogueMotionElement(
    key: string,
    element: HTMLElement,
    visible?: () => boolean,
    scale?: number,
    interactionElement?: HTMLElement,
  ): () => void {
    return this.motion.attach({ key, element, visible, scale, interactionElement })
  }

  enterDialogueMotionTarget(idOrRole: string, element?: HTMLElement): Promise<void> {
    return this.motion.playTarget('enter', idOrRole, element)
  }

  exitDialogueMotionTarget(idOrRole: string, element?: HTMLElement): Promise<void> {
    return this.motion.playTarget('exit', idOrRole, element)
  }

  isCustomDialogueMotionEnabled(): boolean {
    return this.motion.isCustom
  }

  getDialoguePresentationSnapshot(): DialoguePresentationSnapshot | null {
    return this.motion.snapshot
  }

  finishDialogueMotion(): boolean {
    return this.motion.skipToContent()
  }

  isDialogueMotionInteractive(): boolean {
    const { snapshot, contentHasStarted } = this.motion
    // Without a snapshot, visibility alone decides. With one, the content must also have started,
    // so a box that is still entering does not count as interactive.
    return !this.isDialogueHidden() && (!snapshot || (contentHasStarted && snapshot.interactive))
  }

  prepareSpeakerPortrait(portrait: DialogueSpeakerPortrait | null, signal?: AbortSignal) {
    return this.portraits.prepare(portrait, signal)
  }

  commitPreparedSpeakerPortrait(prepared: PreparedSpeakerPortrait): boolean {
    return this.portraits.commit(prepared)
  }

  setSpeakerPortrait(portrait: DialogueSpeakerPortrait | null): void {
    this.portraits.set(portrait)
  }

  getSpeakerPortrait(): DialogueSpeakerPortrait | null {
    return this.portraits.snapshot.portrait
  }

  getSpeakerPortraitRenderSnapshot(): SpeakerPortraitRenderSnapshot {
    return this.portraits.snapshot
  }

  deferSpeakerPortraitForSeek(portrait: DialogueSpeakerPortrait | null): void {
    this.portraits.defer(portrait)
  }

  getDeferredSpeakerPortrait(): DialogueSpeakerPortrait | null | undefined {
    return this.portraits.getDeferred()
  }

  destroy(): void {
    // Goes first, so that listeners hear nothing of the teardown; the steps after it still reset
    // the speaker variable and the store.
    this.events.clear()
    this.leaveLine()
    this.motion.destroy()
    this.portraits.destroy()
    this.text.clear()
    this.line.set(null)
    this.store.setHidden(true)
  }

  private get isClosed(): boolean {
    return this.getDialogueStatus() === ContentUIStatus.Destroyed
  }

  /** Ends all work on the present line, whose text stays on screen. Returns the generation that follows it. */
  private leaveLine(): number {
    this.motion.abandonContentWait()
    if (this.motion.isCustom) this.text.freeze()
    this.text.release()
    return ++this.generation
  }

  private async present(line: LineRequest, generation: number, wasShowing: boolean): Promise<void> {
    const { animated, signal } = line
    // In the store alone: listeners hear of a new line by the event "line", and get no "status" for it.
    this.store.updateDialogueStatus(ContentUIStatus.Typing)
    this.text.setMotion(line.textMotion)
    if (line.preserveSpeakerPortrait) this.portraits.preserve()
    else this.portraits.set(line.speakerPortrait ?? null)
    // Published before the style is known, so listeners and the speaker variable do not wait for
    // the style to be resolved.
    this.line.set(line)
    this.setDialogueHidden(false)

    const style = await resolveLineStyle(this.application, line)
    if (!line.isCurrent()) return
    // Resolving the style was a wait during which the style of the box, and with it the motion
    // plan, may have changed.
    this.motion.synchronizePlan()
    this.applyStyle(style)
    this.store.setSpeaker(line.characterId ?? '', line.name ?? '')
    this.store.setText(line.text, line.interval)

    const { isCustom } = this.motion
    this.motion.contentHasStarted = !isCustom
    // The box may have been hidden while the style was resolved, and then it must not enter. A
    // style's own entrance is also not repeated when the line before was still showing, whereas
    // slots are asked to show again for the new line.
    if (!this.isDialogueHidden() && !(isCustom && wasShowing)) {
      void this.motion.play({ intent: 'show', animated, identity: String(generation), signal })
    }
    if (isCustom) {
      // The delay counts only for an animated entrance: with a line already showing, or without
      // animation, it is 0 ms.
      const delayMs = animated && !wasShowing ? this.motion.contentDelayMs : 0
      if (!(await this.motion.waitForContentStart(delayMs, line.isCurrent, signal))) return
    }
    if (!line.isCurrent()) return
    line.onContentStart?.()
    await this.text.start(line, style)
  }

  private applyStyle(style: DialogueBoxV2Config): void {
    this.store.setSlotConfigV2(style)
    // A place that cannot be read must not end the story: the text stays where it was, and the view warns of it.
    const rect = resolveDialogueLayerRect(style.layout.box, this.application.getUIViewport())
    if (!rect) return
    this.store.setSize(rect.width, rect.height)
    this.store.setPos(rect.x, rect.y)
  }

  private rememberExitStatus(): void {
    // Closing a box that is already on its way out must not overwrite the remembered status with
    // Destroyed, so the value from the start of the exit stands.
    if (!this.motion.isExiting) this.exitStatus = this.getDialogueStatus()
  }

  private setDialogueStatus(status: ContentUIStatus): void {
    this.store.updateDialogueStatus(status)
    // The store is updated first and the variables next, so a listener for "status" already finds
    // the refreshed words of the line.
    if (status === ContentUIStatus.WaitingForInput) this.line.flushRefresh()
    this.events.emit('status', status)
  }

  private setDialogueHidden(hidden: boolean): void {
    this.store.setHidden(hidden)
    this.events.emit('hidden', hidden)
  }
}
