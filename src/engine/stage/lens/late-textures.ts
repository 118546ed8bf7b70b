import { decodeImage } from '@engine/base/images'
import { ImageSource, Texture } from 'pixi.js'
import { FAILED_RETRY_MS } from './lens-code'

interface LateTextureSource {
  /** Makes the texture, at once or later. It then belongs to the `LateTextures`. */
  load(key: string): Texture | Promise<Texture>
  /** Called once for a key, however often it is tried again. */
  onFailure(key: string, error: unknown): void
}

export interface TextureWaiter {
  receiveTexture(texture: Texture): void
}

type TextureState =
  | { kind: 'loading'; settled: Promise<void> }
  | { kind: 'ready'; texture: Texture }
  | { kind: 'failed'; sinceMs: number }

/** The textures of one effect: each is made on first use and kept until the engine ends. */
export class LateTextures {
  private readonly states = new Map<string, TextureState>()
  /** A waiter waits for the key it asked for last. */
  private readonly waiting = new Map<TextureWaiter, string>()
  private destroyed = false

  constructor(private readonly source: LateTextureSource) {}

  /** Returns the texture if it is there. If it is on its way, the waiter receives it later. */
  request(key: string, waiter: TextureWaiter): Texture | undefined {
    const known = this.states.get(key)
    const isDue = !known || (known.kind === 'failed' && performance.now() - known.sinceMs > FAILED_RETRY_MS)
    const state = isDue ? this.load(key) : known
    if (state.kind === 'ready') {
      this.forget(waiter)
      return state.texture
    }
    this.waiting.set(waiter, key)
    return undefined
  }

  /** Resolves when every load that somebody waits for has ended. Never rejects. */
  whenLoaded(): Promise<unknown> {
    const states = Array.from(this.waiting.values(), (key) => this.states.get(key))
    return Promise.all(states.map((state) => state?.kind === 'loading' && state.settled))
  }

  forget(waiter: TextureWaiter): void {
    this.waiting.delete(waiter)
  }

  destroy(): void {
    this.destroyed = true
    for (const state of this.states.values()) {
      if (state.kind === 'ready') state.texture.destroy(true)
    }
    this.states.clear()
    this.waiting.clear()
  }

  private load(key: string): TextureState {
    const isRetry = this.states.has(key)
    const result = this.source.load(key)
    const state: TextureState =
      result instanceof Texture
        ? { kind: 'ready', texture: result }
        : {
            kind: 'loading',
            settled: result.then(
              (texture) => this.deliver(key, texture),
              (error: unknown) => this.fail(key, error, isRetry),
            ),
          }
    this.states.set(key, state)
    return state
  }

  private deliver(key: string, texture: Texture): void {
    if (this.destroyed) {
      texture.destroy(true)
      return
    }
    this.states.set(key, { kind: 'ready', texture })
    for (const [waiter, wanted] of this.waiting) {
      if (wanted !== key) continue
      this.forget(waiter)
      waiter.receiveTexture(texture)
    }
  }

  private fail(key: string, error: unknown, isRetry: boolean): void {
    if (this.destroyed) return
    this.states.set(key, { kind: 'failed', sinceMs: performance.now() })
    if (!isRetry) this.source.onFailure(key, error)
  }
}

/** A `load` for pictures that ship with the player. The texture is premultiplied, like a filter's input. */
export async function loadPictureTexture(url: string): Promise<Texture> {
  const image = new Image()
  image.src = url
  await decodeImage(image)
  return new Texture({ source: new ImageSource({ resource: image }) })
}
