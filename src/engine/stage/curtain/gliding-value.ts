import { createTween, type TweenGroup } from '@engine/base/tweens'

/** What a value needs of the layer whose frames move it. */
export interface GlideHost {
  tweenGroup: TweenGroup
  onRenderFault(listener: (fault: unknown) => void): () => void
  onChange(): void
}

/** A number that moves linearly to a target. It starts at 0, and a newer move takes over from where it stands. */
export class GlidingValue {
  private readonly state = { value: 0 }
  private glide?: { target: number; stop(): void }

  constructor(private readonly host: GlideHost) {}

  get value(): number {
    return this.state.value
  }

  set(value: number): void {
    this.glide?.stop()
    this.state.value = value
    this.host.onChange()
  }

  /** Resolves on arrival or when another move takes over, and rejects with a fault of the layer. */
  async moveTo(target: number, durationMs: number): Promise<void> {
    if (!(durationMs > 0)) return this.set(target)
    this.glide?.stop()
    const { tweenGroup, onRenderFault, onChange } = this.host
    return new Promise((resolve, reject) => {
      let stopWatchingFaults: (() => void) | undefined
      const tween = createTween(this.state, tweenGroup)
        .to({ value: target }, durationMs)
        .onUpdate(onChange)
        .onComplete(() => this.finish())
      const stop = () => {
        this.glide = undefined
        stopWatchingFaults?.()
        tween.stop()
        resolve()
      }
      this.glide = { target, stop }
      tween.start()
      stopWatchingFaults = onRenderFault((fault) => {
        reject(fault)
        stop()
      })
    })
  }

  /** Jumps to the end of a running move. */
  finish(): void {
    if (this.glide) this.set(this.glide.target)
  }
}
