import { QEVEventEmitter } from '@engine/base/event-emitter'
import type { QEVEngine } from '@engine/types/engine'
import type { OPNode } from '@engine/types/operation'
import type { FragmentRef, ScriptingEvents } from '@engine/types/scripting'
import type { SeekDeferredTransaction, SeekPurpose } from '@engine/types/seek'
import { ActivePerformance } from './active-performance'
import { DecisionVisits } from './decision-visits'
import { CallFrames } from './frames/call-frames'
import { PendingChoices } from './pending-choices'
import { PlaybackModes } from './playback-modes'
import { NO_PRELOADING, type ScriptPreloader } from './preloader'
import { PendingRestore } from './restore/pending-restore'
import { RunCycle } from './run-cycle'
import { RunningNode } from './running-node'
import { NarrationRewind } from './seek/narration-rewind'
import type { SeekModeStats } from './seek/replay-report'
import type { SeekPerformanceRecord } from './seek/timing'

/**
 * Everything the script runtime remembers. The functions of this folder work over it.
 *
 * There are no locks: the state belongs to the current run cycle. Whoever waited checks its signal before touching
 * anything again, and requests from outside only set fields and release the waiting point.
 */
export class RuntimeState {
  readonly events = new QEVEventEmitter<ScriptingEvents>()
  readonly preloader: ScriptPreloader

  queue: OPNode[] = []
  /** The main list by node uuid. */
  readonly cachedQueue = new Map<string, { node: OPNode; index: number }>()
  currentCursorIndex = 0
  /** A node moved the main cursor itself: nested lists end, and the main loop does not advance. */
  isJumping = false

  readonly run = new RunCycle()
  readonly running = new RunningNode()
  readonly frames = new CallFrames()

  /** The seek target in the main list; 0 means none. */
  seekIndex = 0
  activeSeekPurpose: SeekPurpose | undefined
  runStartSeekPurpose: SeekPurpose | undefined
  /** True while a seek boundary is open; absent while it is not known what the layers were last told. */
  renderLayersSeekMode: boolean | undefined
  /** Present while the layers are in seek mode. */
  stopSettlingTweens: (() => void) | undefined
  readonly seekDeferredTransactions = new Map<string, SeekDeferredTransaction>()
  pendingSeekCursorIndex: number | undefined
  activeSeekPerformance: SeekPerformanceRecord | undefined
  /** Present while the replay times of a run-start seek are being collected. */
  seekModeStats: SeekModeStats | undefined
  yieldDuringSeek = false
  nextResponsiveSeekYieldAt = 0
  reconcilingSoundAtReplayOrigin: AbortSignal | undefined
  /** Where to go on seeking once the player has answered the choice that a seek stopped at. */
  pendingResumeSeekTarget: number | undefined
  /** The run's callback, until it has been called. */
  onTargetReached: (() => void) | undefined

  readonly narration = new NarrationRewind(this)

  keepsFragmentBeginnings = false
  /** Set while the main list is the one call of a fragment that the script was transferred to. */
  transfer: { fragment: FragmentRef; gameList: readonly OPNode[] } | undefined
  transferRequest = 0

  readonly restore: PendingRestore
  readonly decisionVisits = new DecisionVisits()
  readonly choices = new PendingChoices()

  readonly modes = new PlaybackModes(this)
  readonly activePerformance = new ActivePerformance(this.events)

  constructor(
    readonly engine: QEVEngine,
    createPreloader?: (state: RuntimeState) => ScriptPreloader,
  ) {
    this.restore = new PendingRestore(engine)
    this.preloader = createPreloader?.(this) ?? NO_PRELOADING
  }

  get isInSeek(): boolean {
    return this.currentCursorIndex < this.seekIndex
  }

  /** The target lies in a list further out, so what is left of the running one is replayed. */
  get isHeadingForOuterTarget(): boolean {
    return this.isInSeek || this.frames.hasSeekRequest
  }

  get isCurrentCallerInSeek(): boolean {
    return this.isInSeek || (this.running.isReplayed && this.running.position?.list !== this.queue)
  }

  get hasActiveSeekBoundary(): boolean {
    return this.renderLayersSeekMode === true
  }
}
