import type { FrameClock } from '@engine/application/render/frame-animation'
import type { PortraitCameraPatch } from '@engine/types/camera'
import type { CharacterFocusInput } from '@engine/types/stage'
import type { CharacterStage } from '../character-stage'

/**
 * Gathers focus values and the camera's step into one snapshot change. Browsers run microtasks between two frame
 * callbacks, so the animations cannot be gathered afterwards: they share one callback, through `clock`.
 */
export class FocusWriter {
  readonly clock: FrameClock
  private readonly inputs: CharacterFocusInput[] = []
  private cameraPatch?: PortraitCameraPatch
  private depth = 0
  private waiting = new Set<(nowMs: number) => void>()
  private due = new Set<(nowMs: number) => void>()
  private cancelFrame?: () => void

  constructor(private readonly stage: CharacterStage) {
    this.clock = {
      now: () => this.source.now(),
      isPaused: () => this.source.isPaused(),
      subscribe: (listener) => this.source.subscribe(listener),
      requestFrame: (callback) => this.requestFrame(callback),
    }
  }

  /** The director copies what it needs, so the caller may reuse the record on the next frame. */
  writeFocus(input: CharacterFocusInput): void {
    this.inputs.push(input)
    this.flush()
  }

  writeCamera(patch: PortraitCameraPatch): void {
    this.cameraPatch = patch
    this.flush()
  }

  batch<Result>(write: () => Result): Result {
    this.depth++
    try {
      return write()
    } finally {
      this.depth--
      this.flush()
    }
  }

  private get source(): FrameClock {
    return this.stage.engine.getPerformanceAnimationClock()
  }

  private requestFrame(callback: (nowMs: number) => void): () => void {
    this.waiting.add(callback)
    this.cancelFrame ??= this.source.requestFrame(this.onFrame)
    return () => {
      this.due.delete(callback)
      this.waiting.delete(callback)
      if (this.waiting.size > 0) return
      this.cancelFrame?.()
      this.cancelFrame = undefined
    }
  }

  private readonly onFrame = (nowMs: number): void => {
    this.cancelFrame = undefined
    const due = this.waiting
    this.waiting = this.due
    this.due = due
    this.batch(() => {
      for (const callback of due) callback(nowMs)
      due.clear()
    })
  }

  private flush(): void {
    const { inputs, cameraPatch } = this
    if (this.depth > 0 || (inputs.length === 0 && !cameraPatch)) return
    this.cameraPatch = undefined
    try {
      if (cameraPatch) this.stage.director.commitCharacterFocusAndPortraitCamera(inputs, cameraPatch)
      else this.stage.director.setCharacterFocusBatch(inputs)
    } finally {
      inputs.length = 0
    }
  }
}
