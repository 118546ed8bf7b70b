import { scheduleLongTimeout } from '@engine/base/timeouts'
import { QEVEngineSubSystem } from '@engine/types/engine'
import { ContentUIStatus } from '@engine/types/kinds'
import { DEFAULT_SKIP_MODE_INTERVAL } from '@engine/types/scripting'
import { advanceDialogue } from '../advance-line'
import type { QEVDialogueBoxController } from '../dialogue-box-controller'

const SCRIPTING_EVENTS = [
  'autoMode',
  'autoModeInterval',
  'skipMode',
  'skipModeInterval',
  'breakSkipMode',
  'performance-input-lock',
] as const

/**
 * Advances the dialogue in the player's stead, in auto mode and in skip mode. It follows the store, not React's
 * drawings: a line that is shown at once goes from waiting to waiting between two of them.
 */
export class DialoguePacer {
  private cancelAutoAdvance: (() => void) | undefined
  private skipTimer: ReturnType<typeof setInterval> | undefined
  private skipIntervalMs = DEFAULT_SKIP_MODE_INTERVAL
  private readonly removers: (() => void)[]

  constructor(private readonly controller: QEVDialogueBoxController) {
    const { store } = controller
    const rearmAuto = () => this.rearmAuto()
    this.removers = [
      store.watch(
        (state) => state.status,
        () => this.rearm(),
      ),
      store.watch(
        (state) => state.hidden,
        () => this.onObstacleChanged(),
      ),
      store.watch((state) => state.playingVoiceId, rearmAuto),
      controller.listen('inlineWait', rearmAuto),
      controller.listen('presentation', rearmAuto),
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
    return this.controller.application.getSubSystem(QEVEngineSubSystem.ScriptingSystem)
  }

  private get input() {
    return this.controller.application.getSubSystem(QEVEngineSubSystem.DeviceInputSystem)
  }

  private get isBoxOpen(): boolean {
    return this.controller.getDialogueStatus() !== ContentUIStatus.Destroyed
  }

  /** A modal screen holds the story, unless the script itself has taken over the pace. */
  private get isHeld(): boolean {
    if (this.scripting.isPerformanceInputLocked()) return true
    return this.input.getCurrentChannel() === 'modal' && !this.scripting.isScriptLockedAutoMode()
  }

  private get isAutoAdvanceDue(): boolean {
    const { controller } = this
    const { status, playingVoiceId } = controller.store.state
    const waits = status === ContentUIStatus.WaitingForInput || status === ContentUIStatus.Wait
    const isAtRest = !controller.isCustomDialogueMotionEnabled() || controller.isDialogueMotionInteractive()
    return this.scripting.isInAutoMode() && !this.isHeld && waits && isAtRest && playingVoiceId === ''
  }

  private rearm(): void {
    this.rearmAuto()
    this.rearmSkip()
  }

  private rearmAuto(): void {
    this.cancelAutoAdvance?.()
    if (!this.isAutoAdvanceDue) return
    const advance = () => this.isAutoAdvanceDue && advanceDialogue(this.controller)
    this.cancelAutoAdvance = scheduleLongTimeout(advance, Math.max(this.scripting.getAutoModeInterval(), 0))
  }

  private rearmSkip(): void {
    clearInterval(this.skipTimer)
    if (!this.scripting.isInSkipMode() || !this.isBoxOpen) return
    this.skipTimer = setInterval(() => this.skipStep(), Math.max(this.skipIntervalMs, 0))
  }

  private skipStep(): void {
    if (this.scripting.isInSkipMode() && !this.isHeld) void advanceDialogue(this.controller, 'instant')
  }

  private onSkipMode(isOn: boolean): void {
    this.rearmSkip()
    if (isOn && this.isBoxOpen) this.skipStep()
  }

  private setSkipInterval(intervalMs: number): void {
    this.skipIntervalMs = intervalMs
    this.rearmSkip()
  }

  /** On a line that may not be skipped, the skip key counts as an ordinary press. */
  private onSkipBroken(): void {
    clearInterval(this.skipTimer)
    const isReading = this.input.getCurrentChannel() !== 'modal' && !this.scripting.isPerformanceInputLocked()
    if (isReading) void advanceDialogue(this.controller)
  }

  /** During a performance the player has no press with which to bring a hidden box back. */
  private onObstacleChanged(): void {
    this.rearmAuto()
    // Not from inside the call that hides the box, which has yet to tell its listeners.
    queueMicrotask(() => {
      const isStuck = this.controller.isDialogueHidden() && this.scripting.isPerformanceInputLocked()
      if (isStuck && this.isBoxOpen) void this.controller.showDialogue(false)
    })
  }
}
