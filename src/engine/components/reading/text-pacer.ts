import { scheduleLongTimeout } from '@engine/base/timeouts'
import { QEVEngineSubSystem } from '@engine/types/engine'
import { ContentUIStatus } from '@engine/types/kinds'
import { DEFAULT_SKIP_MODE_INTERVAL } from '@engine/types/scripting'
import type { ReadText } from './read-text'

const SCRIPTING_EVENTS = [
  'autoMode',
  'autoModeInterval',
  'skipMode',
  'skipModeInterval',
  'breakSkipMode',
  'performance-input-lock',
] as const

/**
 * Advances a text in the player's stead, in auto mode and in skip mode. It follows the text itself, not React's
 * drawings: a text that is shown at once goes from waiting to waiting between two of them.
 */
export class TextPacer {
  private cancelAutoAdvance: (() => void) | undefined
  private skipTimer: ReturnType<typeof setInterval> | undefined
  private skipIntervalMs = DEFAULT_SKIP_MODE_INTERVAL
  private readonly removers: (() => void)[]

  constructor(private readonly text: ReadText) {
    const rearmAuto = () => this.rearmAuto()
    this.removers = [
      text.watch('status', () => this.rearm()),
      text.watch('hidden', () => this.onObstacleChanged()),
      text.watch('rest', rearmAuto),
      this.input.onEventChannelChanged(rearmAuto),
    ]
    const { scripting } = this
    scripting.on('autoMode', { key: this, callback: rearmAuto })
    scripting.on('autoModeInterval', { key: this, callback: rearmAuto })
    scripting.on('skipMode', { key: this, callback: (isOn) => this.onSkipMode(isOn) })
    scripting.on('skipModeInterval', { key: this, callback: (intervalMs) => this.setSkipInterval(intervalMs) })
    scripting.on('breakSkipMode', { key: this, callback: () => this.onSkipBroken() })
    scripting.on('performance-input-lock', { key: this, callback: () => this.onObstacleChanged() })
    this.rearm()
  }

  destroy(): void {
    this.cancelAutoAdvance?.()
    clearInterval(this.skipTimer)
    for (const remove of this.removers) remove()
    for (const event of SCRIPTING_EVENTS) this.scripting.off(event, this)
  }

  private get scripting() {
    return this.text.engine.getSubSystem(QEVEngineSubSystem.ScriptingSystem)
  }

  private get input() {
    return this.text.engine.getSubSystem(QEVEngineSubSystem.DeviceInputSystem)
  }

  private get isOpen(): boolean {
    return this.text.getStatus() !== ContentUIStatus.Destroyed
  }

  /** A modal screen holds the story, unless the script itself has taken over the pace. */
  private get isHeld(): boolean {
    if (this.scripting.isPerformanceInputLocked()) return true
    return this.input.getCurrentChannel() === 'modal' && !this.scripting.isScriptLockedAutoMode()
  }

  private get isAutoAdvanceDue(): boolean {
    const status = this.text.getStatus()
    const waits = status === ContentUIStatus.WaitingForInput || status === ContentUIStatus.Wait
    return this.scripting.isInAutoMode() && !this.isHeld && waits && this.text.isAtRest()
  }

  private rearm(): void {
    this.rearmAuto()
    this.rearmSkip()
  }

  private rearmAuto(): void {
    this.cancelAutoAdvance?.()
    if (!this.isAutoAdvanceDue) return
    const advance = () => this.isAutoAdvanceDue && this.text.advance()
    this.cancelAutoAdvance = scheduleLongTimeout(advance, Math.max(this.scripting.getAutoModeInterval(), 0))
  }

  private rearmSkip(): void {
    clearInterval(this.skipTimer)
    if (!this.scripting.isInSkipMode() || !this.isOpen) return
    this.skipTimer = setInterval(() => this.skipStep(), Math.max(this.skipIntervalMs, 0))
  }

  private skipStep(): void {
    if (this.scripting.isInSkipMode() && !this.isHeld) void this.text.advance('instant')
  }

  private onSkipMode(isOn: boolean): void {
    this.rearmSkip()
    if (isOn && this.isOpen) this.skipStep()
  }

  private setSkipInterval(intervalMs: number): void {
    this.skipIntervalMs = intervalMs
    this.rearmSkip()
  }

  /** On a text that may not be skipped, the skip key counts as an ordinary press. */
  private onSkipBroken(): void {
    clearInterval(this.skipTimer)
    const isReading = this.input.getCurrentChannel() !== 'modal' && !this.scripting.isPerformanceInputLocked()
    if (isReading) void this.text.advance()
  }

  /**
   * During a performance the player has no press with which to bring a hidden text back. A load brings back what it has
   * hidden itself.
   */
  private onObstacleChanged(): void {
    this.rearmAuto()
    // Not from inside the call that hides the text, which has yet to tell its listeners.
    queueMicrotask(() => {
      const isStuck = this.text.isHidden() && this.scripting.isPerformanceInputLocked()
      if (isStuck && this.isOpen && !this.scripting.isRestoringSavedExecution()) this.text.showAtOnce()
    })
  }
}
