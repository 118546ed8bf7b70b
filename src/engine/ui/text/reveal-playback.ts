import { createDeferred } from '@engine/base/deferred'
import { attempt } from '@engine/base/errors'
import { createLogger } from '@engine/base/log'
import type { TypewriterMode } from '@engine/types/text-reveal'
import type { DialogueRevealControl, DialogueRevealProgram } from './reveal-program'
import type { RevealSurface } from './reveal-surface'
import { RevealTiming } from './reveal-timing'
import type { DialogueSourceControl } from './source-controls'
import { characterInterval, type DialogueTypewriterOptions, fadeDuration } from './typewriter-options'

const log = createLogger('[DialogueTypewriter]')

/**
 * "settling": every glyph is revealed and the last one is fading in.
 * "finishing": the rest of the current segment is being shown at once.
 */
type PlaybackPhase = 'idle' | 'revealing' | 'settling' | 'finishing' | 'waiting' | 'finished'

/** A control that is handed to the owner and awaited. */
type Cue = Exclude<DialogueSourceControl, { type: 'wait' }>

/** The way through one reveal program. Once aborted it does nothing more, whatever it was waiting for. */
export class RevealPlayback {
  phase: PlaybackPhase = 'idle'
  readonly timing: RevealTiming

  private readonly abortController = new AbortController()
  private mode: TypewriterMode = 'normal'
  private glyphIndex = 0
  private controlIndex = 0
  private segmentIndex = 0
  private nextRevealAt: number | null = null
  /** The cue or camera completion that an `end` has to let finish. */
  private pendingWork: Promise<unknown> | null = null
  private run = createDeferred()

  constructor(
    private readonly program: DialogueRevealProgram,
    private readonly surface: RevealSurface,
    /** Read anew at every step, as the owner may change them in mid-line. */
    private readonly options: () => DialogueTypewriterOptions,
  ) {
    this.timing = new RevealTiming(() => surface.runningRevealTransitions())
    this.timing.bindClock(options().clock)
  }

  start(mode: TypewriterMode): Promise<void> {
    const promise = this.beginRun(mode)
    if (this.phase !== 'revealing' || fadeDuration(this.options()) === 0) return promise
    // Paired glyphs are costly to paint for the first time, which would eat up the first fade.
    if (this.surface.isPaired) this.timing.requestFrame(() => this.requestRevealFrame())
    else this.surface.flushHiddenStyle()
    return promise
  }

  continue(mode: TypewriterMode): Promise<void> {
    return this.phase === 'waiting' ? this.beginRun(mode) : this.run.promise
  }

  end(mode: TypewriterMode): Promise<void> {
    const { promise } = this.run
    if (this.phase !== 'revealing' && this.phase !== 'settling') return promise
    this.phase = 'finishing'
    this.mode = mode
    this.timing.cancel()
    this.surface.markSegmentComplete(this.segmentIndex)

    const { camera } = this.options()
    const cameraFinish = camera && this.tolerate(() => camera.finish(), 'Camera completion failed')
    void this.finishSegment((this.pendingWork || cameraFinish) && Promise.all([this.pendingWork, cameraFinish]))
    return promise
  }

  pause(): void {
    this.timing.cancel()
    this.run.resolve()
  }

  abort(): void {
    this.phase = 'idle'
    this.timing.dispose()
    this.run.resolve()
    this.abortController.abort()
  }

  private beginRun(mode: TypewriterMode): Promise<void> {
    this.pause()
    this.run = createDeferred()
    // Taken now: the run may be over, and another begun by a callback, before this returns.
    const { promise } = this.run
    this.mode = mode
    this.nextRevealAt = null
    if (mode === 'instant' || characterInterval(this.options()) === 0) {
      this.phase = 'finishing'
      void this.finishSegment(undefined, 'instant')
    } else {
      this.phase = 'revealing'
      this.requestRevealFrame()
    }
    return promise
  }

  private requestRevealFrame(): void {
    this.timing.requestFrame((nowMs) => this.revealDueGlyphs(nowMs))
  }

  /** Due times add up exactly, so a line takes as long at any frame rate. */
  private revealDueGlyphs(nowMs: number): void {
    const { glyphs } = this.program
    let dueAt = this.nextRevealAt ?? nowMs
    // What follows the last glyph does not wait for another interval.
    while (this.phase === 'revealing' && (nowMs >= dueAt || this.glyphIndex === glyphs.length)) {
      if (this.controlAtGlyph()) return void this.consumeControlsAtGlyph()
      if (this.glyphIndex === glyphs.length) return void this.settle(nowMs + fadeDuration(this.options()), nowMs)
      dueAt += characterInterval(this.options())
      this.nextRevealAt = dueAt
      this.revealNextGlyph()
    }
    if (this.phase === 'revealing') this.requestRevealFrame()
  }

  private revealNextGlyph(): void {
    const index = this.glyphIndex++
    this.surface.revealGlyph(index)
    try {
      this.options().onGlyphReveal?.(this.program.glyphTexts[index] ?? '', index)
    } catch (error) {
      log.warn('字符揭示回调失败，继续输出对白', error)
    }
  }

  private controlAtGlyph(): DialogueRevealControl | undefined {
    const next = this.program.controls[this.controlIndex]
    return next?.glyphIndex === this.glyphIndex ? next : undefined
  }

  private async consumeControlsAtGlyph(): Promise<void> {
    for (let next = this.controlAtGlyph(); next; next = this.controlAtGlyph()) {
      this.controlIndex++
      if (next.control.type === 'wait') return this.enterWait(next.control.waitTime, this.mode)
      this.pendingWork = this.playCue(next.control, false)
      await this.pendingWork
      this.pendingWork = null
      // An `end` has taken over the remaining controls, or the line is gone.
      if (this.phase !== 'revealing') return
    }
    // The schedule starts afresh, so the time a cue took is not made up by a burst of glyphs.
    this.nextRevealAt = null
    this.requestRevealFrame()
  }

  /** Runs to its end in the calling turn unless there is work or a cue to wait for. */
  private async finishSegment(earlierWork?: Promise<unknown>, mode = this.mode): Promise<void> {
    if (earlierWork) await earlierWork
    while (this.phase === 'finishing') {
      const control = this.program.controls[this.controlIndex++]?.control
      if (control && control.type !== 'wait') {
        await this.playCue(control, true)
        continue
      }
      this.surface.markSegmentComplete(this.segmentIndex)
      this.glyphIndex = this.program.segments[this.segmentIndex]?.endGlyphIndex ?? this.glyphIndex
      // Segments end at waits, so one without a wait is the last.
      if (control) this.enterWait(control.waitTime, mode)
      else if (mode === 'instant') this.complete()
      else this.timing.requestFrame(() => this.complete())
      return
    }
  }

  private playCue(cue: Cue, immediate: boolean): Promise<void> {
    const { camera, onExpressionChange } = this.options()
    const { signal } = this.abortController
    return this.tolerate(
      () =>
        cue.type === 'camera'
          ? camera?.trigger(cue.key, immediate, signal)
          : onExpressionChange?.(cue.expressionName, signal),
      '表情切换失败，继续输出对白',
    )
  }

  private enterWait(waitTime: number, mode: TypewriterMode): void {
    const index = this.segmentIndex++
    this.phase = 'waiting'
    this.surface.markSegmentRevealed(index)
    this.pause()
    if (waitTime >= 0) this.timing.setTimer(() => this.resumeAfterTimedWait(mode), waitTime)
    const segment = this.program.segments[index]?.element ?? null
    report(() => this.options().onTypeWait?.({ waitTime, segment }))
  }

  private resumeAfterTimedWait(mode: TypewriterMode): void {
    // Reported first: the run that follows may reach its next wait, or its end, at once.
    report(() => this.options().onTypeResume?.())
    void this.continue(mode)
  }

  private settle(settleAt: number, nowMs: number): void {
    this.phase = 'settling'
    if (nowMs >= settleAt) this.complete()
    else this.timing.requestFrame((laterMs) => this.settle(settleAt, laterMs))
  }

  private complete(): void {
    this.phase = 'finished'
    this.surface.markSegmentComplete(this.segmentIndex)
    this.surface.markComplete()
    this.pause()
    report(() => this.options().onTypeFinished?.())
  }

  /** A failing cue never stops the line. */
  private async tolerate(work: () => Promise<void> | void, warning: string): Promise<void> {
    try {
      await work()
    } catch (error) {
      if (!this.abortController.signal.aborted) log.warn(warning, error)
    }
  }
}

function report(callback: () => void): void {
  attempt(callback, (error) => log.error('状态回调失败', error))
}
