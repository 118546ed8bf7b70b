import { resolveBuiltinTransitionRuleUrl } from '@engine/application/assets/builtin-transition-rules'
import type { Size } from '@engine/base/coordinates'
import { attempt } from '@engine/base/errors'
import { releaseCanvas } from '@engine/base/images'
import { createLogger } from '@engine/base/log'
import { positiveOr } from '@engine/base/numbers'
import { sleep, untilAborted } from '@engine/base/signals'
import { TweenGroup, tweenNow } from '@engine/base/tweens'
import { isAdvancedSceneTransitionMode } from '@engine/stage/transition/request'
import { tweenProgress } from '@engine/stage/transition/tween-progress'
import type { AdvancedSceneTransitionMode, SceneTransitionMode, SceneTransitionOptions } from '@engine/types/scene'
import { type AlbumPictures, composePictures } from './compositor'
import { captureCGAlbumFrame, isCGAlbumCanvasReadable, type ReadableImages } from './frame-capture'
import { loadCGAlbumRuleImage, waitForImages, withReadableImages } from './image-loading'
import { RevealStage } from './reveal-stage'

const log = createLogger('[gallery]')

const HIGHEST_PIXEL_RATIO = 2
const LONGEST_SIDE_PX = 2048

export interface CGAlbumTransitionRequest {
  /** Holds both frames; the canvas that shows the transition is laid over it. */
  host: HTMLElement
  from: HTMLElement
  to: HTMLElement
  mode: SceneTransitionMode
  durationMs: number
  options?: SceneTransitionOptions
  resolveAssetUrl(path: string): string
}

export interface CGAlbumPlayback {
  /** Never rejects. The last picture stays until `dispose`, so that the album can show its new frame beneath it. */
  finished: Promise<void>
  /** Ends the transition at once and gives the page back as it was. May be called without its object. */
  dispose: () => void
}

export function playCGAlbumTransition(request: CGAlbumTransitionRequest): CGAlbumPlayback {
  const { host, mode, durationMs } = request
  const { width, height } = host.getBoundingClientRect()
  if (width > 0 && height > 0 && durationMs > 0 && mode !== 'cut') {
    return new AlbumPlayback(request, pictureSize(width, height))
  }
  const over = new AbortController()
  return { finished: sleep(mode === 'cut' ? 0 : durationMs, over.signal), dispose: () => over.abort() }
}

function pictureSize(width: number, height: number): Size {
  const ratio = Math.min(
    positiveOr(window.devicePixelRatio, 1),
    HIGHEST_PIXEL_RATIO,
    LONGEST_SIDE_PX / Math.max(width, height),
  )
  return { width: Math.max(1, Math.round(width * ratio)), height: Math.max(1, Math.round(height * ratio)) }
}

/** Each failure ends in a simpler way to show the change: a reveal, a crossfade, at last a fade of the frames. */
class AlbumPlayback implements CGAlbumPlayback {
  readonly finished: Promise<void>
  private readonly over = new AbortController()
  private readonly tweens = new TweenGroup()
  private readonly canvases: HTMLCanvasElement[] = []
  private readonly frames: readonly HTMLElement[]
  private readonly visibilities: readonly string[]
  private readonly opacities: readonly string[]
  private stage?: RevealStage
  private hasFadedFrames = false

  constructor(
    private readonly request: CGAlbumTransitionRequest,
    private readonly size: Size,
  ) {
    this.frames = [request.from, request.to]
    this.visibilities = this.frames.map(({ style }) => style.visibility)
    this.opacities = this.frames.map(({ style }) => style.opacity)
    this.finished = untilAborted(this.play(), this.over.signal)
  }

  readonly dispose = (): void => {
    if (this.isOver) return
    this.over.abort()
    this.endAnimation()
    this.restoreVisibility()
    if (this.hasFadedFrames) this.restoreOpacity()
    for (const canvas of this.canvases) {
      canvas.remove()
      releaseCanvas(canvas)
    }
  }

  private get isOver(): boolean {
    return this.over.signal.aborted
  }

  private async play(): Promise<void> {
    try {
      await this.showPictures()
    } catch (error) {
      if (this.isOver) return
      log.warn('图集快照不可用，回退到淡化', error)
      this.endAnimation()
      for (const canvas of this.canvases) canvas.remove()
      await this.fadeFrames()
    }
  }

  private async showPictures(): Promise<void> {
    const { mode } = this.request
    await waitForImages(this.images())
    if (this.isOver) return
    const pictures = this.capture()
    // The stage fades to white with a cover; here the compositor does it, like the fade to black.
    if (!isAdvancedSceneTransitionMode(mode) || mode === 'fade-to-white') return this.compose(mode, pictures)
    const readable = await this.makeReadable(pictures)
    if (this.isOver || (readable && (await this.reveal(mode, readable)))) return
    await this.compose('crossfade', pictures)
  }

  private images(): HTMLImageElement[] {
    return this.frames.flatMap((frame) => [...frame.querySelectorAll('img')])
  }

  private capture(images?: ReadableImages): AlbumPictures {
    const capture = (frame: HTMLElement) => {
      const canvas = captureCGAlbumFrame(frame, this.size.width, this.size.height, images)
      this.canvases.push(canvas)
      return canvas
    }
    return { from: capture(this.request.from), to: capture(this.request.to) }
  }

  /** A canvas that holds an image of another origin can be drawn, but not uploaded to the graphics card. */
  private async makeReadable(pictures: AlbumPictures): Promise<AlbumPictures | undefined> {
    const areReadable = ({ from, to }: AlbumPictures) => [from, to].every(isCGAlbumCanvasReadable)
    if (areReadable(pictures)) return pictures
    try {
      const repaired = await withReadableImages(this.images(), this.over.signal, (images) =>
        this.isOver ? undefined : this.capture(images),
      )
      return repaired && areReadable(repaired) ? repaired : undefined
    } catch {
      return undefined
    }
  }

  /** False when the graphics card cannot do it. */
  private async reveal(mode: AdvancedSceneTransitionMode, pictures: AlbumPictures): Promise<boolean> {
    const { host, durationMs: duration, options } = this.request
    const rule = mode === 'rule' ? await this.loadRule() : undefined
    if (this.isOver) return true
    try {
      const stage = new RevealStage(host, pictures)
      this.stage = stage
      this.cover(stage.canvas, mode)
      await this.animate(
        () => stage.play({ mode, duration, options, rule, tweenGroup: this.tweens }),
        (isFirst) => (isFirst ? stage.renderFirst() : stage.render()),
      )
      if (!this.isOver) stage.render()
      return true
    } catch {
      this.endAnimation()
      return this.isOver
    }
  }

  private async loadRule(): Promise<HTMLImageElement | undefined> {
    const uri = this.request.options?.rule_uri
    if (!uri) return undefined
    const address = resolveBuiltinTransitionRuleUrl(uri) ?? this.request.resolveAssetUrl(uri)
    return loadCGAlbumRuleImage(address, this.over.signal)
  }

  private async compose(mode: SceneTransitionMode, pictures: AlbumPictures): Promise<void> {
    const { canvas, show } = composePictures(mode, pictures)
    this.canvases.push(canvas)
    this.request.host.append(canvas)
    this.cover(canvas, mode)
    await this.animate(() => this.progress(show))
  }

  private async fadeFrames(): Promise<void> {
    const { from, to } = this.request
    this.hasFadedFrames = true
    this.restoreVisibility()
    to.style.opacity = '1'
    await this.animate(() =>
      this.progress((progress) => {
        from.style.opacity = String(1 - progress)
      }),
    )
  }

  /** To be called in the turn that first draws the canvas, so that no frame shows neither or both. */
  private cover(canvas: HTMLCanvasElement, mode: SceneTransitionMode): void {
    canvas.setAttribute('data-cg-album-transition-canvas', mode)
    Object.assign(canvas.style, {
      position: 'absolute',
      inset: '0',
      width: '100%',
      height: '100%',
      zIndex: '3',
      pointerEvents: 'none',
    })
    for (const { style } of this.frames) style.visibility = 'hidden'
  }

  private progress(show: (progress: number) => void): Promise<void> {
    return tweenProgress({ duration: this.request.durationMs, tweenGroup: this.tweens }, show)
  }

  /**
   * Lets the page's frames advance what `start` plays until it is over. A frame that fails ends it. Time stands still
   * until the first frame, because preparing the graphics card may take longer than the whole transition.
   */
  private async animate(start: () => Promise<void>, draw?: (isFirst: boolean) => void): Promise<void> {
    const playing = start()
    const startMs = tweenNow()
    draw?.(true)
    let request = 0
    let lostMs: number | undefined
    const failure = new Promise<never>((_, reject) => {
      const step = (now: number) => {
        request = requestAnimationFrame(step)
        lostMs ??= now - startMs
        const tweenMs = now - lostMs
        attempt(() => {
          this.tweens.update(tweenMs)
          draw?.(false)
        }, reject)
      }
      request = requestAnimationFrame(step)
    })
    try {
      await Promise.race([playing, failure])
    } finally {
      cancelAnimationFrame(request)
    }
  }

  /** Settled, not dropped: whoever waits for a tween can then clean up. */
  private endAnimation(): void {
    this.tweens.settleAll(() => {})
    const stage = this.stage
    this.stage = undefined
    attempt(
      () => stage?.destroy(),
      (error) => log.warn('图集转场画布释放失败', error),
    )
  }

  private restoreVisibility(): void {
    for (const [index, { style }] of this.frames.entries()) style.visibility = this.visibilities[index] ?? ''
  }

  private restoreOpacity(): void {
    for (const [index, frame] of this.frames.entries()) {
      // The album has made the incoming frame its current one meanwhile, and opaque.
      if (frame === this.request.to && frame.dataset.cgFrame === 'current') continue
      frame.style.opacity = this.opacities[index] ?? ''
    }
  }
}
