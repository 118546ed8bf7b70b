import { attempt } from '@engine/base/errors'
import { waitForPaint } from '@engine/base/paint'
import { DisplayRefreshOpacityTransition } from './opacity-transition'

/** A still of the old scene that lies over the live canvas and fades away. It removes itself from the page. */
export class SceneDisplayRefreshCrossfade {
  private readonly opacity: DisplayRefreshOpacityTransition
  private failure?: { error: unknown }
  private isDisposed = false
  /** The fade ended while the canvas beneath had no current picture to show in its place. */
  private removeWhenPublished = false
  private unavailableCanvasCover?: HTMLCanvasElement

  constructor(
    private readonly snapshot: HTMLCanvasElement,
    private readonly onDispose: () => void,
  ) {
    this.opacity = new DisplayRefreshOpacityTransition(snapshot, 1)
  }

  /** Rejects with the error given to `fail`, whether that comes before the call or during the fade. */
  async fadeOut(durationMs: number): Promise<void> {
    if (this.isDisposed) return
    if (!this.failure) await this.opacity.transitionTo(0, durationMs)
    if (this.failure) throw this.failure.error
    this.removeOnceUncovered()
  }

  setPaused(paused: boolean): void {
    this.opacity.setPaused(paused)
  }

  setPresentationSuppressed(suppressed: boolean): void {
    if (this.isDisposed) return
    this.opacity.setPresentationSuppressed(suppressed)
    if (!suppressed && this.removeWhenPublished) this.destroy()
  }

  isPresentationSuppressed(): boolean {
    return !this.isDisposed && this.opacity.isPresentationSuppressed()
  }

  /** Holds the fade and shows the old scene at full strength, so that a canvas without a context cannot be seen. */
  protectFromUnavailableCanvas(): void {
    if (!this.isLive()) return
    this.opacity.setPresentationSuppressed(true)
    if (this.unavailableCanvasCover?.isConnected) return
    attempt(() => {
      this.unavailableCanvasCover = coverWithCopy(this.snapshot)
    })
  }

  /** For when the canvas beneath has a new picture: the fade goes on once the page has painted that. */
  async publishAfterRenderCommit(isStillValid: () => boolean): Promise<boolean> {
    const mayPublish = () => this.isLive() && isStillValid()
    if (!mayPublish()) return false
    await waitForPaint(this.snapshot)
    if (!mayPublish()) return false
    this.unavailableCanvasCover?.remove()
    this.setPresentationSuppressed(false)
    return true
  }

  finishForSeek(): void {
    if (!this.isLive()) return
    this.opacity.finishActive()
    this.removeOnceUncovered()
  }

  /** The snapshot stays in the page until `destroy`: the canvas beneath draws no more. */
  fail(error: unknown): void {
    if (!this.isLive()) return
    this.failure = { error }
    this.opacity.rejectActive(error)
  }

  cancel(): void {
    if (this.isLive()) this.destroy()
  }

  destroy(): void {
    if (this.isDisposed) return
    this.isDisposed = true
    this.opacity.destroy()
    this.unavailableCanvasCover?.remove()
    this.snapshot.remove()
    this.onDispose()
  }

  private isLive(): boolean {
    return !this.isDisposed && !this.failure
  }

  private removeOnceUncovered(): void {
    if (this.isPresentationSuppressed()) this.removeWhenPublished = true
    else this.destroy()
  }
}

function coverWithCopy(snapshot: HTMLCanvasElement): HTMLCanvasElement | undefined {
  const cover = snapshot.cloneNode()
  if (!(cover instanceof HTMLCanvasElement)) return undefined
  const context = cover.getContext('2d')
  if (!context) return undefined
  Object.assign(cover.style, { opacity: '1', willChange: '' })
  context.drawImage(snapshot, 0, 0)
  snapshot.after(cover)
  return cover
}
