/*
 * Follows the script runtime's events and turns them into chapter, choice and counter reports. The
 * cursor gives the chapter of the main list, the execution frames give chapters running below it,
 * and the innermost one that isn't excluded is the current chapter. Nearly every response first
 * asks whether a seek is under way, since a replay passes through story that nobody plays now.
 * StoryProgress then decides whether an id is new on this device. The player's place goes to the
 * session on a short delay and again at intervals.
 */
import { attempt, unlessFailing } from '@engine/base/errors'
import type { EventSource, Subscription } from '@engine/base/event-emitter'
import { isFiniteNumber } from '@engine/base/numbers'
import { isRecord } from '@engine/base/records'
import { isFilledText } from '@engine/content/members'
import type { ArchiveEvents } from '@engine/types/archive'
import { isPerformanceSegmentNode } from '@engine/types/operation'
import type { ScriptingEvents, ScriptingSystemApi } from '@engine/types/scripting'
import { type GameStatsCounters, isIntegerInRange, MAX_CHOICE_OPTION } from './events'
import { type ChapterSpan, chapterAt, chapterSpans, type HostChapter } from './host-chapters'
import { isGameStatsId } from './identifiers'
import { log } from './log'
import { type ProgressKind, StoryProgress } from './progress'
import type { GameStatsSession } from './session'
import { type GameStatsStorage, guardGameStatsStorage } from './storage'
import type { GameStatsTransport } from './transport'

/** Subscribing again under the same key replaces the earlier subscription. */
const TRACKER_SUBSCRIPTION_KEY = 'wistral-game-stats-story-tracker'
/**
 * Cues within a segment can change without a cursor move, so the place is also read at intervals.
 */
const POSITION_REFRESH_MS = 30_000

/** What the tracker asks of the script runtime. */
type TrackedScript = Pick<
  ScriptingSystemApi,
  | 'on'
  | 'off'
  | 'getCurrentCursorIndex'
  | 'getRuntimeExecutionContext'
  | 'isInSeek'
  | 'getActiveSeekPurpose'
  | 'getCurrentRunningNode'
  | 'getActivePerformanceSegment'
  | 'isExternalPlaybackSuspended'
  | 'isScriptLockedAutoMode'
>

export interface StoryTrackerOptions {
  scripting?: TrackedScript
  archive?: Pick<EventSource<ArchiveEvents>, 'on' | 'off'>
  hostChapters: readonly HostChapter[]
  chapterRangeEnd?: number
  excludedChapterIds?: readonly string[]
  /**
   * When it throws or returns no filled text, the id is used as it is.
   */
  resolveChapterId?(chapterId: string): string
  session: Pick<GameStatsSession, 'bumpCounter' | 'setLastPosition'>
  transport: Pick<GameStatsTransport, 'enqueue'>
  storage: GameStatsStorage
  now(): number
  document?: Document
  window?: Pick<Window, 'addEventListener' | 'removeEventListener'>
}

/** Reports how far players come, once for each chapter and choice. What is only replayed does not count. */
export class StoryTracker {
  private readonly spans: readonly ChapterSpan[]
  /**
   * Holds resolved ids, since the ids checked against it are resolved as well.
   */
  private readonly excluded: ReadonlySet<string>
  private readonly progress: StoryProgress
  /** Ends the listening to the page. */
  private readonly disposal = new AbortController()
  private readonly subscriptions: (() => void)[] = []
  private readonly positionRefresh: ReturnType<typeof setInterval>
  /**
   * Set while a reading of the place is pending.
   */
  private positionTimer?: ReturnType<typeof setTimeout>

  /**
   * Last known position in the main list. It follows seeks too, unlike playedTo.
   */
  private cursor: number
  /** Ids of the chapters that run below the main list, innermost first. Undefined once they may have changed. */
  private frameChapters?: readonly string[]
  /** What the runtime last said, for when it cannot be asked. */
  private knownFrameChapters: readonly string[] = []
  private isSeeking = false
  /** Where the last step of playing ended; a step from there past a chapter's end has completed it. */
  private playedTo?: number
  /**
   * Chapter at the last look, so that moves within one chapter stop early.
   */
  private followedChapter?: string
  private isAuto = false
  private isSkipping = false
  /** Saves and deletions of this turn, of which a moved slot sends one each. */
  private archiveChanges?: ('saved' | 'deleted')[]

  constructor(private readonly options: StoryTrackerOptions) {
    const { hostChapters, chapterRangeEnd, excludedChapterIds = [] } = options
    this.spans = chapterSpans(hostChapters, chapterRangeEnd, (id) => this.resolveChapterId(id))
    this.excluded = new Set(excludedChapterIds.map((id) => this.resolveChapterId(id)))
    // The delayed write runs through writeProgress, so a failure in the timer is logged and not
    // thrown.
    this.progress = new StoryProgress(guardGameStatsStorage(options.storage), () => this.writeProgress())
    this.cursor = this.ask((scripting) => scripting.getCurrentCursorIndex()) ?? 0

    // Comes before the subscriptions, so that the first event already meets the stored marks and
    // reports nothing again.
    guard('读取去重记录', () => this.progress.merge())
    this.subscribeToScript()
    this.subscribeToSaves()
    guard('注册页面监听', () => this.listenToPage())
    this.positionRefresh = setInterval(() => guard('刷新位置', () => this.recordPosition()), POSITION_REFRESH_MS)
  }

  /** A chapter that ran through a closure, outside the main list, has returned. */
  notifyChapterReturned(chapterId: string): void {
    guard('动态章节返回', () => {
      if (!this.isDisposed && !this.isInSeek()) this.complete(this.resolveChapterId(chapterId))
    })
  }

  dispose(): void {
    if (this.isDisposed) return
    clearInterval(this.positionRefresh)
    clearTimeout(this.positionTimer)
    for (const unsubscribe of this.subscriptions) unsubscribe()
    guard('移除页面监听', () => this.disposal.abort())
    // Also cancels the delayed write. Marks younger than the write delay are stored here and would
    // otherwise be lost.
    this.writeProgress()
  }

  private get isDisposed(): boolean {
    return this.disposal.signal.aborted
  }

  private subscribeToScript(): void {
    const { scripting } = this.options
    this.subscribe<ScriptingEvents>(scripting, {
      'run-start': () => this.beginRun(),
      'seek-start': () => {
        if (!this.isTerminalSeek()) this.isSeeking = true
      },
      'seek-end': () => {
        if (this.isTerminalSeek()) return
        this.isSeeking = false
        // Moves during the seek reported nothing, so the place where it ended is taken up now.
        this.refresh()
      },
      'seek-abort': () => {
        if (this.isTerminalSeek()) return
        this.isSeeking = false
        // Where playing stands is unclear after an abort, so the next move completes no chapter
        // and only sets a new starting point.
        this.playedTo = undefined
      },
      cursorChange: (index) => this.moveTo(index),
      runtimeContextChange: (context) => this.changeContext(context),
      chapterEnd: () => {
        if (this.isInSeek()) return
        this.frameChapters = undefined
        const [inner] = this.chaptersBelow()
        // A chapter below the main list ends before the one that contains it, so the innermost
        // wins. An excluded one is picked as well, but complete then reports nothing.
        const ended = inner ?? chapterAt(this.spans, this.cursor)?.id
        if (ended) this.complete(ended)
      },
      branchChoiceSelected: (choice) => this.choose(choice),
      autoMode: (on) => this.followMode('isAuto', on, 'autos'),
      skipMode: (on) => this.followMode('isSkipping', on, 'skips'),
    })
  }

  private subscribeToSaves(): void {
    this.subscribe<ArchiveEvents>(this.options.archive, {
      saved: () => this.noteArchiveChange('saved'),
      deleted: () => this.noteArchiveChange('deleted'),
      loaded: () => this.options.session.bumpCounter('loads'),
    })
  }

  /**
   * Attaches a guarded response to each named event and keeps the matching unsubscribe for
   * dispose. Without a source nothing is attached.
   */
  private subscribe<Events>(
    source: Pick<EventSource<Events>, 'on' | 'off'> | undefined,
    responses: { [Name in keyof Events]?: (payload: Events[Name]) => unknown },
  ): void {
    const listen = <Name extends keyof Events>(
      name: Name,
      respond: ((payload: Events[Name]) => unknown) | undefined,
    ) => {
      if (!source || !respond) return
      const subscription: Subscription<Events[Name]> = {
        key: TRACKER_SUBSCRIPTION_KEY,
        // The disposed check covers events that still arrive after an unsubscribe has failed.
        callback: (payload) => guard(String(name), () => void (this.isDisposed || respond(payload))),
      }
      guard(`订阅 ${String(name)}`, () => void source.on(name, subscription))
      this.subscriptions.push(() =>
        guard(`退订 ${String(name)}`, () => void source.off(name, TRACKER_SUBSCRIPTION_KEY)),
      )
    }
    for (const name in responses) listen(name, responses[name])
  }

  private listenToPage(): void {
    const { window, document } = this.options
    const { signal } = this.disposal
    window?.addEventListener('pagehide', () => this.writeProgress(), { signal })
    // A hidden page may be closed without another event, so the marks are written at each hiding.
    document?.addEventListener('visibilitychange', () => document.hidden && this.writeProgress(), { signal })
  }

  /** Returns the runtime's answer, or undefined when the runtime throws. */
  private ask<Answer>(query: (scripting: TrackedScript) => Answer): Answer | undefined {
    const { scripting } = this.options
    // Without a runtime the answer is undefined as well, so every caller needs a meaning for it.
    return scripting && unlessFailing(() => query(scripting))
  }

  private resolveChapterId(id: string): string {
    const resolved = unlessFailing(() => this.options.resolveChapterId?.(id))
    return isFilledText(resolved) ? resolved : id
  }

  private isInSeek(): boolean {
    // Either sign is enough: the flag follows the seek events, while the runtime may know of a
    // seek whose events didn't reach the tracker.
    return this.isSeeking || this.ask((scripting) => scripting.isInSeek()) === true
  }

  /** A performance segment applies its end through a seek of its own, in the middle of playing. */
  private isTerminalSeek(): boolean {
    return this.ask((scripting) => scripting.getActiveSeekPurpose()) === 'performance-terminal'
  }

  private moveTo(index: unknown): void {
    if (!isFiniteNumber(index)) return
    this.cursor = index
    if (this.isInSeek()) return
    const left = this.playedTo === undefined ? undefined : chapterAt(this.spans, this.playedTo)
    // With a from 0 to 100, a step from 99 to 100 or to 180 completes a; a step back to 50
    // doesn't. The check must precede the update of playedTo, or the chapter left would be
    // unknown.
    if (left && index >= left.end) this.complete(left.id)
    this.playedTo = index
    this.follow()
    this.schedulePosition()
  }

  private changeContext(context: unknown): void {
    if (!isRecord(context)) return
    // Reading the frames is costly, and a replay changes them at every step.
    this.frameChapters = undefined
    // The cached frames are dropped even during a seek, so the first look afterwards reads them
    // anew.
    if (this.isInSeek()) return
    this.follow()
    this.schedulePosition()
  }

  private beginRun(): void {
    // A load turns both modes off without saying so.
    this.isAuto = false
    this.isSkipping = false
    if (!this.isInSeek()) this.refresh()
  }

  /**
   * Takes up the runtime's position without treating the way there as played. After a seek from 50
   * to 150, playedTo is 150, so the next step doesn't complete the chapter that ends at 100.
   */
  private refresh(): void {
    this.cursor = this.ask((scripting) => scripting.getCurrentCursorIndex()) ?? this.cursor
    this.frameChapters = undefined
    this.playedTo = this.cursor
    this.follow()
    this.schedulePosition()
  }

  /** The chapters that run below the main list, innermost first. */
  private chaptersBelow(): readonly string[] {
    // Read once and kept until a context change, chapter end or refresh clears it.
    this.frameChapters ??= this.readFrameChapters()
    return this.frameChapters
  }

  private readFrameChapters(): readonly string[] {
    const frames = this.ask((scripting) => scripting.getRuntimeExecutionContext().frames)
    if (!frames) return this.knownFrameChapters
    const ids = frames.flatMap((frame) => (frame.kind === 'fragment' && frame.chapterId ? [frame.chapterId] : []))
    // Frames come outermost first. The reversal works on the new array from flatMap and leaves the
    // runtime's frames as they are.
    this.knownFrameChapters = ids.reverse().map((id) => this.resolveChapterId(id))
    return this.knownFrameChapters
  }

  private currentChapter(): string | undefined {
    const isCounted = (id: string) => !this.excluded.has(id)
    const host = chapterAt(this.spans, this.cursor)?.id
    // An excluded chapter gives way to the next one outwards and at last to the host chapter; if
    // that is excluded too, there is no current chapter.
    return this.chaptersBelow().find(isCounted) ?? (host && isCounted(host) ? host : undefined)
  }

  private follow(): void {
    const chapter = this.currentChapter()
    if (chapter === this.followedChapter) return
    this.followedChapter = chapter
    if (chapter) this.enter(chapter)
  }

  private enter(chapterId: string): void {
    if (!this.isNew('entered', chapterId)) return
    this.options.transport.enqueue({ type: 'chapter_enter', t: this.options.now(), chapterId })
  }

  private complete(chapterId: string): void {
    // Makes sure an entry is reported before the completion, even for a chapter that was never
    // followed; if it was entered before, this does nothing.
    this.enter(chapterId)
    if (!this.isNew('completed', chapterId)) return
    this.options.transport.enqueue({ type: 'chapter_complete', t: this.options.now(), chapterId })
  }

  private isNew(kind: ProgressKind, id: string): boolean {
    // mark comes last because it records the id: an invalid or excluded id must not reach the
    // stored lists.
    return isGameStatsId(id) && !this.excluded.has(id) && this.progress.mark(kind, id)
  }

  private choose(choice: unknown): void {
    if (!isRecord(choice) || choice.internal === true || this.isInSeek()) return
    const { branchId, index } = choice
    if (!isGameStatsId(branchId) || !isIntegerInRange(index, MAX_CHOICE_OPTION)) return
    // Comes after the checks, so a refused choice leaves the branch open. The branch alone is
    // marked, so a later different option there isn't reported.
    if (!this.progress.mark('chosen', branchId)) return
    this.options.transport.enqueue({ type: 'choice', t: this.options.now(), branchId, option: index })
  }

  /** An overlay that suspends playback switches both modes off and on again by itself. */
  private followMode(mode: 'isAuto' | 'isSkipping', on: unknown, counter: keyof GameStatsCounters): void {
    // Returns before the remembered mode is touched, so the overlay's off and on leaves no trace
    // and isn't counted as a new switch.
    if (this.ask((scripting) => scripting.isExternalPlaybackSuspended())) return
    const wasOn = this[mode]
    // Updated before the seek check, so that a mode switched during a seek is known afterwards,
    // though not counted.
    this[mode] = on === true
    if (wasOn || on !== true || this.isInSeek()) return
    // When the script locks auto mode, switching it on isn't the player's doing; skip has no such
    // check.
    if (mode === 'isAuto' && this.ask((scripting) => scripting.isScriptLockedAutoMode())) return
    this.options.session.bumpCounter(counter)
  }

  /** A moved slot sends two changes at once, and is no save. */
  private noteArchiveChange(change: 'saved' | 'deleted'): void {
    if (this.archiveChanges) {
      this.archiveChanges.push(change)
      return
    }
    const changes = [change]
    this.archiveChanges = changes
    // The microtask runs after the current synchronous code, when both changes of a move are in
    // the list. A lone 'saved' has length 1 and counts; 'saved' with 'deleted' has length 2 and
    // doesn't.
    queueMicrotask(() =>
      guard('统计存档次数', () => {
        this.archiveChanges = undefined
        if (!this.isDisposed && changes.length === 1 && change === 'saved') this.options.session.bumpCounter('saves')
      }),
    )
  }

  private schedulePosition(): void {
    // Many moves in one turn share a single timer, and the runtime is asked for its node only
    // after the current work is done.
    this.positionTimer ??= setTimeout(() => {
      this.positionTimer = undefined
      guard('记录位置', () => this.recordPosition())
    }, 0)
  }

  private recordPosition(): void {
    if (this.isDisposed || this.isInSeek()) return
    const chapterId = this.currentChapter()
    // Outside any counted chapter the session keeps the last place it was given.
    if (!chapterId) return
    const node = this.ask((scripting) => scripting.getCurrentRunningNode())
    const { fragmentId, blockId } = node?.blockSource ?? {}
    const playing = isPerformanceSegmentNode(node) ? this.playingBlockOf(node.data.id) : undefined
    this.options.session.setLastPosition({ chapterId, fragmentId, blockId: playing ?? blockId })
  }

  /** Of a segment's blocks, the one that began last. */
  private playingBlockOf(segmentId: string): string | undefined {
    const segment = this.ask((scripting) => scripting.getActivePerformanceSegment())
    // The ids must match, or a cue of another segment would be paired with this node. Without an
    // active cue the result is undefined and the node's own block is used.
    return segment?.id === segmentId ? segment.activeCueBlockIds().findLast(isFilledText) : undefined
  }

  /**
   * Shared by the delayed write, both page events and dispose; writing without new marks only
   * cancels the timer.
   */
  private writeProgress(): void {
    guard('保存去重记录', () => this.progress.write())
  }
}

/**
 * Keeps a failing step from reaching the runtime or page that called it; the failure goes to the
 * debug log with the step's name.
 */
function guard(step: string, run: () => void): void {
  attempt(run, (error) => log.debug(`剧情追踪（${step}）失败`, error))
}
