/*
 * Runs a segment as one script operation, in one of four ways: played live, applied at once as its
 * end state, shown as a studio preview, or handed to the scripting system as a background loop.
 * `run` and `replay` choose the way, and all but the loop go through `perform`, which creates the
 * run, records it as active and ends it. The active run and the preview request in the data decide
 * how the node answers questions about skipping and seeking, so those answers change while it
 * runs.
 */
import { unlessFailing } from '@engine/base/errors'
import { nonNegativeNumberOr } from '@engine/base/numbers'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import {
  type OPCompletion,
  type OPNode,
  OPType,
  type PerformanceSegmentData,
  type PerformanceSegmentNode,
  type PerformanceTextState,
  type PreloadResource,
} from '@engine/types/operation'
import { OPCamera } from '../operations/camera/camera'
import { segmentContentId, unlistedSegmentNodeId } from '../operations/content-ids'
import { markRead, wasReadBefore } from '../operations/dialogue/read-marks'
import { OPNodeBase } from '../operations/node-base'
import { createBackgroundStarter } from './background/starter'
import { collapseShownParagraphGroups } from './planning/paragraph-groups'
import { buildPerformanceTerminalSteps } from './planning/terminal-steps'
import { playLive } from './playing/live-run'
import { type PerformanceRunPhase, PerformanceSegmentRun } from './playing/segment-run'
import { applyTerminalSteps, textStateAfterSteps } from './playing/terminal-state'
import { SegmentContent } from './segment-content'

/** What the authoring studio asks to see: the stage held at a moment, or the segment played from there. */
interface PerformancePreviewRequest {
  mode: 'freeze' | 'play'
  time: number
}

/** A stretch of a chapter whose operations play on one timeline, without the player. */
export class OPPerformanceSegment extends OPNodeBase<PerformanceSegmentData> implements PerformanceSegmentNode {
  readonly isPerformanceSegment = true

  // Truly private: what a run leaves behind must stay out of the signature of a node that holds this one.
  readonly #content: SegmentContent
  /**
   * Empty until the runtime names the node. Until then `getContentNodeId` falls back to an id made
   * from the segment's own.
   */
  #contentNodeId = ''
  #endTextState: PerformanceTextState | undefined
  /**
   * Present only while `perform` is at work.
   */
  #active: { run: PerformanceSegmentRun; isPreview: boolean } | undefined

  constructor(data: PerformanceSegmentData) {
    super(OPType.OP_PerformanceSegment, data)
    this.#content = new SegmentContent(data)
  }

  async run(engine: QEVEngine): Promise<void> {
    // Has to come before the request is taken. A requested preview makes `runsInBackground` false,
    // and once the request is deleted, a looping segment would start its loop instead of the
    // preview.
    if (this.runsInBackground) return this.startBackground(engine)
    const preview = this.takePreviewRequest()
    if (preview) return this.preview(engine, preview)
    await this.perform(engine, 'running', async (run) => {
      this.beginLive(run)
      // A run that does not report success leaves the segment unread, so skip mode cannot pass
      // over it next time.
      if (await playLive(run)) markRead(engine, this.getReadId())
    })
  }

  override runImmediately(engine: QEVEngine): OPCompletion {
    return this.replay(engine, { showsLastLine: false })
  }

  runImmediatelyAsLastDialogue(engine: QEVEngine): OPCompletion {
    return this.replay(engine, { showsLastLine: true })
  }

  override skip(engine: QEVEngine): OPCompletion {
    return this.replay(engine, { showsLastLine: true, isLive: true })
  }

  override isSkippable(engine: QEVEngine): boolean {
    return !this.runsInBackground && !this.isPreviewing && !this.data.forceWatch && this.wasReadBefore(engine)
  }

  /**
   * A background loop is neither skippable nor a reason to leave skip mode. Other segments break
   * it when they are unread, previewed or marked `forceWatch`.
   */
  override shouldBreakSkipMode(engine: QEVEngine): boolean {
    return !this.runsInBackground && !this.isSkippable(engine)
  }

  /**
   * A run in the phase `frozen` is still active, but does not stand in the way of a seek.
   */
  override blocksIncrementalSeek(): boolean {
    return this.#active !== undefined && this.#active.run.phase !== 'frozen'
  }

  override requiresSceneMaterialization(engine: QEVEngine): boolean {
    return !this.runsInBackground && this.someChild((node) => node.requiresSceneMaterialization(engine))
  }

  override requiresCharacterMaterialization(engine: QEVEngine): boolean {
    return !this.runsInBackground && this.someChild((node) => node.requiresCharacterMaterialization(engine))
  }

  override getPreloadURIs(): string[] {
    return this.#content.getPreloadURIs()
  }

  override getPreloadResources(engine: QEVEngine): PreloadResource[] {
    return this.#content.getPreloadResources(engine)
  }

  override getCameraValues() {
    return this.#content.runnableNodes().flatMap((node) => node.getCameraValues())
  }

  /**
   * The ids of the children depend on this one, so both change together.
   */
  setContentNodeId(id: string): void {
    this.#contentNodeId = id
    this.#content.renameChildren(id)
  }

  getContentNodeId(): string {
    return this.#contentNodeId || unlistedSegmentNodeId(this.data.id)
  }

  /** Holds a digest of the texts, so that a segment whose lines have changed counts as unread. */
  getReadId(): string {
    return segmentContentId(this.getContentNodeId(), this.data.id, this.#content.textDigest)
  }

  /**
   * The answer for a loop is not cached, since the same node can be previewed and then has a text
   * state of its own.
   */
  endTextState(): PerformanceTextState {
    if (this.runsInBackground) return 'none'
    this.#endTextState ??= textStateAfterSteps(buildPerformanceTerminalSteps(this.#content.plans), this.#content)
    return this.#endTextState
  }

  /**
   * The request in the data counts until it is taken, the flag of the active run while the preview
   * plays.
   */
  private get isPreviewing(): boolean {
    return this.data.previewMode !== undefined || this.#active?.isPreview === true
  }

  private get runsInBackground(): boolean {
    return this.data.backgroundLoop === true && !this.isPreviewing
  }

  private someChild(test: (node: OPNode) => boolean): boolean {
    return this.#content.runnableNodes().some(test)
  }

  /**
   * Anything but a clear `true` counts as unread, so when the lookup fails the segment is played
   * rather than skipped.
   */
  private wasReadBefore(engine: QEVEngine): boolean {
    return unlessFailing(() => wasReadBefore(engine, this.getReadId())) === true
  }

  private startBackground(engine: QEVEngine): void {
    const scripting = engine.getSubSystem(QEVEngineSubSystem.ScriptingSystem)
    if (scripting.getRunSignal().aborted) return
    this.nameChildren()
    // A seek may hold the starter back until its end. The cameras are bound here, when the script
    // reaches the segment, not when the loop begins.
    for (const node of this.#content.runnableNodes()) if (node instanceof OPCamera) node.bindCharacters(engine)
    scripting.startBackgroundPerformance(createBackgroundStarter(engine, this.#content))
  }

  /** Puts the stage and the text into the state that playing would have left. `isLive`: the player sees it happen. */
  private async replay(
    engine: QEVEngine,
    { showsLastLine, isLive = false }: { showsLastLine: boolean; isLive?: boolean },
  ): Promise<void> {
    if (this.runsInBackground) return this.startBackground(engine)
    // Called only to clear the request, which would otherwise turn a later `run` into a preview.
    this.takePreviewRequest()
    await this.perform(engine, 'terminal', async (run) => {
      const { plans, durationMs } = this.#content
      // A live skip shows the timeline at its end, holds the game and announces the segment.
      // Otherwise only the input is locked.
      if (isLive) {
        run.standAt(durationMs)
        run.holdGame()
        run.announce()
      } else run.lockInput()
      const steps = buildPerformanceTerminalSteps(plans)
      // The paragraph groups are collapsed only if the page is what remains to be seen. In other
      // cases every step is applied as planned.
      const showsPage = showsLastLine && this.endTextState() === 'paragraph'
      const shown = showsPage ? collapseShownParagraphGroups(steps, this.#content).steps : steps
      await applyTerminalSteps(run, shown, { showsLastLine, isSkipped: isLive })
    })
  }

  private async perform(
    engine: QEVEngine,
    phase: PerformanceRunPhase,
    work: (run: PerformanceSegmentRun) => Promise<void>,
    isPreview = false,
  ): Promise<void> {
    const run = new PerformanceSegmentRun(engine, this.#content, phase)
    if (run.runSignal.aborted) return
    this.nameChildren()
    this.#active = { run, isPreview }
    try {
      await work(run)
    } finally {
      run.end()
      // Another run may have taken the place meanwhile, and its entry has to survive the end of
      // this one.
      if (this.#active?.run === run) this.#active = undefined
    }
  }

  /** Only the authoring studio asks for one, so the player does not fetch the code. */
  private async preview(engine: QEVEngine, { mode, time }: PerformancePreviewRequest): Promise<void> {
    if (mode === 'play') {
      const { preparePlayingPreview } = await import('./preview/picture')
      return this.perform(
        engine,
        'running',
        async (run) => {
          this.beginLive(run)
          // From time 0 there is no earlier picture to prepare.
          await playLive(run, time > 0 ? () => preparePlayingPreview(run, time) : undefined)
        },
        true,
      )
    }
    const { FrozenPreview } = await import('./preview/frozen-preview')
    let isFinished = false
    await this.perform(
      engine,
      'terminal',
      async (run) => {
        const frozen = new FrozenPreview(run, time)
        // Lets the studio move the held moment within this run, without starting another.
        this.beginLive(run, (wanted) => frozen.scrubTo(wanted))
        isFinished = await frozen.play(
          () => !run.scripting.isCurrentCallerInSeek() || run.scripting.isLastDialogueSourceForSeek(this),
        )
      },
      true,
    )
    // Asked only after `perform` has cleared the active run: during the preview `runsInBackground`
    // is false, and the loop would never start.
    if (isFinished && this.runsInBackground) this.startBackground(engine)
  }

  /**
   * The skip check is passed as a function, so it is made when an interruption comes and not at
   * the start of the run.
   */
  private beginLive(run: PerformanceSegmentRun, scrubFrozen?: (time: number) => boolean): void {
    run.holdGame()
    run.takeClock()
    run.announce(scrubFrozen)
    run.listenForInterruptions(() => this.isSkippable(run.engine))
  }

  /** The runtime names the nodes of its lists. A segment that was run outside any still needs ids for its lines. */
  private nameChildren(): void {
    if (!this.#contentNodeId) this.#content.renameChildren(this.getContentNodeId())
  }

  /**
   * Works once: both fields are read and then deleted, even if the mode is unknown. In a segment
   * of 1000 ms, a time of 1500 becomes 1000, and a negative or missing one becomes 0.
   */
  private takePreviewRequest(): PerformancePreviewRequest | undefined {
    const { previewMode: mode, previewSeekTime } = this.data
    delete this.data.previewMode
    delete this.data.previewSeekTime
    if (mode !== 'freeze' && mode !== 'play') return undefined
    return { mode, time: Math.min(nonNegativeNumberOr(previewSeekTime, 0), this.#content.durationMs) }
  }
}
