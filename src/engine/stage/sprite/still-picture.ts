import { retainTextureResidency } from '@engine/application/assets/textures/texture-residency'
import { isUsableTexture } from '@engine/application/render/usable-texture'
import type { Size } from '@engine/base/coordinates'
import { portraitSequenceFrameIndex } from '@engine/content/portrait/sequence'
import type { SpriteSequenceOptions } from '@engine/types/sprite'
import { Container, Sprite, Texture } from 'pixi.js'
import { applyImageSampling, type SpriteImageSampling } from './image-sampling'

const NO_SIZE: Readonly<Size> = { width: 0, height: 0 }

interface Sequence extends SpriteSequenceOptions {
  textures: readonly Texture[]
  loop: boolean
  elapsedMs: number
  frameIndex: number
  /** Of every frame but the first, which is held as the picture's own texture. */
  releases: (() => void)[]
}

/** A texture or a frame sequence, kept resident for as long as it may be shown. */
export class StillPicture {
  /** Carries the transform, the filters and the ghosts; the sprite inside has only texture, anchor and tint. */
  readonly root = new Container()
  readonly sprite = this.root.addChild(new Sprite())
  private deferredTexture?: Texture
  private sequence?: Sequence
  private releaseTexture?: () => void

  constructor(private readonly sampling: SpriteImageSampling) {}

  get isLoaded(): boolean {
    return !this.deferredTexture && this.sprite.texture !== Texture.EMPTY
  }

  /** A waiting texture counts, so that a layout made during a seek comes out as it does in play. */
  get size(): Readonly<Size> {
    const texture = this.deferredTexture ?? this.sprite.texture
    return texture === Texture.EMPTY ? NO_SIZE : texture.orig
  }

  get isAnimating(): boolean {
    const { sequence } = this
    return sequence !== undefined && (sequence.loop || sequence.frameIndex < sequence.textures.length - 1)
  }

  show(texture: Texture): void {
    // Whatever is given back goes last: the new texture may be one of them.
    const releasePrevious = this.releaseTexture
    this.releaseTexture = retainTextureResidency(texture)
    this.clearSequence()
    this.put(texture)
    releasePrevious?.()
  }

  /** Missing and empty frames are dropped with their durations. Returns false when none is left. */
  play(frames: readonly Texture[], { fps, frameDurationsMs, loop = true }: SpriteSequenceOptions): boolean {
    const textures = frames.filter(isUsableTexture)
    const [first, ...further] = textures
    if (!first) return false

    const releases = further.map(retainTextureResidency)
    this.show(first)
    if (further.length === 0) return true
    const durations = frameDurationsMs?.filter((_, index) => isUsableTexture(frames[index]))
    this.sequence = { textures, fps, frameDurationsMs: durations, loop, elapsedMs: 0, frameIndex: 0, releases }
    return true
  }

  clearSequence(): void {
    const { sequence } = this
    if (!sequence) return
    this.sequence = undefined
    const [first] = sequence.textures
    if (first && sequence.frameIndex !== 0) {
      if (this.deferredTexture) this.deferredTexture = first
      else this.put(first)
    }
    for (const release of sequence.releases) release()
  }

  /** Returns whether another frame is shown now. */
  advance(ms: number): boolean {
    const { sequence } = this
    if (!sequence) return false
    sequence.elapsedMs += ms
    const { elapsedMs, textures, fps, loop, frameDurationsMs } = sequence
    const index = portraitSequenceFrameIndex(elapsedMs, textures.length, fps, loop, frameDurationsMs)
    const frame = textures[index]
    if (!frame || index === sequence.frameIndex) return false
    sequence.frameIndex = index
    this.put(frame)
    return true
  }

  defer(texture: Texture): void {
    this.deferredTexture = texture
  }

  /** Draws nothing until `loadDeferred`. The residency stays held. */
  hide(): void {
    if (!this.isLoaded) return
    this.deferredTexture = this.sprite.texture
    this.sprite.texture = Texture.EMPTY
  }

  /** Returns whether a texture was waiting. */
  loadDeferred(): boolean {
    if (!this.deferredTexture) return false
    this.put(this.deferredTexture)
    return true
  }

  private put(texture: Texture): void {
    applyImageSampling(texture, this.sampling)
    this.deferredTexture = undefined
    this.sprite.texture = texture
  }
}
