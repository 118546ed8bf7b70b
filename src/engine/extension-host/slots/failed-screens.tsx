/*
 * Asks the player whether to try again when system screens could not be opened, and gives the
 * waiting callers the answer. A caller waits in `offerRetry`, which puts an entry into a shared
 * store and opens a modal view unless one is active. The card reads the list live from that store,
 * so a failure that arrives while it is shown joins the same question. One answer goes to all the
 * entries; each caller then takes out its own, and the one that empties the list closes the view.
 */
import { createDeferred } from '@engine/base/deferred'
import { errorMessage } from '@engine/base/errors'
import { castDraft, ReactiveStore, type ReadableStore, useStore } from '@engine/base/reactive-store'
import { onAbort } from '@engine/base/signals'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import { INTERNAL_SYSTEM_SLOTS, type InternalSystemSlot } from '@engine/types/system-slots'
import type { UIRenderResult } from '@engine/types/ui'
import { Card, CardButton } from '@engine/ui/built-in/card'
import { UIBase } from '@engine/ui/ui-base'
import { useEffect } from 'react'
import './failed-screens.css'

interface ScreenFailure {
  slot: InternalSystemSlot
  error: unknown
  /** The game can go on without the screen. */
  isOptional: boolean
}

interface WaitingScreen extends ScreenFailure {
  answer(retry: boolean): void
}

interface FailedScreensState {
  waiting: readonly WaitingScreen[]
}

/** Shows the player which screens could not be opened. They share one question, since they mostly fail together. */
export class FailedScreens {
  private readonly store = new ReactiveStore<FailedScreensState>({ waiting: [] })
  private view: FailedScreensView | undefined

  constructor(private readonly engine: QEVEngine) {}

  /** True to open the screen once more; false when the player does without it, or the game that needed it has ended. */
  async offerRetry(failure: ScreenFailure, signal: AbortSignal | undefined): Promise<boolean> {
    const { promise, resolve } = createDeferred<boolean>()
    const screen = { ...failure, answer: resolve }
    // An abort counts as a refusal, so the entry leaves the list even if the player never answers.
    const stopListening = onAbort(signal, () => resolve(false))
    this.setWaiting([...this.store.state.waiting, screen])
    this.show()
    const retry = await promise
    stopListening()
    // Compared by identity, because the same slot may wait twice and just this call's entry may
    // go.
    this.setWaiting(this.store.state.waiting.filter((other) => other !== screen))
    // When two entries are answered together, the first caller still finds one left; the second
    // finds none and closes the view.
    if (this.store.state.waiting.length === 0 && this.view?.isActive()) this.view.close()
    return retry
  }

  private show(): void {
    if (this.view?.isActive()) return
    this.view = new FailedScreensView(this.store)
    const ui = this.engine.getSubSystem(QEVEngineSubSystem.UISystem)
    void ui.openModal(this.view, { archiveSnapshotExclude: true })
  }

  private setWaiting(waiting: readonly WaitingScreen[]): void {
    this.store.update((draft) => {
      draft.waiting = castDraft(waiting)
    })
  }
}

class FailedScreensView extends UIBase<ReadableStore<FailedScreensState>> {
  render(): UIRenderResult<FailedScreensProps> {
    return { component: FailedScreensCard, props: { store: this.data, answer: (retry) => this.answer(retry) } }
  }

  /**
   * Escape is refused while a listed screen is essential. Otherwise the callers are answered
   * before the view closes.
   */
  override requestEscapeClose(): boolean {
    const canLeave = isOptional(this.data.getState())
    if (canLeave) this.answer(false)
    return canLeave
  }

  /** Loading a save closes every modal. */
  onClose(): void {
    // Without this, callers would go on waiting for a view that is gone. When `offerRetry` closes
    // the view, the list is already empty and nobody is answered twice.
    this.answer(false)
  }

  private answer(retry: boolean): void {
    for (const screen of this.data.getState().waiting) screen.answer(retry)
  }
}

interface FailedScreensProps {
  store: ReadableStore<FailedScreensState>
  answer(retry: boolean): void
}

function FailedScreensCard({ store, answer }: FailedScreensProps) {
  const waiting = useStore(store, (state) => state.waiting)
  const canLeave = useStore(store, isOptional)
  // The browser's return to the network acts like a press on the retry button.
  useEffect(() => {
    const retry = () => answer(true)
    addEventListener('online', retry)
    return () => removeEventListener('online', retry)
  }, [answer])

  return (
    <div className="failed-screens">
      <Card title="界面资源加载失败">
        <dl className="failed-screens-list">
          {waiting.map(({ slot, error }, position) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: a slot may wait twice, and the entries hold no state
            <div key={position}>
              <dt>{INTERNAL_SYSTEM_SLOTS[slot].label}</dt>
              <dd dir="auto">{errorMessage(error)}</dd>
            </div>
          ))}
        </dl>
        <CardButton onClick={() => answer(true)}>重试</CardButton>
        {canLeave && <CardButton onClick={() => answer(false)}>关闭</CardButton>}
      </Card>
    </div>
  )
}

/**
 * One essential entry decides for the whole list: settings (true) waiting with the title (false)
 * gives false, and the close button goes.
 */
function isOptional({ waiting }: FailedScreensState): boolean {
  return waiting.every((screen) => screen.isOptional)
}
