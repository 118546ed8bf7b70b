import type { EventSource } from '../base/event-emitter'
import type { SubSystem } from './engine'
import type { ControlNodeKind, DialogueNode, DialogueRestoreAnchor, OPNode, PreloadResource } from './operation'
import type { PerformanceStateSnapshot } from './performance'
import type { ChapterFlowState, ScheduleNodeData } from './schedule'
import type { SeekDeferredTransaction, SeekPurpose, SoundSeekReplayMode } from './seek'

/** Milliseconds, used when a mode is switched on without an interval. */
export const DEFAULT_AUTO_MODE_INTERVAL = 2000
export const DEFAULT_SKIP_MODE_INTERVAL = 50

/** Ties a saved cursor to an authored block, so that a save survives edits around that block. */
export interface CursorAnchor {
  fragmentId: string
  blockId: string
  opType: string
  /** Position among the frame's nodes of this block and type, from 0. */
  occurrence: number
  count: number
}

export interface FragmentRef {
  fragmentId: string
  /** Absent for a fragment of the project. */
  chapterId?: string
}

/** What the project has today for the places that a save names. It fails for what has gone. */
export interface SavedStory {
  /** Compiles the fragment under the same portrait performance state as when the save was made. */
  prepareFragment(saved: FragmentRef & Pick<FragmentFrame, 'portraitPerformance'>): Promise<readonly OPNode[]>
  loadChapter(chapterId: string): Promise<unknown>
  /** The schedule that a chapter with a fragment flow plays. */
  fragmentFlowOf(chapterId: string): Promise<ScheduleNodeData>
}

export interface StackFrame {
  kind: 'stack'
  /** Absent only in frames of older saves. */
  nodeKind?: ControlNodeKind
  id: string
  cursorIndex: number
  ifConditionResult?: boolean
  branchChoiceIndex?: number
  cursorAnchor?: CursorAnchor
}

export interface FragmentFrame extends FragmentRef {
  kind: 'fragment'
  id: string
  cursorIndex: number
  cursorAnchor?: CursorAnchor
  /** The portrait performance state in force when the fragment began. */
  portraitPerformance?: PerformanceStateSnapshot
}

export interface ScheduleFrame {
  kind: 'schedule'
  id: string
  phase: 'resolving' | 'preprocessing' | 'chapter'
  activeChapterId?: string
  lastCompletedChapterId?: string
  linearCursor: number
  /** Chapters completed under this frame. */
  cycle: number
  graphState?: ChapterFlowState
  /** The portrait performance state in force when the phase began. */
  portraitPerformance?: PerformanceStateSnapshot
}

/** One level of what runs below the main list. Chains of them are ordered outermost first. */
export type ScriptRuntimeFrame = StackFrame | FragmentFrame | ScheduleFrame

export interface RuntimeExecutionContext {
  readonly frames: ScriptRuntimeFrame[]
  readonly fragments: (FragmentFrame & { nodes: readonly OPNode[] })[]
}

export const SCRIPTING_ARCHIVE_SCHEMA_VERSION = 7

/** An option's index, a condition's result or an input's text. */
export type Decision = number | boolean | string

/** Finds a node of the main list again after an update of the game has moved it. */
export interface MainCursorAnchor {
  /** The saved index that it stands for. A save that has been given another one means that. */
  cursorIndex: number
  /** The node's type and the block that it was compiled from, if any. */
  origin: string
  /** Its place among the nodes of that origin. */
  occurrence: number
}

/** What is needed to restore the position at and below the main cursor. */
export interface SavedExecution {
  /** Older saves have only the index. */
  mainCursorAnchor?: MainCursorAnchor
  frames: ScriptRuntimeFrame[]
  /** The block of the paragraph that the player had come to, if a page was on screen. */
  paragraphBlockId?: string
  /** The choice that was waiting for the player. */
  pendingBranchDecisionId?: string
  /** Set when the main list was not the game's own but the one call of this fragment. */
  transferredFragment?: FragmentRef
  /** The decisions of every visit, by place. Older saves have only the history's last answers. */
  decisionVisits?: Record<string, Decision[]>
}

/** The runtime's part of a save. */
export interface ScriptingArchiveData extends SavedExecution {
  schemaVersion: typeof SCRIPTING_ARCHIVE_SCHEMA_VERSION
  /** The stack frames in the older form of the chain. */
  archivedStackChain: { id: string; cursorIndex: number }[]
}

export interface ScriptRunOptions {
  /** "navigation" when a run that seeks is given none. */
  seekPurpose?: SeekPurpose
  /** Lets the page breathe during a long replay. */
  yieldDuringSeek?: boolean
  /** Ends the run with the cursor at the target, without running the target node. */
  stopBeforeSeekTarget?: boolean
  soundSeekReplayMode?: SoundSeekReplayMode
  /** Called once, right after "run-start". */
  onRunStart?: () => void
  /** Called once, when the replay has been committed and the target is about to run live; at once without a replay. */
  onTargetReached?: () => void
}

export interface LoadingStrategy {
  mode: 'manual' | 'auto'
  /** Nodes to look ahead in "auto" mode. */
  lookahead: number
  execution: 'wait' | 'background'
  /** How long a wait may last before the loading screen shows. */
  delayMs: number
  /** Used by "manual" only. */
  resources: PreloadResource[]
}

/** A loading strategy as authored: anything unusable takes its default. */
export interface AuthoredLoadingStrategy {
  mode?: unknown
  lookahead?: unknown
  execution?: unknown
  delayMs?: unknown
  resources?: PreloadResource[]
}

/** A running performance segment's live description of itself. */
export interface PerformanceSegmentInfo {
  readonly id: string
  readonly name?: string
  readonly duration: number
  readonly paused: boolean
  time(): number
  /** Moves a frozen preview; false when that preview is over. */
  scrubFrozen(time: number): boolean
  activeCueBlockIds(): string[]
}

/** The notifications do nothing once the session is no longer current. */
export interface PerformanceSegmentSession {
  isCurrent(): boolean
  notifyPaused(paused: boolean): void
  notifyProgress(time: number): void
  notifyFrozen(time: number): void
  /** Runs the action with `pause` permitted, which a segment otherwise refuses. */
  allowPause<T>(action: () => T): T
  end(): void
}

/** A segment that loops behind the story. */
export interface BackgroundPerformance {
  /** Settles when the loop has ended by itself or was stopped. Never rejects. */
  readonly done: Promise<void>
  /** With `settle`, first applies the rest of the round at once. */
  stop(options: { settle: boolean }): Promise<void>
}

export interface BackgroundPerformanceStarter {
  /** The segment's. */
  readonly id: string
  /** The loop begins once `after`, the stop of an earlier one, has settled. */
  start(after: Promise<void> | undefined): BackgroundPerformance
  /** Leaves on stage what a whole round would. For a seek that passes over the loop's start and its stop. */
  applyEndState(): Promise<void>
}

export type PerformanceVariableSnapshot = Record<string, unknown>

export type ScriptingEvents = {
  'run-start': undefined
  /** Held back during a seek, except at its yields and its end. */
  cursorChange: number
  /** 0 to 100. */
  progressChange: number
  /** Carries the target; "seek-end" and "seek-abort" carry the cursor. */
  'seek-start': number
  /** Also sent, without a "seek-start", when a run reaches the end of its list. */
  'seek-end': number
  'seek-abort': number
  runtimeSafetyFault: Error
  chapterEnd: undefined
  branchChoiceSelected: { branchId: string; index: number; internal?: true }
  runtimeContextChange: RuntimeExecutionContext
  autoMode: boolean
  skipMode: boolean
  autoModeInterval: number
  skipModeInterval: number
  breakAutoMode: undefined
  breakSkipMode: undefined
  'external-playback-suspended': boolean
  stop: undefined
  'restart-suppressed': { startFromMenu: boolean }
  'performance-input-lock': boolean
  'performance-segment-start': { id: string }
  'performance-segment-end': { id: string }
  'performance-segment-pause': { id: string }
  'performance-segment-resume': { id: string }
  'performance-segment-progress': { id: string; time: number }
  'performance-segment-frozen': { id: string; time: number }
}

/** The main list, the run over it and the signals that end it. */
interface ScriptRunApi {
  /** Moves the key and mouse handlers to the current engine root element. */
  bindEventListeners(): void
  addOPNode(nodes: readonly OPNode[]): ScriptRunApi
  assignContentNodeId(node: OPNode, prefix: string, index: number): void
  clearNodes(): ScriptRunApi
  /** The main list itself, not a copy. */
  getNodes(): readonly OPNode[]
  /** True when the list ran to its end; false when refused, stopped or cancelled. */
  run(target?: number, options?: ScriptRunOptions): Promise<boolean>
  /**
   * Parks the calling node until `continue`, a seek, a stop or a reset. A node that has waited for something else before
   * names itself: a fragment may have covered it meanwhile.
   */
  pause(node?: OPNode): Promise<void>
  continue(): Promise<void>
  isRunning(): boolean
  getCurrentCursorIndex(): number
  getCurrentRunningNode(): OPNode | undefined
  getNearestDialogueNodeBeforeIndex(index: number): { index: number; node: DialogueNode | undefined }
  updateCurrentStackCursor(index: number): void
  getCurrentStackCursor(): number
  notifyChapterEnd(): void
  notifyBranchChoiceSelected(branchId: string, index: number, internal?: boolean): void
  /** Notes what the question came to at the place where the script stands, for a later load. */
  recordDecision(questionId: string, decision: Decision): void
  /** While a save is being loaded, returns what was noted at this visit. A caller that gets nothing records its own. */
  recallDecision(questionId: string): Decision | undefined

  /** Aborted by a reset, `destroy` and the safety breaker, but not by `stop`. Its identity names the run cycle. */
  getRunSignal(): AbortSignal
  /** Aborted by `stop`. */
  getStopSignal(): AbortSignal
  /** Aborts with the run signal or the stop signal, whichever comes first: what a waiting node listens to. */
  getRunOverSignal(): AbortSignal
  /** Throws when the signal is aborted or a newer run cycle has replaced it. */
  throwIfRunCycleStale(signal: AbortSignal): void
  /** Cancels the run cycle. Pass the returned signal to `softReset` once the stage is torn down. */
  beginSoftReset(): AbortSignal
  softReset(signal?: AbortSignal): Promise<void>
  /** Stops everything for a fault. Returns the first fault of this run cycle. */
  tripRuntimeSafetyFault(fault: Error, signal: AbortSignal): Error
}

export interface ScriptSeekApi {
  /** False means the caller has to reload to that index. */
  seekTo(index: number): boolean
  seekRuntimeFragment(index: number, fragment: FragmentRef): boolean
  /**
   * For a host that seeks backwards in fragments, which then begin again as the story stood when they were called.
   * That takes a copy of all variables at every call, so the games of players go without.
   */
  keepFragmentBeginnings(): void
  /** The main cursor is before the seek target. */
  isInSeek(): boolean
  /** `isInSeek`, or the running node is being replayed in a nested list. */
  isCurrentCallerInSeek(): boolean
  hasActiveSeekBoundary(): boolean
  getActiveSeekPurpose(): SeekPurpose | undefined
  getRunStartSeekPurpose(): SeekPurpose | undefined
  isRestoringSavedExecution(): boolean
  getLoadingProgress(): number
  isLastDialogueSourceForSeek(node: OPNode): boolean
  /** False when no seek is open: apply the change at once. The first transaction under a key stays. */
  registerSeekDeferredTransaction(key: string, transaction: SeekDeferredTransaction): boolean
}

/** What runs below the main list, and its record in a save. */
interface ScriptFramesApi {
  callFragment(
    fragmentId: string,
    nodes: readonly OPNode[],
    options?: { chapterId?: string; signal?: AbortSignal },
  ): Promise<void>
  /** Drops whatever runs and plays the fragment in its place. */
  unsafe_transferToFragment(
    fragmentId: string,
    nodes: readonly OPNode[],
    options?: { chapterId?: string },
  ): Promise<void>
  /** False outside any fragment. */
  requestCurrentFragmentReturn(): boolean
  /**
   * Runs one node of a list that a node keeps to itself. In a replay, the line at `lastDialogueIndex` stays on screen:
   * -1 means none, and only without an index does the seek target decide.
   */
  handleRunNode(
    list: readonly OPNode[],
    node: OPNode,
    index: number,
    replayed: boolean,
    lastDialogueIndex?: number,
    signal?: AbortSignal,
  ): Promise<void>
  withScheduleFrame(
    schedulerId: string,
    play: (frame: ScheduleFrame, restored: boolean) => Promise<void>,
  ): Promise<void>
  notifyScheduleProgress(): void
  /** Resolves when no fragment plays that was called from outside the story. */
  untilAsidesEnd(): Promise<void>
  /** Runs nodes live, outside the main list and the frames. */
  unsafeExecuteImmediately(nodes: OPNode | readonly OPNode[]): Promise<void>
  snapshotRuntimeFrames(): ScriptRuntimeFrame[]
  getRuntimeExecutionContext(): RuntimeExecutionContext
  onSave(): Promise<ScriptingArchiveData>
  /** Arms the restore that the next run carries out. `legacyDialogue` is the line on screen in the save. */
  onLoad(saved: unknown, legacyDialogue?: Partial<DialogueRestoreAnchor>): Promise<void>
}

/** Skip and auto mode. The runtime only decides and publishes them; the presenters run the timers. */
export interface ScriptModesApi {
  setSkipMode(on: boolean, intervalMs?: number): void
  setAutoMode(on: boolean, intervalMs?: number): void
  directlySetSkipMode(on: boolean, intervalMs?: number): void
  directlySetAutoMode(on: boolean, intervalMs?: number): void
  breakSkipMode(): void
  breakAutoMode(): void
  isInSkipMode(): boolean
  isInAutoMode(): boolean
  getAutoModeInterval(): number
  /** While suspended both modes count as off, without being forgotten. */
  setExternalPlaybackSuspended(suspended: boolean): void
  isExternalPlaybackSuspended(): boolean
  unsafe_setScriptLockedAutoMode(locked: boolean, allowInterrupt: boolean): void
  isScriptLockedAutoMode(): boolean
  canInterruptScriptAuto(): boolean
  shouldBlockUserAutoToggle(): boolean
  setBlurAutoDisable(enabled: boolean): void
  isBlurAutoDisableEnabled(): boolean
}

interface ScriptControlsApi {
  /** Resolves when the page is about to go, if it has to. */
  restart(startFromMenu?: boolean): Promise<void>
  stop(): void
  unsafe_jumpByCursorIndex(index: number): void
  /** A jump has moved the main cursor: whatever runs below the main list has to return. */
  hasPendingJump(): boolean
  unsafe_appendOPNodes(nodes: readonly OPNode[]): void
  unsafe_removeOPNodesFromTo(from: number, to: number | 'end'): void
  unsafe_removeOPNodesByCount(from: number, count: number): void
  getOPNodeIndexByUUID(uuid: string): number
  /** A replay installs only, so that a seek never waits for resources. */
  setLoadingStrategy(strategy: AuthoredLoadingStrategy, installOnly?: boolean): Promise<void>
}

interface ScriptPerformanceApi {
  /** Returns the release function, which acts once. */
  acquirePerformanceInputLock(): () => void
  isPerformanceInputLocked(): boolean
  resetPerformanceInputLock(): void
  beginPerformanceSegment(info: PerformanceSegmentInfo): PerformanceSegmentSession
  getActivePerformanceSegment(): PerformanceSegmentInfo | null
  endActivePerformanceSegment(): void
  /** A save taken during a segment stores these instead of the live variables. Returns the function that clears them. */
  setActivePerformanceVariableSnapshot(values: PerformanceVariableSnapshot): () => void
  getActivePerformanceVariableSnapshot(): PerformanceVariableSnapshot | null
  /** At once, or at the end of the running seek. Replaces a loop of the same id. */
  startBackgroundPerformance(starter: BackgroundPerformanceStarter): void
  /** Without an id, stops every loop. Settles once what they leave on stage stands. */
  stopBackgroundPerformances(segmentId?: string): Promise<void>
  /** Applies a segment's end state through the commit of a seek. */
  runPerformanceTerminalState(apply: (signal: AbortSignal) => Promise<void>, signal?: AbortSignal): Promise<void>
}

export interface ScriptingSystemApi
  extends SubSystem,
    EventSource<ScriptingEvents>,
    ScriptRunApi,
    ScriptSeekApi,
    ScriptFramesApi,
    ScriptModesApi,
    ScriptControlsApi,
    ScriptPerformanceApi {}
