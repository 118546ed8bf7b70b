import { attachFilter } from '@engine/application/render/filter-list'
import { attempt } from '@engine/base/errors'
import { createLogger } from '@engine/base/log'
import type { CameraState } from '@engine/types/camera'
import type { LensEffectEntry } from '@engine/types/lens'
import { Container, Sprite, Texture } from 'pixi.js'
import { destroyLensFilter } from './mounted-effect'

const log = createLogger('[LensEffectSubsystem]')

/** Compiling one effect blocks the page for several frames, so the line on screen gets some in between. */
const WARM_UP_PAUSE_MS = 100
const SAMPLE_SIZE = 4

/** Tries out effects that will soon be needed, one at a time: their programs compile and their files load. */
export class LensWarmUp {
  private readonly queue: { entry: LensEffectEntry; camera: CameraState }[] = []
  private readonly drawn = new Set<LensEffectEntry>()
  private timer?: ReturnType<typeof setTimeout>

  constructor(private readonly drawUnseen: (object: Container) => void) {}

  add(entries: readonly LensEffectEntry[], camera: CameraState): void {
    for (const entry of entries) {
      // With other values, an effect that has files may need another of them.
      const isReady = this.drawn.has(entry) && !entry.whenLoaded
      if (!isReady && entry.isActive(camera)) this.queue.push({ entry, camera })
    }
    this.schedule()
  }

  cancel(): void {
    this.queue.length = 0
    clearTimeout(this.timer)
    this.timer = undefined
  }

  private schedule(): void {
    if (this.queue.length > 0) this.timer ??= setTimeout(this.warmNext, WARM_UP_PAUSE_MS)
  }

  private readonly warmNext = (): void => {
    this.timer = undefined
    const next = this.queue.shift()
    if (!next) return
    attempt(
      () => this.warm(next.entry, next.camera),
      (error) => log.warn(`预热镜头效果失败: ${next.entry.id}`, error),
    )
    this.schedule()
  }

  private warm(entry: LensEffectEntry, camera: CameraState): void {
    const root = new Container()
    const sample = root.addChild(new Sprite({ texture: Texture.WHITE, width: SAMPLE_SIZE, height: SAMPLE_SIZE }))
    const filter = entry.createFilter(sample)
    try {
      entry.applyParams(filter, camera)
      attachFilter(sample, filter)
      if (!this.drawn.has(entry)) this.drawUnseen(root)
      this.drawn.add(entry)
    } finally {
      root.destroy({ children: true })
      destroyLensFilter(entry, filter)
    }
  }
}
