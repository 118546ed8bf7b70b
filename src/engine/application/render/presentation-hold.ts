import { attempt } from '@engine/base/errors'
import { createLogger } from '@engine/base/log'
import { sleep } from '@engine/base/signals'
import type { QEVEngine } from '@engine/types/engine'
import type { PresentationHoldApi, PresentationParticipant, PresentationRelease } from '@engine/types/render'
import { DomPresentationFreezer } from './dom-presentation-freezer'

const log = createLogger('[Engine]')

/** A forgotten hold must not leave the game looking dead. */
const PRESENTATION_HOLD_MAX_MS = 10_000
/** A hidden page presents no frames at all. */
const PRESENTATION_COMMIT_WAIT_MS = 250

interface PresentationHoldOptions {
  layers(): readonly (PresentationParticipant | null | undefined)[]
  isDestroyed(): boolean
  maxHoldMs?: number
  commitWaitMs?: number
}

interface Hold {
  timer: ReturnType<typeof setTimeout>
}

/** Freezes the whole picture while everything beneath it goes on. Holds do not nest: a new one takes over. */
export class EnginePresentationHold implements PresentationHoldApi {
  private current: Hold | undefined

  constructor(private readonly options: PresentationHoldOptions) {}

  isHeld(): boolean {
    return this.current !== undefined
  }

  hold(): PresentationRelease {
    if (this.options.isDestroyed()) return async () => {}
    const previous = this.current
    clearTimeout(previous?.timer)
    const hold: Hold = {
      timer: setTimeout(() => {
        log.warn('暂停出画超过上限，自动恢复出画')
        void this.release(hold)
      }, this.options.maxHoldMs ?? PRESENTATION_HOLD_MAX_MS),
    }
    this.current = hold
    if (!previous) this.notify(true)
    return () => this.release(hold)
  }

  /** Ends the hold without telling anyone. */
  dispose(): void {
    clearTimeout(this.current?.timer)
    this.current = undefined
  }

  private async release(hold: Hold): Promise<void> {
    if (this.current !== hold) return
    this.dispose()
    if (this.options.isDestroyed()) return
    this.notify(false)
    await this.waitForPresentedFrame()
  }

  private notify(held: boolean): void {
    for (const participant of this.options.layers()) {
      attempt(
        () => participant?.onPresentationHoldChanged(held),
        (error) => log.warn('通知渲染层暂停出画失败（忽略）', error),
      )
    }
  }

  private async waitForPresentedFrame(): Promise<void> {
    const limit = new AbortController()
    await Promise.race([
      Promise.allSettled(this.options.layers().map(async (participant) => participant?.waitForRenderCommit())),
      sleep(this.options.commitWaitMs ?? PRESENTATION_COMMIT_WAIT_MS, limit.signal),
    ])
    limit.abort()
  }
}

/** The hold over an engine's six render layers and the UI layers of its game view. */
export function createPresentationHold(engine: QEVEngine): PresentationHoldApi {
  const freezer = new DomPresentationFreezer(() => engine.findRootContainerElement())
  const hold = new EnginePresentationHold({
    layers: () => [...engine.getRenderLayers(), freezer],
    isDestroyed: () => engine.isDestroyed(),
  })
  return {
    isHeld: () => hold.isHeld(),
    hold: () => hold.hold(),
    dispose() {
      hold.dispose()
      freezer.dispose()
    },
  }
}
