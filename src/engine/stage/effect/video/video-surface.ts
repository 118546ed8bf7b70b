import type { Size } from '@engine/base/coordinates'
import { formatVideoCameraTransform } from '@engine/content/stage/follow-camera'
import { normalizeVideoLayer, videoLayerFollowsCamera } from '@engine/content/stage/video-layer'
import type { MixVideoOptions, VideoCameraTransform, VideoLayer } from '@engine/types/effects'

const VIDEO_ELEMENT_CLASS_NAME = 'op-video-effect'

/** Among the game view's hosts: above the characters and below the curtain, or above all but the topmost UI. */
const Z_INDEX = { foreground: '30', overlay: '70' }

/** The page elements of one video: where they stand, how they blend and how they fade. They start out invisible. */
export class VideoSurface {
  readonly video = document.createElement('video')
  /** Screen blending lets the stage show through what is dark, so such a video fades by its brightness. */
  readonly isBlended: boolean
  private readonly root = document.createElement('div')
  private readonly layer: VideoLayer
  private readonly followsCamera: boolean

  constructor(id: string, options: MixVideoOptions, { width, height }: Size) {
    const { root, video } = this
    this.isBlended = options.mode !== 'normal'
    this.layer = normalizeVideoLayer(options.layer)
    this.followsCamera = videoLayerFollowsCamera(this.layer, options.cameraBound === true)

    const box = { position: 'absolute', left: '0', top: '0', width: `${width}px`, height: `${height}px` }
    Object.assign(root.style, box, { pointerEvents: 'none', overflow: 'hidden', opacity: '0' })
    Object.assign(root.dataset, { videoId: id, videoLayer: this.layer })
    Object.assign(video.style, box, {
      objectFit: 'cover',
      opacity: `${options.alpha ?? 1}`,
      transformOrigin: '50% 50%',
    })
    if (this.isBlended) video.style.mixBlendMode = 'screen'
    video.className = VIDEO_ELEMENT_CLASS_NAME
    video.loop = options.loop ?? true
    video.playsInline = true
    video.preload = 'auto'
    root.append(video)
  }

  mount(gameView: HTMLElement): void {
    const { root, layer } = this
    if (layer === 'background') {
      const host = gameView.querySelector('.layer-container.scene') ?? gameView
      host.append(root)
      return
    }
    root.style.zIndex = Z_INDEX[layer]
    // With a z-index the root stacks as a unit, and the video inside would blend with nothing.
    if (this.isBlended) root.style.mixBlendMode = 'screen'
    gameView.append(root)
  }

  setCameraTransform(transform: VideoCameraTransform): void {
    if (this.followsCamera) this.video.style.transform = formatVideoCameraTransform(transform)
  }

  reveal(fadeInMs: number): void {
    if (fadeInMs <= 0 || this.isBlended) this.root.style.opacity = '1'
    if (fadeInMs <= 0) return
    if (this.isBlended) this.video.style.filter = 'brightness(0)'
    // A transition starts from the last computed style; reading the layout computes it.
    void this.video.offsetWidth
    this.fadeTo(1, fadeInMs)
  }

  fadeTo(level: 0 | 1, durationMs: number): void {
    if (this.isBlended) {
      this.video.style.transition = `filter ${durationMs}ms linear`
      this.video.style.filter = `brightness(${level})`
    } else {
      this.root.style.transition = `opacity ${durationMs}ms linear`
      this.root.style.opacity = `${level}`
    }
  }

  remove(): void {
    const { video } = this
    // A video keeps its decoder and its download until it loads again without a source.
    video.pause()
    video.removeAttribute('src')
    video.load()
    this.root.remove()
  }
}
