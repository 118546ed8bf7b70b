import { type Ticker, UPDATE_PRIORITY } from 'pixi.js'

/** Ahead of the other layers, whose sprites the tweens may move, yet after the before-render listeners. */
const TWEENING_UPDATE_PRIORITY = UPDATE_PRIORITY.NORMAL + 1

interface LayerPasses {
  advancesTweens: boolean
  /** Returns whether there is something to present in this frame. */
  update(delta: number): boolean
  commit(): void
}

/** A layer's place on the shared ticker. The priorities make all layers draw before any of them presents. */
export class LayerFrameLoop {
  private attached = false
  private updating = false
  private commitDue = false
  private detachAfterCommit = false

  constructor(
    readonly ticker: Ticker,
    private readonly passes: LayerPasses,
  ) {}

  setRunning(running: boolean): void {
    if (running) this.attach()
    else if (this.updating) this.detachAfterCommit = true
    else this.detach()
  }

  detach(): void {
    if (this.attached) {
      this.ticker.remove(this.runUpdate)
      this.ticker.remove(this.runCommit)
    }
    this.attached = false
    this.commitDue = false
    this.detachAfterCommit = false
  }

  private attach(): void {
    this.detachAfterCommit = false
    if (this.attached) return
    this.attached = true
    const updatePriority = this.passes.advancesTweens ? TWEENING_UPDATE_PRIORITY : UPDATE_PRIORITY.NORMAL
    this.ticker.add(this.runUpdate, undefined, updatePriority)
    this.ticker.add(this.runCommit, undefined, UPDATE_PRIORITY.LOW)
  }

  private readonly runUpdate = (ticker: Ticker): void => {
    this.updating = true
    try {
      this.commitDue = this.passes.update(ticker.deltaTime) && this.attached
    } finally {
      this.updating = false
    }
  }

  private readonly runCommit = (): void => {
    if (this.commitDue) {
      this.commitDue = false
      this.passes.commit()
    }
    if (this.detachAfterCommit) this.detach()
  }
}
