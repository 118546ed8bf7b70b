import type { QEVEventEmitter } from '@engine/base/event-emitter'
import { scheduleLongTimeout } from '@engine/base/timeouts'
import { LipSyncDriver } from '@engine/portraits/lip-sync/lip-sync-driver'
import type { DialogueEvents } from '@engine/types/dialogue'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import { ContentUIStatus } from '@engine/types/kinds'
import type { DialogueBoxV2Config } from '@engine/types/slot-styles'
import type { DialogueTextMotion, TypewriterMode } from '@engine/types/text-reveal'
import { DialogueTypewriter } from '@engine/ui/text/typewriter'
import type { DialogueBoxStore } from './dialogue-box-store'
import type { LineRequest } from './line-request'
import { applyTextMotion } from './text-motion'

/** The words in the box: reveals them, moves mouth and voice blips with them, and reports how far they have come. */
export class LineText {
  readonly lipSync = new LipSyncDriver()
  inlineWaitSegment: HTMLElement | null = null

  private typewriter: DialogueTypewriter | null = null
  private effectElement: HTMLElement | null = null
  private motionElement: HTMLElement | null = null
  /** The line whose text has started, until the next one is asked for. */
  private playing: LineRequest | null = null
  private cancelStatusDelay: (() => void) | undefined

  constructor(
    private readonly engine: QEVEngine,
    private readonly store: DialogueBoxStore,
    private readonly events: QEVEventEmitter<DialogueEvents>,
    private readonly publishStatus: (status: ContentUIStatus) => void,
  ) {}

  /** A view that mounts again takes over the text as it stands. */
  attach(contentElement: HTMLElement, motionElement: HTMLElement): void {
    this.motionElement = motionElement
    this.setContentElement(contentElement)
    this.typewriter ??= new DialogueTypewriter(contentElement, {
      mirrorElement: this.effectElement,
      clock: this.engine.getPerformanceClock(),
      onGlyphReveal: (glyph, index) => this.voiceGlyph(glyph, index),
      onTypeWait: ({ waitTime, segment }) => this.report(ContentUIStatus.Wait, waitTime < 0 ? segment : null),
      onTypeResume: () => this.report(ContentUIStatus.Typing),
      onTypeFinished: () => this.reportEnd(),
    })
  }

  setContentElement(element: HTMLElement): void {
    this.typewriter?.setElement(element)
  }

  setEffectElement(element: HTMLElement | null): void {
    this.effectElement = element
    this.typewriter?.setMirrorElement(element)
  }

  setMotion(motion?: DialogueTextMotion): void {
    if (this.motionElement) applyTextMotion(this.motionElement, motion)
  }

  /** Resolves at the first inline wait, at the end of the text, or when the line is replaced. */
  start(line: LineRequest, { behavior }: DialogueBoxV2Config): Promise<void> | undefined {
    const { typewriter } = this
    this.playing = line
    this.lipSync.beginLine(line.text)
    // An engine without a view has nothing to reveal, and must not wait for it.
    if (!typewriter) return void this.report(ContentUIStatus.WaitingForInput)
    typewriter.updateConfig({
      fadeInDuration: behavior.text.char_fade_in,
      revealEffect: behavior.text.reveal_effect,
      revealParameters: behavior.text.reveal_parameters,
      onExpressionChange: line.onExpressionChange,
      camera: line.camera,
    })
    const run = typewriter.start(line.text, line.interval, line.animated ? 'normal' : 'instant')
    this.lipSync.setLineGlyphs(typewriter.getGlyphTexts())
    return run
  }

  async finish(mode: TypewriterMode): Promise<void> {
    const line = this.playing
    if (!line?.isCurrent()) return
    await this.typewriter?.end(mode)
    // Whoever hurries a line does not want to sit through the pause before the wait cursor.
    if (line.isCurrent() && this.store.state.status === ContentUIStatus.Typing) {
      this.report(ContentUIStatus.WaitingForInput)
    }
  }

  async continue(mode: TypewriterMode): Promise<void> {
    // Any other status would turn to Typing for good, as the typewriter has nothing to go on with.
    if (!this.playing?.isCurrent() || this.store.state.status !== ContentUIStatus.Wait) return
    this.report(ContentUIStatus.Typing)
    await this.typewriter?.continue(mode)
  }

  showCompleted(text: string): void {
    this.typewriter?.renderCompleted(text)
  }

  /** Keeps the text as it is on screen, for a motion that carries it away. */
  freeze(): void {
    this.typewriter?.stopPreservingContent()
  }

  /** The line falls silent and reports nothing more. Its text stays. */
  release(): void {
    this.playing = null
    this.cancelStatusDelay?.()
    this.sound.stopDialogueVoiceBlips()
    this.lipSync.reset()
  }

  clear(): void {
    this.setInlineWaitSegment(null)
    this.typewriter?.destroy()
    this.setMotion()
  }

  setInlineWaitSegment(segment: HTMLElement | null): void {
    if (segment === this.inlineWaitSegment) return
    this.inlineWaitSegment = segment
    this.events.emit('inlineWait', segment)
  }

  private get sound() {
    return this.engine.getSubSystem(QEVEngineSubSystem.SoundSystem)
  }

  private voiceGlyph(glyph: string, glyphIndex: number): void {
    const line = this.playing
    if (!line?.isCurrent()) return
    this.lipSync.recordGlyph(glyph)
    if (line.voiceBlip) this.sound.playDialogueVoiceBlip(line.voiceBlip, { glyph, glyphIndex, lineId: line.contentId })
  }

  private reportEnd(): void {
    if (!this.playing?.isCurrent()) return
    const delayMs = this.store.state.slotConfigV2?.behavior.wait_cursor.delay_after_text ?? 0
    const report = () => this.report(ContentUIStatus.WaitingForInput)
    if (delayMs > 0) this.cancelStatusDelay = scheduleLongTimeout(report, delayMs)
    else report()
  }

  private report(status: ContentUIStatus, waitSegment: HTMLElement | null = null): void {
    if (!this.playing?.isCurrent()) return
    this.cancelStatusDelay?.()
    this.setInlineWaitSegment(waitSegment)
    this.publishStatus(status)
  }
}
