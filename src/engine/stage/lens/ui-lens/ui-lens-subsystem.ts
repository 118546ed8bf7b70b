/*
 * Holds the latest camera, size and target element and brings them together in `sync`, which every
 * change ends in. The filter is made once there is a target, a camera that wants the lens and the
 * fetched class; until then the arrival of the code triggers another `sync`. Once made, the filter
 * stays through off periods and goes with its element.
 */
import type { Size } from '@engine/base/coordinates'
import { hasLensValues } from '@engine/content/stage/camera'
import type { CameraState } from '@engine/types/camera'
import type { SnapshotBusApi, UILensApi } from '@engine/types/stage'
import type { FrameSource } from '../filter-clock'
import { LensCode } from '../lens-code'
import type { UILensFilter } from './ui-lens-filter'

interface UILensOptions {
  bus: Pick<SnapshotBusApi, 'get' | 'subscribe'>
  frames: FrameSource
  size: Size
}

/** Follows the camera for the lens over the UI, whose code it fetches when a game first turns that lens on. */
export class UILensEffectSubsystem implements UILensApi {
  private size: Size
  private camera: CameraState
  private target?: HTMLElement
  private filter?: UILensFilter
  private FilterClass?: typeof UILensFilter
  private readonly code = new LensCode({
    fetch: async () => (await import('./ui-lens-filter')).UILensFilter,
    onArrival: (FilterClass) => {
      this.FilterClass = FilterClass
      this.sync()
    },
    failureMessage: '界面镜头效果加载失败',
  })
  private unsubscribe?: () => void

  constructor(private readonly options: UILensOptions) {
    this.size = options.size
    this.camera = options.bus.get().camera
  }

  initialize(): void {
    const { bus } = this.options
    this.unsubscribe = bus.subscribe(({ camera }) => this.setCamera(camera))
    // Catches a camera published between construction and the subscription.
    this.setCamera(bus.get().camera)
  }

  destroy(): void {
    this.unsubscribe?.()
    // Without a target `sync` does nothing, so code that arrives after this builds no filter.
    this.attachTarget(undefined)
  }

  attachTarget(element: HTMLElement | undefined): void {
    if (element === this.target) return
    this.filter?.destroy()
    this.filter = undefined
    this.target = element
    this.sync()
  }

  setSize(width: number, height: number): void {
    // Written as a negation so that NaN is refused as well.
    if (!(width > 0 && height > 0)) return
    this.size = { width, height }
    this.sync()
  }

  private setCamera(camera: CameraState): void {
    if (camera === this.camera) return
    this.camera = camera
    this.sync()
  }

  private sync(): void {
    if (!this.target) return
    if (!this.filter && this.camera.uiEffects === true && hasLensValues(this.camera)) {
      if (this.FilterClass) this.filter = new this.FilterClass(this.target, this.options.frames)
      else this.code.request()
    }
    // Also called when the lens is off, since this is how an existing filter learns to clear
    // itself.
    this.filter?.show(this.camera, this.size)
  }
}
