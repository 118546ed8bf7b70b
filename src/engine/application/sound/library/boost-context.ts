import { sleep } from '@engine/base/signals'
import { log } from '../log'

/** Long enough to bridge the gap between two pieces of music. */
export const HTML5_BOOST_IDLE_SUSPEND_MS = 10_000
/** Before the first click a browser leaves `resume` unanswered; a seek must not wait for that. */
const LONGEST_WAKE_MS = 1000

type Suspendable = Pick<AudioContext, 'state' | 'resume' | 'suspend'>

/** The audio context that amplifies streams above 100 %. It is made on first use and sleeps while none plays. */
export class BoostContext<Context extends Suspendable> {
  private context?: Context
  private readonly activePlayers = new Set<object>()
  private suspendTimer?: ReturnType<typeof setTimeout>
  private suspending?: Promise<void>
  private resuming?: Promise<void>

  constructor(private readonly createContext: () => Context) {}

  get(): Context {
    this.context ??= this.createContext()
    return this.context
  }

  async prepare(): Promise<void> {
    const waiting = new AbortController()
    await Promise.race([this.resume(), sleep(LONGEST_WAKE_MS, waiting.signal)])
    waiting.abort()
    // The start that asked may have been called off meanwhile.
    this.scheduleSuspend()
  }

  markPlaying(player: object): void {
    this.activePlayers.add(player)
    this.cancelSuspend()
  }

  markIdle(player: object): void {
    this.activePlayers.delete(player)
    this.scheduleSuspend()
  }

  /** A resume that the browser held back is only answered when it is asked again during a press. */
  unlock(): void {
    if (this.resuming) this.context?.resume().catch(() => {})
  }

  private async resume(): Promise<void> {
    this.cancelSuspend()
    await this.suspending
    if (!this.context || this.context.state === 'running') return
    this.resuming ??= this.context
      .resume()
      .catch((error: unknown) => log.warn('[音频系统] 无法唤醒 HTML5 作者增益上下文', error))
      .finally(() => {
        this.resuming = undefined
      })
    await this.resuming
  }

  private scheduleSuspend(): void {
    const { context } = this
    if (!context || this.activePlayers.size > 0 || this.suspendTimer || this.suspending) return
    this.suspendTimer = setTimeout(() => {
      this.suspendTimer = undefined
      this.suspending = context
        .suspend()
        .catch(() => {})
        .finally(() => {
          this.suspending = undefined
          if (this.activePlayers.size > 0) void this.resume()
        })
    }, HTML5_BOOST_IDLE_SUSPEND_MS)
  }

  private cancelSuspend(): void {
    clearTimeout(this.suspendTimer)
    this.suspendTimer = undefined
  }
}
