import { QEVEventEmitter } from '@engine/base/event-emitter'
import type { QEVEngine } from '@engine/types/engine'
import type { OPNode } from '@engine/types/operation'
import type { FragmentFrame, FragmentRef, ScriptingEvents, ScriptRuntimeFrame } from '@engine/types/scripting'
import type { SeekDeferredTransaction, SeekPurpose } from '@engine/types/seek'
import { ActivePerformance } from './active-performance'
import { DecisionVisits } from './decision-visits'
import { PendingChoices } from './pending-choices'
import { PlaybackModes } from './playback-modes'
import { NO_PRELOADING, type ScriptPreloader } from './preloader'
import { PendingRestore } from './restore/pending-restore'
import { NarrationRewind } from './seek/narration-rewind'
import type { SeekModeStats } from './seek/replay-report'
import type { SeekPerformanceRecord } from './seek/timing'

/** A node at its place in a list, and how it is being run. */
export interface NodePosition {
  list: readonly OPNode[]
  node: OPNode
  index: number
  replayed: boolean
  /** The index that the replay of this list is bound for. Absent where the whole list lies before the target. */
  replayTarget?: number
  /** The running node whose arm or call this list is. */
  outer?: NodePosition
  aside?: FragmentAside
  /** An aside's text has taken this node's place before the player had left it. */
  isInterrupted?: boolean
}

/** A fragment that plays while a node waits, called by a shortcut, a screen or a link and not by the script. */
export interface FragmentAside {
  /** How many call frames there were before it. */
  depth: number
  /** The choice that was waiting when it began. */
  pendingBranchDecisionId: string | undefined
  /** How many calls play over the node. One may begin while another has yet to end. */
  calls: number
  /** Called by the last of them. */
  end(): Promise<void>
  /** Never rejects. */
  ended: Promise<void>
}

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
  /** The innermost node being run. */
  running: NodePosition | undefined
  /** The single waiting point. */
  resolver: (() => void) | undefined

  runCycleAbortController = new AbortController()
  stopSignalController = new AbortController()
  /** Kept, so that asking for the joined signal does not pile listeners onto the two it joins. */
  runOver: { run: AbortSignal; stop: AbortSignal; signal: AbortSignal } | undefined
  isRunning = false
  isStopRequested = false
  hasFailedRun = false
  runtimeSafetyFault: Error | undefined
  isDestroyed = false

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

  /** The frames below the running main-list node, innermost last. */
  stackChainInRuntimes: ScriptRuntimeFrame[] = []
  readonly runtimeFragmentNodes = new Map<FragmentFrame, readonly OPNode[]>()
  /** The lists of stack and fragment frames, for their cursor anchors. */
  readonly runtimeCursorNodes = new WeakMap<ScriptRuntimeFrame, readonly OPNode[]>()
  readonly runtimeFragmentSeekRequests = new Map<FragmentFrame, number>()
  requestedFragmentReturnFrame: FragmentFrame | undefined
  keepsFragmentBeginnings = false
  /** Set while the main list is the one call of a fragment that the script was transferred to. */
  transfer: { fragment: FragmentRef; gameList: readonly OPNode[] } | undefined
  transferRequest = 0

  readonly restore: PendingRestore
  readonly decisionVisits = new DecisionVisits()
  readonly choices = new PendingChoices()

  readonly modes = new PlaybackModes(this)
  readonly activePerformance = new ActivePerformance(this.events)

  /** The node dispatched last; a loading strategy looks ahead from it. */
  loadingExecutionContext: NodePosition | undefined

  constructor(
    readonly engine: QEVEngine,
    createPreloader?: (state: RuntimeState) => ScriptPreloader,
  ) {
    this.restore = new PendingRestore(engine)
    this.preloader = createPreloader?.(this) ?? NO_PRELOADING
  }

  get runSignal(): AbortSignal {
    return this.runCycleAbortController.signal
  }

  get isInSeek(): boolean {
    return this.currentCursorIndex < this.seekIndex
  }

  /** The target lies in a list further out, so what is left of the running one is replayed. */
  get isHeadingForOuterTarget(): boolean {
    return this.isInSeek || this.runtimeFragmentSeekRequests.size > 0
  }

  get isCurrentCallerInSeek(): boolean {
    return this.isInSeek || (this.running?.replayed === true && this.running.list !== this.queue)
  }

  get hasActiveSeekBoundary(): boolean {
    return this.renderLayersSeekMode === true
  }

  /** Whether the holder of this signal may still touch the state. */
  isOwnedBy(signal: AbortSignal): boolean {
    return signal === this.runSignal && !signal.aborted
  }
}
