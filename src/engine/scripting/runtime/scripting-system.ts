/*
 * Turns calls on one engine system into work on a shared runtime state. Playback, frames, seeks,
 * modes and performances meet in that object, so a call from one group, such as a seek, can change
 * what another, such as the mode queries, answers next. Mode input and background performances are
 * handled by helpers created along with the system. Nodes are added first and `run` then plays
 * them, while `initialize` and `destroy` bracket the time in which mode input is handled.
 */
import { QEVEngineSystem } from '@engine/application/engine-system'
import type { Subscription } from '@engine/base/event-emitter'
import type { QEVEngine } from '@engine/types/engine'
import type { DialogueRestoreAnchor, OPNode } from '@engine/types/operation'
import type {
  AuthoredLoadingStrategy,
  BackgroundPerformanceStarter,
  Decision,
  FragmentRef,
  PerformanceSegmentInfo,
  PerformanceVariableSnapshot,
  ScriptingEvents,
  ScriptingSystemApi,
  ScriptRunOptions,
} from '@engine/types/scripting'
import type { SeekDeferredTransaction } from '@engine/types/seek'
import { BackgroundPerformanceRegistry } from '../performance/background/registry'
import { visitKey } from './decision-visits'
import { handleRunNode } from './dispatch'
import { executeImmediately } from './execute-immediately'
import { getRuntimeExecutionContext, publishExecutionContext, snapshotRuntimeFrames } from './frames/execution-context'
import { untilAsidesEnd } from './frames/fragment-aside'
import { callFragment, type FragmentCallOptions } from './frames/fragment-call'
import { runOrResumeTransfer, transferToFragment } from './frames/fragment-transfer'
import { type SchedulePlayer, withScheduleFrame } from './frames/schedule-frame'
import * as interruptions from './interruptions'
import { log } from './log'
import { assignContentNodeId } from './main-list'
import { ModeInput } from './mode-input'
import type { ScriptPreloader } from './preloader'
import { restart } from './restart'
import { isRestoringSavedExecution } from './restore/checks'
import { loadExecution, saveExecution } from './restore/save-and-load'
import { isLastDialogueSourceForSeek } from './seek/last-text'
import { getLoadingProgress } from './seek/replay'
import { seekRuntimeFragment, seekTo } from './seek/requests'
import { runPerformanceTerminalState } from './seek/terminal-state'
import { RuntimeState } from './state'
import { pause } from './waiting-point'

/**
 * Plays a compiled list one node at a time: live, replayed towards a seek target, or skipped.
 * This class only names the operations; each lives in the file it is imported from and works over `RuntimeState`.
 */
export class QEVScriptingSystem extends QEVEngineSystem implements ScriptingSystemApi {
  /** For this folder and its tests; everyone else sees `ScriptingSystemApi`. */
  readonly state: RuntimeState
  private readonly modeInput: ModeInput
  private readonly backgroundPerformances: BackgroundPerformanceRegistry

  /**
   * The order matters: the mode input takes the finished state, and the registry takes the system
   * itself, which by then has its `state`. A given `createPreloader` is passed on to the state,
   * which it receives as its argument.
   */
  constructor(application: QEVEngine, createPreloader?: (state: RuntimeState) => ScriptPreloader) {
    super(application)
    this.state = new RuntimeState(application, createPreloader)
    this.modeInput = new ModeInput(this.state)
    this.backgroundPerformances = new BackgroundPerformanceRegistry(this)
  }

  /**
   * Constructing the system does not start the mode input yet; that waits for this call, and
   * `destroy` is its counterpart.
   */
  override initialize(): void {
    log.debug('🚀 [脚本系统] 开始初始化...')
    this.modeInput.start()
    log.debug('✅ [脚本系统] 初始化完成')
  }

  /**
   * The mode input stops before the state it works on is torn down. In the other order it would
   * still be active over a destroyed state.
   */
  override destroy(): void {
    this.modeInput.stop()
    interruptions.destroy(this.state)
  }

  on<Name extends keyof ScriptingEvents>(event: Name, subscription: Subscription<ScriptingEvents[Name]>): this {
    this.state.events.on(event, subscription)
    return this
  }

  off<Name extends keyof ScriptingEvents>(
    event: Name,
    key?: unknown,
    callback?: (payload: ScriptingEvents[Name]) => void,
  ): this {
    this.state.events.off(event, key, callback)
    return this
  }

  /**
   * Returns the system, so that nodes can be added and played in one expression, as in
   * `addOPNode(nodes).run()`.
   */
  addOPNode(nodes: readonly OPNode[]): this {
    this.state.mainList.add(nodes)
    return this
  }

  clearNodes(): this {
    this.state.mainList.clear()
    return this
  }

  /**
   * The operations from here on are arrow functions in fields, so they keep their `this` when
   * passed around on their own. The fields are initialised right after `super()`, before the
   * constructor sets `state`, so a body may read `state` when called but an initialiser may not.
   */
  getNodes = () => this.state.mainList.nodes
  assignContentNodeId = assignContentNodeId
  getNearestDialogueNodeBeforeIndex = (index: number) => this.state.mainList.nearestDialogueBefore(index)

  run = (target?: number, options?: ScriptRunOptions) => runOrResumeTransfer(this.state, target, options)
  pause = (node?: OPNode) => pause(this.state, node)
  /**
   * Being async, it turns an error thrown by `release` into a rejected promise instead of throwing
   * at the caller.
   */
  continue = async () => this.state.running.release()
  isRunning = () => this.state.run.isRunning
  getCurrentRunningNode = () => this.state.running.node
  getCurrentCursorIndex = () => this.state.mainList.cursor
  /**
   * Must stay below the field it copies: fields are initialised in order, and further up this
   * would be undefined. It answers with the main list's cursor, even while a fragment is playing.
   */
  getCurrentStackCursor = this.getCurrentCursorIndex
  /**
   * Moves the main cursor only while at least one frame is open. At depth 0 a call with 7 does
   * nothing and reports nothing, so the cursor stays where it was.
   */
  updateCurrentStackCursor = (index: number) => {
    if (this.state.frames.depth > 0) this.state.mainList.moveSilentlyTo(index)
  }
  notifyChapterEnd = () => this.state.events.emit('chapterEnd', undefined)
  /**
   * Leaves the `internal` key out unless it is set: `('door', 1)` emits `{ branchId: 'door',
   * index: 1 }`, without an `internal: false` in it.
   */
  notifyBranchChoiceSelected = (branchId: string, index: number, internal = false) =>
    this.state.events.emit('branchChoiceSelected', internal ? { branchId, index, internal } : { branchId, index })

  recordDecision = (questionId: string, decision: Decision) =>
    this.state.decisionVisits.record(this.visitKey(questionId), decision)
  /**
   * Answers only while a saved game is being restored. In live play or any other seek it gives
   * undefined, even if a decision has been recorded for the question.
   */
  recallDecision = (questionId: string) =>
    this.state.seek.purpose === 'archive-restore'
      ? this.state.decisionVisits.recall(this.visitKey(questionId))
      : undefined

  unsafe_jumpByCursorIndex = (index: number) => this.state.mainList.jumpTo(index)
  hasPendingJump = () => this.state.mainList.isJumping
  unsafe_appendOPNodes = (nodes: readonly OPNode[]) => this.state.mainList.append(nodes)
  unsafe_removeOPNodesFromTo = (from: number, to: number | 'end') => this.state.mainList.removeFromTo(from, to)
  unsafe_removeOPNodesByCount = (from: number, count: number) => this.state.mainList.removeByCount(from, count)
  getOPNodeIndexByUUID = (uuid: string) => this.state.mainList.indexOfUUID(uuid)

  callFragment = (fragmentId: string, nodes: readonly OPNode[], options?: FragmentCallOptions) =>
    callFragment(this.state, fragmentId, nodes, options)
  unsafe_transferToFragment = (fragmentId: string, nodes: readonly OPNode[], options?: { chapterId?: string }) =>
    transferToFragment(this.state, fragmentId, nodes, options)
  requestCurrentFragmentReturn = () => this.state.frames.requestReturn()
  /**
   * The player is handed the frame and writes its progress there, for example `phase: 'chapter'`.
   * `notifyScheduleProgress` publishes the execution context after such a change.
   */
  withScheduleFrame = (schedulerId: string, play: SchedulePlayer) => withScheduleFrame(this.state, schedulerId, play)
  notifyScheduleProgress = () => publishExecutionContext(this.state)
  untilAsidesEnd = () => untilAsidesEnd(this.state)
  /**
   * Packs the loose arguments into one position object, which names neither an outer list nor a
   * replay target.
   */
  handleRunNode = (
    list: readonly OPNode[],
    node: OPNode,
    index: number,
    replayed: boolean,
    lastDialogueIndex?: number,
    signal?: AbortSignal,
  ) => handleRunNode(this.state, { list, node, index, replayed }, lastDialogueIndex, signal)
  /**
   * Passes on the engine rather than `state`, so the run, the cursor and the frames are not
   * arguments of this call.
   */
  unsafeExecuteImmediately = (nodes: OPNode | readonly OPNode[]) => executeImmediately(this.application, nodes)
  snapshotRuntimeFrames = () => snapshotRuntimeFrames(this.state)
  getRuntimeExecutionContext = () => getRuntimeExecutionContext(this.state)
  onSave = async () => saveExecution(this.state)
  onLoad = async (saved: unknown, line?: Partial<DialogueRestoreAnchor>) => loadExecution(this.state, saved, line)

  /**
   * Take this once when work begins and keep it. The signal belongs to one run cycle, and asking
   * again later may return a newer cycle's signal, with which stale work would pass
   * `throwIfRunCycleStale`. A stop alone does not abort it, so the seek commit also checks whether
   * a stop was requested.
   */
  getRunSignal = () => this.state.run.signal
  getStopSignal = () => this.state.run.stopSignal
  getRunOverSignal = () => this.state.run.overSignal
  throwIfRunCycleStale = (signal: AbortSignal) => this.state.run.throwIfStale(signal)
  stop = () => interruptions.stop(this.state)
  restart = (startFromMenu?: boolean) => restart(this.state, startFromMenu)
  beginSoftReset = () => interruptions.beginSoftReset(this.state)
  softReset = (signal?: AbortSignal) => interruptions.softReset(this.state, signal)
  tripRuntimeSafetyFault = (fault: Error, signal: AbortSignal) =>
    interruptions.tripRuntimeSafetyFault(this.state, fault, signal)

  /**
   * May be called while an earlier seek is still committing. If the commit began for 40 and the
   * target is now 55, `finishSeek` opens a new boundary for 55 instead of ending the seek.
   */
  seekTo = (index: number) => seekTo(this.state, index)
  seekRuntimeFragment = (index: number, fragment: FragmentRef) => seekRuntimeFragment(this.state, index, fragment)
  keepFragmentBeginnings = () => this.state.frames.keepBeginnings()
  isInSeek = () => this.state.isInSeek
  isCurrentCallerInSeek = () => this.state.isCurrentCallerInSeek
  /**
   * Asks whether the stage is recording, not whether a seek is on: a seek can also finish with no
   * boundary open, and still sends its events.
   */
  hasActiveSeekBoundary = () => this.state.boundary.isOpen
  getActiveSeekPurpose = () => this.state.seek.purpose
  getRunStartSeekPurpose = () => this.state.seek.runStartPurpose
  isRestoringSavedExecution = () => isRestoringSavedExecution(this.state)
  getLoadingProgress = () => getLoadingProgress(this.state)
  isLastDialogueSourceForSeek = (node: OPNode) => isLastDialogueSourceForSeek(this.state, node)
  /**
   * The result says whether the transaction was held back for the commit. Callers must heed it:
   * `replayLastTextUnseen` hides the text only on true, since otherwise no commit would come to
   * show it again.
   */
  registerSeekDeferredTransaction = (key: string, transaction: SeekDeferredTransaction) =>
    this.state.boundary.registerDeferred(key, transaction)

  setSkipMode = (on: boolean, intervalMs?: number) => this.state.modes.setSkipMode(on, intervalMs)
  setAutoMode = (on: boolean, intervalMs?: number) => this.state.modes.setAutoMode(on, intervalMs)
  directlySetSkipMode = (on: boolean, intervalMs?: number) => this.state.modes.directlySetSkipMode(on, intervalMs)
  directlySetAutoMode = (on: boolean, intervalMs?: number) => this.state.modes.directlySetAutoMode(on, intervalMs)
  breakSkipMode = () => this.state.modes.breakSkipMode()
  breakAutoMode = () => this.state.modes.breakAutoMode()
  isInSkipMode = () => this.state.modes.isInSkipMode()
  isInAutoMode = () => this.state.modes.isInAutoMode()
  getAutoModeInterval = () => this.state.modes.autoModeIntervalMs
  setExternalPlaybackSuspended = (suspended: boolean) => this.state.modes.setExternalPlaybackSuspended(suspended)
  isExternalPlaybackSuspended = () => this.state.modes.isExternalPlaybackSuspended
  /**
   * With `allowInterrupt` false, leaving skip mode inside the lock turns auto mode on; with true
   * it stays off. A finished seek brings auto mode in line with the lock again, unless its purpose
   * was `performance-terminal`.
   */
  unsafe_setScriptLockedAutoMode = (locked: boolean, allowInterrupt: boolean) =>
    this.state.modes.setScriptLockedAutoMode(locked, allowInterrupt)
  isScriptLockedAutoMode = () => this.state.modes.isScriptLockedAutoMode
  canInterruptScriptAuto = () => this.state.modes.canInterruptScriptAuto
  shouldBlockUserAutoToggle = () => this.state.modes.shouldBlockUserAutoToggle()

  /**
   * Returns the function that gives the lock back, so the holder has to keep it and call it when
   * done.
   */
  acquirePerformanceInputLock = () => this.state.activePerformance.acquireInputLock()
  isPerformanceInputLocked = () => this.state.activePerformance.isInputLocked
  resetPerformanceInputLock = () => this.state.activePerformance.resetInputLock()
  beginPerformanceSegment = (info: PerformanceSegmentInfo) => this.state.activePerformance.beginSegment(info)
  /**
   * An absent segment is undefined in the state but null for callers, and the variable snapshot
   * below follows the same rule.
   */
  getActivePerformanceSegment = () => this.state.activePerformance.activeSegment ?? null
  endActivePerformanceSegment = () => this.state.activePerformance.endActiveSegment()
  setActivePerformanceVariableSnapshot = (values: PerformanceVariableSnapshot) =>
    this.state.activePerformance.setVariableSnapshot(values)
  getActivePerformanceVariableSnapshot = () => this.state.activePerformance.variableSnapshot ?? null
  startBackgroundPerformance = (starter: BackgroundPerformanceStarter) => this.backgroundPerformances.start(starter)
  stopBackgroundPerformances = (segmentId?: string) => this.backgroundPerformances.stop(segmentId)
  runPerformanceTerminalState = (apply: (signal: AbortSignal) => Promise<void>, signal?: AbortSignal) =>
    runPerformanceTerminalState(this.state, apply, signal)

  bindEventListeners = () => this.modeInput.bindEventListeners()
  setBlurAutoDisable = (enabled: boolean) => this.modeInput.setBlurAutoDisable(enabled)
  isBlurAutoDisableEnabled = () => this.modeInput.isBlurAutoDisableEnabled

  setLoadingStrategy = (strategy: AuthoredLoadingStrategy, installOnly = false) =>
    this.state.preloader.setLoadingStrategy(strategy, installOnly)

  /**
   * Reads the cursor and the frames at the moment of the call. Recording and recalling both go
   * through here, so that they build the key in the same way.
   */
  private visitKey(questionId: string): string {
    return visitKey(this.state.mainList.cursor, this.state.frames.all, questionId)
  }
}
