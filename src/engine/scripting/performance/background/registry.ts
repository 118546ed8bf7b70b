import { type EventSource, listenTo } from '@engine/base/event-emitter'
import type {
  BackgroundPerformance,
  BackgroundPerformanceStarter,
  ScriptingEvents,
  ScriptingSystemApi,
} from '@engine/types/scripting'
import { log } from '../log'

type SeekSource = EventSource<ScriptingEvents> &
  Pick<ScriptingSystemApi, 'hasActiveSeekBoundary' | 'getActiveSeekPurpose' | 'getRunSignal'>

/** The loops that play behind the story, one for each segment id. A seek ends them and starts them anew at its end. */
export class BackgroundPerformanceRegistry {
  private readonly running = new Map<string, { starter: BackgroundPerformanceStarter; loop: BackgroundPerformance }>()
  /** Present during a seek: what plays once it has ended. */
  private pending: Map<string, BackgroundPerformanceStarter> | undefined
  /** A new loop begins only after the stops of the old one. */
  private readonly settling = new Map<string, Promise<void>>()

  constructor(private readonly scripting: SeekSource) {
    const onPlayerSeek = (event: 'seek-start' | 'seek-end' | 'seek-abort', react: () => void) =>
      listenTo(scripting, event, () => {
        // A segment that is applied at once is no seek of the player's.
        if (scripting.getActiveSeekPurpose() !== 'performance-terminal') react()
      })
    onPlayerSeek('seek-start', () => this.holdForSeek())
    onPlayerSeek('seek-end', () => this.resumeAfterSeek())
    onPlayerSeek('seek-abort', () => {
      this.pending = undefined
    })
  }

  start(starter: BackgroundPerformanceStarter): void {
    if (!starter.id) return
    const isSeeking =
      this.scripting.hasActiveSeekBoundary() && this.scripting.getActiveSeekPurpose() !== 'performance-terminal'
    if (isSeeking) this.pending ??= new Map()
    if (this.pending) this.pending.set(starter.id, starter)
    else this.startNow(starter)
  }

  /** Without an id, stops every loop. Settles once what they leave on stage stands. */
  async stop(segmentId?: string): Promise<void> {
    const wanted = segmentId?.trim()
    const isWanted = (id: string) => !wanted || id === wanted
    const waiting = [...(this.pending?.values() ?? [])].filter(({ id }) => isWanted(id))
    for (const { id } of waiting) this.pending?.delete(id)
    for (const id of [...this.running.keys()].filter(isWanted)) this.stopRunning(id, { settle: true })
    await Promise.all([...this.settling].filter(([id]) => isWanted(id)).map(([, stop]) => stop))
    // Played, the loop would have run between its start and this stop.
    for (const starter of waiting) await starter.applyEndState()
  }

  runningIds(): string[] {
    return [...this.running.keys()]
  }

  pendingIds(): string[] {
    return [...(this.pending?.keys() ?? [])]
  }

  private startNow(starter: BackgroundPerformanceStarter): void {
    if (this.scripting.getRunSignal().aborted) return
    const { id } = starter
    this.stopRunning(id, { settle: false })
    const loop = starter.start(this.settling.get(id))
    const entry = { starter, loop }
    this.running.set(id, entry)
    void loop.done.then(() => {
      if (this.running.get(id) === entry) this.running.delete(id)
    })
  }

  private stopRunning(id: string, options: { settle: boolean }): void {
    const entry = this.running.get(id)
    if (!entry) return
    this.running.delete(id)
    this.track(id, entry.loop.stop(options))
  }

  private track(id: string, stop: Promise<void>): void {
    const joined = Promise.all([this.settling.get(id), stop])
      .catch((error: unknown) => log.warn(`停止后台演出 ${id} 失败`, error))
      .then(() => {
        if (this.settling.get(id) === joined) this.settling.delete(id)
      })
    this.settling.set(id, joined)
  }

  private holdForSeek(): void {
    this.pending ??= new Map()
    for (const [id, { starter, loop }] of [...this.running]) {
      if (!this.pending.has(id)) this.pending.set(id, starter)
      this.running.delete(id)
      // The seek is about to open its transactions, and what is settled has to go into them.
      this.track(
        id,
        Promise.resolve().then(() => loop.stop({ settle: true })),
      )
    }
  }

  private resumeAfterSeek(): void {
    const starters = [...(this.pending?.values() ?? [])]
    this.pending = undefined
    for (const starter of starters) this.startNow(starter)
  }
}
