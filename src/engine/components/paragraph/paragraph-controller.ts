import { createDeferred } from '@engine/base/deferred'
import { type EventSource, QEVEventEmitter, type Subscription } from '@engine/base/event-emitter'
import { createLogger } from '@engine/base/log'
import { clamp } from '@engine/base/numbers'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import { ContentUIStatus } from '@engine/types/kinds'
import type { ParagraphEvents } from '@engine/types/paragraph'
import { QEVSlotType } from '@engine/types/slots'
import type { TypewriterMode } from '@engine/types/text-reveal'
import { DialogueTypewriter } from '@engine/ui/text/typewriter'
import { playElementFade } from '../slots/element-fade'
import { type PageContent, PageRun } from './page-run'
import type { ParagraphStore } from './paragraph-store'

const log = createLogger('[ParagraphController]')

const PARAGRAPH_DOM_READY_WARNING_MS = 3000
/** No paragraph has this many inline waits. */
const PARAGRAPH_COMPLETE_MAX_STEPS = 256

export interface ParagraphRowElements {
  row: HTMLElement
  /** The typewriter's host. */
  text: HTMLElement
  /** Holds outline and shadows while the paint needs a layer for them. */
  effects: HTMLElement | null
}

interface ParagraphPageElements {
  backdrop: HTMLElement
  content: HTMLElement
  rows: readonly ParagraphRowElements[]
}

/** Types one page at a time. A newer page, or closing it, ends all work on the older one. */
export class QEVParagraphController implements EventSource<ParagraphEvents> {
  private readonly events = new QEVEventEmitter<ParagraphEvents>()
  private elements: ParagraphPageElements | null = null
  /** Resolved when the view commits or the run ends, for a run that waits for its rows. */
  private nextChange = createDeferred()
  /** Stays after its end, until its text has left the screen. */
  private run: PageRun | null = null
  private lastRunId = 0

  constructor(
    readonly application: QEVEngine,
    readonly store: ParagraphStore,
  ) {}

  on<Name extends keyof ParagraphEvents>(event: Name, subscription: Subscription<ParagraphEvents[Name]>): void {
    this.events.on(event, subscription)
  }

  off<Name extends keyof ParagraphEvents>(
    event: Name,
    key?: unknown,
    callback?: (value: ParagraphEvents[Name]) => void,
  ): void {
    this.events.off(event, key, callback)
  }

  getParagraphStatus(): ContentUIStatus {
    return this.store.state.status
  }

  isParagraphHidden(): boolean {
    return this.store.state.isBackdropHidden
  }

  getParagraphRunId(): number {
    return this.lastRunId
  }

  hasTypingStarted(runId = this.lastRunId): boolean {
    return this.run?.id === runId && this.run.hasTypingStarted
  }

  /** False when that run ends, or has ended, before its first glyph. */
  async waitForTypingStarted(runId = this.lastRunId): Promise<boolean> {
    return this.run?.id === runId && this.run.waitForTypingStarted()
  }

  /** Resolves when the first paragraph is typed, has reached an inline wait, or was given up. */
  async startParagraph(content: PageContent): Promise<void> {
    this.leavePage()
    const run = new PageRun(++this.lastRunId, content)
    this.run = run
    this.store.assign({
      allParagraphStrings: [...content.texts],
      currentDisplayingParagraphIndex: 0,
      activeParagraphIndex: 0,
      presentationMotionMode: 'instant',
    })
    this.setParagraphStatus(ContentUIStatus.Typing)

    const elements = await this.waitForParagraphElements(run)
    if (!elements) return
    this.attachElements(run, elements)
    const isSkipping = this.application.getSubSystem(QEVEngineSubSystem.ScriptingSystem).isInSkipMode()
    this.showBackdrop(!isSkipping)
    if (content.startAtIndex > 0) this.renderCompletedParagraphs(run, content.startAtIndex)
    await this.triggerTyping(isSkipping || content.startAtIndex > 0 ? 'instant' : 'normal')
  }

  /** Fades the page away. What is still being typed stays as it is, and never reports. */
  destroyParagraph(animated = true): void {
    const { run, elements } = this
    if (!run || run.isOver) {
      // A load does not wait for the fade of a page that has closed before.
      if (!animated) this.clearPage()
      return
    }
    const isRead = this.getParagraphStatus() === ContentUIStatus.WaitingForInput
    const wasHidden = this.isParagraphHidden()
    this.endRun(run)
    this.setParagraphHidden(true)
    this.setParagraphStatus(ContentUIStatus.Destroyed)
    if (!elements || wasHidden || !animated) {
      this.clearPage()
      return
    }
    const fades = (isRead ? this.textFadeTargets(elements) : []).map((target) =>
      playElementFade(this.application, QEVSlotType.DestroyParagraph, target, true),
    )
    fades.push(playElementFade(this.application, QEVSlotType.DestroyBackdrop, elements.backdrop, true))
    void Promise.all(fades).then(() => {
      if (this.run === run) this.clearPage()
    })
  }

  /** Types the next paragraph. */
  async triggerTyping(mode: TypewriterMode = 'normal'): Promise<void> {
    const { run } = this
    const index = this.store.state.currentDisplayingParagraphIndex
    const typewriter = run?.typewriters[index]
    if (!run || run.isOver || !typewriter) return
    this.revealRow(index)
    this.store.assign({ activeParagraphIndex: index, presentationMotionMode: mode })
    this.setParagraphStatus(ContentUIStatus.Typing)
    this.enterHistory(run, index, index + 1)
    run.markTypingStarted()
    await typewriter.start(run.content.texts[index], run.content.getTypingSpeed(), mode)
  }

  /** Shows the rest of the paragraph, up to its next inline wait. */
  async finishedParagraph(mode: TypewriterMode = 'normal'): Promise<void> {
    const typewriter = this.currentTypewriter
    if (!typewriter || typewriter.isSpeedUpTypingForEnd()) return
    this.store.assign({ presentationMotionMode: mode })
    await typewriter.end(mode)
  }

  /** Goes on after an inline wait. */
  async continueParagraph(mode: TypewriterMode = 'normal'): Promise<void> {
    // Any other status would turn to Typing for good, as the typewriter has nothing to go on with.
    if (this.getParagraphStatus() !== ContentUIStatus.Wait) return
    this.store.assign({ presentationMotionMode: mode })
    this.setParagraphStatus(ContentUIStatus.Typing)
    await this.currentTypewriter?.continue(mode)
  }

  /** Types the paragraph to its very end, past all of its waits. False when the page was left meanwhile. */
  async completeCurrentParagraph(mode: TypewriterMode = 'normal'): Promise<boolean> {
    const { run } = this
    if (!run?.hasTypingStarted) return false
    for (let step = 0; step < PARAGRAPH_COMPLETE_MAX_STEPS; step++) {
      if (run.isOver) return false
      if (this.getParagraphStatus() === ContentUIStatus.WaitingForInput) return true
      if (this.getParagraphStatus() === ContentUIStatus.Wait) void this.continueParagraph(mode)
      this.store.assign({ presentationMotionMode: mode })
      await this.currentTypewriter?.end(mode)
    }
    const index = this.store.state.currentDisplayingParagraphIndex
    log.warn(`complete paragraph gave up after ${PARAGRAPH_COMPLETE_MAX_STEPS} steps: index=${index}`)
    return false
  }

  /** Moves the page on to one of its paragraphs, completing those on the way. It never goes back. */
  async advanceToParagraph(index: number, mode: TypewriterMode = 'normal'): Promise<boolean> {
    const { run } = this
    if (!run?.hasTypingStarted || run.isOver) return false
    const target = clamp(Math.floor(index) || 0, 0, run.typewriters.length - 1)
    const current = () => this.store.state.currentDisplayingParagraphIndex
    if (this.getParagraphStatus() !== ContentUIStatus.WaitingForInput) {
      if (current() > target || (current() === target && mode !== 'instant')) return true
      if (!(await this.completeCurrentParagraph(mode))) return false
    }
    if (current() > target) return true
    this.renderCompletedParagraphs(run, target)
    const typing = this.triggerTyping(mode)
    if (mode === 'instant') await typing
    return !run.isOver
  }

  /** Nothing waits for this fade or the next. */
  showBackdrop(animated = true): void {
    if (!this.isParagraphHidden() || this.getParagraphStatus() === ContentUIStatus.Destroyed) return
    this.setParagraphHidden(false)
    if (this.elements) {
      void playElementFade(this.application, QEVSlotType.ShowBackdrop, this.elements.backdrop, animated)
    }
  }

  hideBackdrop(animated = true): void {
    if (this.isParagraphHidden()) return
    this.setParagraphHidden(true)
    if (this.elements) {
      void playElementFade(this.application, QEVSlotType.DestroyBackdrop, this.elements.backdrop, animated)
    }
  }

  /** The view has drawn the rows of the store's page, or the same rows in another paint; null once they are gone. */
  notifyParagraphElementsCommitted(elements: ParagraphPageElements | null): void {
    this.elements = elements
    for (const [index, typewriter] of (elements && this.run ? this.run.typewriters : []).entries()) {
      const row = elements?.rows[index]
      if (!row) continue
      typewriter.setMirrorElement(row.effects)
      typewriter.setElement(row.text)
    }
    this.announceChange()
  }

  dispose(): void {
    this.events.clear()
    if (this.run && !this.run.isOver) this.endRun(this.run)
    this.clearPage()
    this.elements = null
  }

  private get currentTypewriter(): DialogueTypewriter | undefined {
    return this.run?.typewriters[this.store.state.currentDisplayingParagraphIndex]
  }

  private get slots() {
    return this.application.getSubSystem(QEVEngineSubSystem.CustomSlotSystem)
  }

  private async waitForParagraphElements(run: PageRun): Promise<ParagraphPageElements | null> {
    const expected = run.content.texts.length
    const warn = () => log.warn(`still waiting for paragraph DOM: run=${run.id}, expected=${expected}`)
    const warning = setTimeout(warn, PARAGRAPH_DOM_READY_WARNING_MS)
    while (!run.isOver && this.elements?.rows.length !== expected) await this.nextChange.promise
    clearTimeout(warning)
    return run.isOver ? null : this.elements
  }

  private announceChange(): void {
    this.nextChange.resolve()
    this.nextChange = createDeferred()
  }

  private attachElements(run: PageRun, { content, rows }: ParagraphPageElements): void {
    // The page before may still be fading out on the same elements.
    for (const element of [content, ...rows.map(({ text }) => text)]) {
      this.slots.cancelHTMLElementAnimationForReplacement(element)
      element.style.opacity = '1'
    }
    for (const { row } of rows) row.style.opacity = '0'
    run.typewriters = rows.map((row) => this.createTypewriter(run, row))
  }

  private createTypewriter(run: PageRun, { text, effects }: ParagraphRowElements): DialogueTypewriter {
    const report = (status: ContentUIStatus) => {
      if (!run.isOver) this.setParagraphStatus(status)
    }
    const typewriter = new DialogueTypewriter(text, {
      ...run.content.reveal,
      mirrorElement: effects,
      clock: this.application.getPerformanceClock(),
      onTypeWait: () => report(ContentUIStatus.Wait),
      onTypeResume: () => report(ContentUIStatus.Typing),
      onTypeFinished: () => {
        typewriter.compactFinished()
        if (run.isOver) return
        this.store.assign({ currentDisplayingParagraphIndex: this.store.state.currentDisplayingParagraphIndex + 1 })
        report(ContentUIStatus.WaitingForInput)
      },
    })
    return typewriter
  }

  /** From the present paragraph up to the given one, which is left to be typed. */
  private renderCompletedParagraphs(run: PageRun, end: number): void {
    const start = this.store.state.currentDisplayingParagraphIndex
    if (start >= end) return
    for (let index = start; index < end; index++) {
      this.revealRow(index)
      run.typewriters[index]?.renderCompleted(run.content.texts[index])
    }
    this.enterHistory(run, start, end)
    this.store.assign({ currentDisplayingParagraphIndex: end, presentationMotionMode: 'instant' })
  }

  private revealRow(index: number): void {
    const row = this.elements?.rows[index]?.row
    if (row) row.style.opacity = '1'
  }

  private enterHistory({ content: { texts, contentId, historyPlace } }: PageRun, start: number, end: number): void {
    const { application } = this
    const isReadBefore = application.getSubSystem(QEVEngineSubSystem.ContentReadSystem).isContentReadBefore(contentId)
    const records = texts.slice(start, end).map((text) => ({ uuid: contentId, text, isReadBefore }))
    application.getSubSystem(QEVEngineSubSystem.HistorySystem).addHistoryDataBatch(records, historyPlace)
  }

  /** A game's own fade may move what it is given, so it gets the paragraphs one by one. */
  private textFadeTargets({ content, rows }: ParagraphPageElements): HTMLElement[] {
    return this.slots.isSlotUsingBuiltInDefaults(QEVSlotType.DestroyParagraph)
      ? [content]
      : rows.map(({ text }) => text)
  }

  /** Makes room for the next page, which takes over a backdrop that is on show. */
  private leavePage(): void {
    if (!this.run) return
    if (!this.run.isOver) this.endRun(this.run)
    this.run.clearText()
  }

  private endRun(run: PageRun): void {
    run.end()
    this.announceChange()
  }

  /** With the texts gone, the view draws nothing. */
  private clearPage(): void {
    this.run?.clearText()
    this.run = null
    this.store.assign({ allParagraphStrings: [], activeParagraphIndex: -1 })
  }

  private setParagraphStatus(status: ContentUIStatus): void {
    this.store.assign({ status })
    this.events.emit('status', status)
  }

  private setParagraphHidden(isBackdropHidden: boolean): void {
    this.store.assign({ isBackdropHidden })
    this.events.emit('hidden', isBackdropHidden)
  }
}
