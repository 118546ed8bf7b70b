import { QEVEventEmitter } from '@engine/base/event-emitter'
import type { QEVEngine } from '@engine/types/engine'
import type { ScriptingEvents } from '@engine/types/scripting'
import { ActivePerformance } from './active-performance'
import { DecisionVisits } from './decision-visits'
import { CallFrames } from './frames/call-frames'
import { MainList } from './main-list'
import { PendingChoices } from './pending-choices'
import { PlaybackModes } from './playback-modes'
import { NO_PRELOADING, type ScriptPreloader } from './preloader'
import { PendingRestore } from './restore/pending-restore'
import { RunCycle } from './run-cycle'
import { RunningNode } from './running-node'
import { NarrationRewind } from './seek/narration-rewind'
import { ReplayPace } from './seek/replay-pace'
import { SeekBoundary } from './seek/seek-boundary'
import { SeekTarget } from './seek/seek-target'
import { SeekTimes } from './seek/seek-times'

/**
 * Everything the script runtime remembers, by owner. Each changes its own fields only; the functions of this folder tell
 * them what happens and ask them what holds.
 *
 * There are no locks: the state belongs to the current run cycle. Whoever waited checks its signal before touching
 * anything again, and requests from outside only set a target and release the waiting point.
 */
export class RuntimeState {
  readonly events = new QEVEventEmitter<ScriptingEvents>()
  readonly preloader: ScriptPreloader

  readonly run = new RunCycle()
  readonly mainList = new MainList(this)
  readonly running = new RunningNode()
  readonly frames = new CallFrames()

  readonly seek = new SeekTarget()
  readonly boundary = new SeekBoundary(this)
  readonly seekTimes = new SeekTimes()
  readonly pace = new ReplayPace()
  readonly narration = new NarrationRewind(this)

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

  /** Leaves the run cycle alone, which its caller ends or begins anew. */
  forgetStory(): void {
    this.mainList.reset()
    this.running.reset()
    this.frames.reset()
    this.seek.reset()
    this.boundary.reset()
    this.seekTimes.reset()
    this.pace.reset()
    this.narration.reset()
    this.restore.reset()
    this.decisionVisits.reset()
    this.choices.reset()
    this.modes.reset()
    this.activePerformance.reset()
  }

  get isInSeek(): boolean {
    return this.mainList.cursor < this.seek.index
  }

  /** The target lies in a list further out, so what is left of the running one is replayed. */
  get isHeadingForOuterTarget(): boolean {
    return this.isInSeek || this.frames.hasSeekRequest
  }

  get isCurrentCallerInSeek(): boolean {
    return this.isInSeek || (this.running.isReplayed && this.running.position?.list !== this.mainList.nodes)
  }
}
