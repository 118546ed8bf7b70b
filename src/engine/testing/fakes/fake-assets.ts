import { createDeferred } from '@engine/base/deferred'
import { getOrCreate } from '@engine/base/maps'
import type { AssetsServerSystemApi, TextureAcquisition } from '@engine/types/assets'
import { Texture, TextureSource } from 'pixi.js'
import { fake } from './fake'

const PICTURE_SIDE_PX = 100

/** Assets without a network. Every picture exists and loads at once, unless the test says otherwise. */
export class FakeAssets {
  private readonly textures = new Map<string, Texture>()
  private readonly delayed = new Map<string, Promise<void>>()
  private readonly missing = new Set<string>()
  private readonly held = new Set<{ uri: string }>()

  readonly api = fake<AssetsServerSystemApi>({
    getURL: (uri) => `/assets/${uri}`,
    isForeignAddress: () => false,
    getTextureCacheKey: (uri) => uri,
    toTexture: (uri) => this.load(uri),
    acquireTexture: (uri) => this.acquire(uri),
    acquireTextures: (uris) => Promise.all(uris.map((uri) => this.acquire(uri))),
    fetchAhead: (fetch) => fetch(),
    registerDestroyDisposer: () => () => {},
  })

  /** The picture's texture, whose label is its path. */
  texture(uri: string): Texture {
    const size = { width: PICTURE_SIDE_PX, height: PICTURE_SIDE_PX }
    return getOrCreate(this.textures, uri, () => new Texture({ label: uri, source: new TextureSource(size) }))
  }

  provide(uri: string, texture: Texture): void {
    this.textures.set(uri, texture)
  }

  /** From now on the picture cannot be loaded, for which the real server too returns the empty texture. */
  remove(uri: string): void {
    this.missing.add(uri)
  }

  /** The picture keeps loading until the returned function is called. */
  delay(uri: string): () => void {
    const { promise, resolve } = createDeferred()
    this.delayed.set(uri, promise)
    return resolve
  }

  unreleased(): string[] {
    return [...this.held].map(({ uri }) => uri)
  }

  private async load(uri: string): Promise<Texture> {
    await this.delayed.get(uri)
    return this.missing.has(uri) ? Texture.EMPTY : this.texture(uri)
  }

  private async acquire(uri: string): Promise<TextureAcquisition> {
    const texture = await this.load(uri)
    const hold = { uri }
    this.held.add(hold)
    return { texture, release: () => void this.held.delete(hold) }
  }
}
