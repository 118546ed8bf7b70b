import type { DialogueRevealParameters, TypewriterMode } from '@engine/types/text-reveal'
import { compileCompletedDialogueFragment } from './completed-fragment'
import { dialogueContentParser } from './markup'
import { readablePart } from './readable-part'
import type { RevealLook } from './reveal-host'
import { normalizeDialogueRevealParameters } from './reveal-options'
import { RevealPlayback } from './reveal-playback'
import { compileDialogueRevealProgram } from './reveal-program'
import { RevealSurface } from './reveal-surface'
import { pauseFades } from './reveal-timing'
import { type DialogueTypewriterOptions, fadeDuration, revealEffectOf } from './typewriter-options'

/**
 * Shows one text in one host element, glyph by glyph.
 *
 * `start`, `continue` and `end` return the promise of a run. It resolves at the next inline wait, at the end of the
 * text, or when the run is paused or replaced, and it never rejects.
 */
export class DialogueTypewriter {
  private options: DialogueTypewriterOptions & { revealParameters: DialogueRevealParameters }
  private readonly surface: RevealSurface
  private playback: RevealPlayback | null = null

  constructor(element: HTMLElement, options: DialogueTypewriterOptions = {}) {
    this.options = { ...options, revealParameters: normalizeDialogueRevealParameters(options.revealParameters) }
    this.surface = new RevealSurface(element, options.mirrorElement ?? null)
  }

  getGlyphTexts(): string[] {
    return [...(this.surface.program?.glyphTexts ?? [])]
  }

  start(text = this.options.text, speed = this.options.speed, mode: TypewriterMode = 'normal'): Promise<void> {
    this.abortPlayback()
    this.options = { ...this.options, text, speed }
    const program = compileDialogueRevealProgram(dialogueContentParser.parse(readablePart(text)))
    this.surface.showProgram(program, this.look)
    this.playback = new RevealPlayback(program, this.surface, () => this.options)
    return this.playback.start(mode)
  }

  /** Shows the whole text at once. No control runs and no callback is made. */
  renderCompleted(text = this.options.text, speed = this.options.speed): void {
    this.abortPlayback()
    this.options = { ...this.options, text, speed }
    this.surface.showCompleted(compileCompletedDialogueFragment(text ?? ''))
  }

  /** Swaps a finished text for its far lighter completed form, unless that would look different. */
  compactFinished(): boolean {
    if (this.playback?.phase !== 'finished' || !this.surface.canCompact) return false
    this.renderCompleted()
    return true
  }

  /** Stops the frames and a wait's timer; `end` and `continue` still work. */
  pause(): void {
    this.playback?.pause()
  }

  /** Freezes the text as it is on screen, half-faded glyphs included. */
  stopPreservingContent(): void {
    this.abortPlayback()
    pauseFades(this.surface.runningRevealTransitions())
  }

  /** Goes on after an inline wait. */
  continue(mode: TypewriterMode = 'normal'): Promise<void> {
    return this.playback?.continue(mode) ?? Promise.resolve()
  }

  /** Shows the text up to the next inline wait now. */
  end(mode: TypewriterMode = 'normal'): Promise<void> {
    return this.playback?.end(mode) ?? Promise.resolve()
  }

  /** Empties the host and the mirror. The typewriter can be started again. */
  destroy(): void {
    this.abortPlayback()
    this.surface.clear()
  }

  isSpeedUpTypingForEnd(): boolean {
    return this.playback?.phase === 'finishing'
  }

  /** Of the reveal parameters only those named change. */
  updateConfig(changes: DialogueTypewriterOptions): void {
    const revealParameters = normalizeDialogueRevealParameters({
      ...this.options.revealParameters,
      ...changes.revealParameters,
    })
    this.options = { ...this.options, ...changes, revealParameters }
    if ('mirrorElement' in changes) this.setMirrorElement(changes.mirrorElement)
    if ('clock' in changes) this.playback?.timing.bindClock(changes.clock)
    this.surface.applyLook(this.look)
  }

  /** Moves the text to another host. Given the same host, it catches up with a change of the paint or the layout. */
  setElement(element: HTMLElement): void {
    this.surface.setHost(element)
  }

  setMirrorElement(element: HTMLElement | null | undefined): void {
    this.surface.setMirror(element ?? null)
  }

  private get look(): RevealLook {
    const { options } = this
    return { effect: revealEffectOf(options), fadeMs: fadeDuration(options), parameters: options.revealParameters }
  }

  private abortPlayback(): void {
    const { playback } = this
    this.playback = null
    playback?.abort()
  }
}
