import { attempt } from '@engine/base/errors'
import { isNonNegative } from '@engine/base/numbers'
import { sleep } from '@engine/base/signals'
import { QEVEngineSubSystem } from '@engine/types/engine'
import { hasTextOnScreen, waitForAdvance } from '../end-wait'
import { log } from '../log'
import { collapseShownParagraphGroups } from '../planning/paragraph-groups'
import { buildPerformanceTerminalSteps } from '../planning/terminal-steps'
import type { PerformanceSegmentRun } from '../playing/segment-run'
import { applyTerminalSteps, textStateAfterSteps } from '../playing/terminal-state'
import { isRunning } from './moment'
import { buildPreviewPicture, type PreviewPicture } from './picture'

/** The next preview usually follows at once, and must not let a sound through in between. */
const SILENCE_LINGER_MS = 300

/** Holds the stage at one moment of a segment until the player goes on. */
export class FrozenPreview {
  private picture: PreviewPicture | undefined
  private releaseSilence: (options?: { lingerMs?: number }) => void = () => {}

  constructor(
    private readonly run: PerformanceSegmentRun,
    private time: number,
  ) {}

  /** Returns whether the rest of the segment was applied. `showsLastLine` is asked once the player has gone on. */
  async play(showsLastLine: () => boolean): Promise<boolean> {
    const { run } = this
    this.standAt(this.time)
    this.holdSilence()
    run.onEnd(() => this.releaseSilence({ lingerMs: SILENCE_LINGER_MS }))
    const picture = await buildPreviewPicture(run, { time: this.time, inclusive: true })
    this.picture = picture
    if (!run.isInterrupted && !run.runSignal.aborted) await this.hold()
    if (run.runSignal.aborted) return false
    await picture.preroll.settle({ waitsForFrames: true })
    picture.preroll.release()
    if (run.isInterrupted) return false
    this.releaseSilence()
    await this.applyRest(picture, showsLastLine())
    return !run.isInterrupted
  }

  /** Moves the held picture. False when it cannot show that time without being built anew. */
  scrubTo(wanted: number): boolean {
    const { run, picture } = this
    if (run.phase !== 'frozen' || run.isInterrupted || run.runSignal.aborted || !isNonNegative(wanted)) return false
    const time = Math.round(wanted)
    if (time === this.time) return true
    if (this.crossesBoundary(time) || !picture?.preroll.moveTo(time)) return false
    this.standAt(time)
    return true
  }

  private async hold(): Promise<void> {
    const { run } = this
    const { engine, scripting, session } = run
    session?.notifyFrozen(this.time)
    run.releaseInput()
    run.enter('frozen')
    const released = new AbortController()
    // Text on screen takes the presses itself, and continues the script.
    if (!hasTextOnScreen(engine)) void this.continueOnAdvance(released.signal)
    const pause = () => scripting.pause()
    await (session ? session.allowPause(pause) : pause())
    released.abort()
    run.enter('terminal')
  }

  private async continueOnAdvance(released: AbortSignal): Promise<void> {
    const { engine, signal } = this.run
    await waitForAdvance(engine, released)
    await sleep(0)
    if (released.aborted || signal.aborted) return
    await engine.continue().catch((error: unknown) => log.warn('放开定格失败', error))
  }

  private async applyRest({ applied }: PreviewPicture, showsLastLine: boolean): Promise<void> {
    const { run } = this
    const { content } = run
    const steps = buildPerformanceTerminalSteps(content.plans, { executed: applied })
    const showsPage = showsLastLine && textStateAfterSteps(steps, content) === 'paragraph'
    const rest = showsPage ? collapseShownParagraphGroups(steps, content).steps : steps
    await applyTerminalSteps(run, rest, { showsLastLine })
  }

  private standAt(time: number): void {
    this.time = time
    const moment = { time, inclusive: true }
    const running = this.run.content.plans.filter((plan) => isRunning(plan, moment))
    this.run.standAt(
      time,
      running.map(({ index }) => index),
    )
  }

  private crossesBoundary(time: number): boolean {
    const [from, to] = [Math.min(time, this.time), Math.max(time, this.time)]
    return this.run.content.plans
      .flatMap(({ start, end, releaseAt, releases }) => [start, end, releaseAt, ...releases.map(({ time: at }) => at)])
      .some((boundary) => boundary > from && boundary <= to)
  }

  private holdSilence(): void {
    const sound = this.run.engine.getSubSystem(QEVEngineSubSystem.SoundSystem)
    attempt(
      () => {
        this.releaseSilence = sound.holdPreviewSilence()
      },
      (error) => log.warn('定格静音失败，定格中仍会出声', error),
    )
  }
}
