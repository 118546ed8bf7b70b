import { deepEqual } from '@engine/base/records'
import {
  decodedPictureBytes,
  hasLittleTextureMemory,
  textureMemoryBudget,
} from '@engine/content/display/texture-memory'
import type { AssetsServerSystemApi } from '@engine/types/assets'
import { QEVEngineSubSystem } from '@engine/types/engine'
import type { OPNode } from '@engine/types/operation'
import { Texture } from 'pixi.js'
import type { RuntimeState } from '../runtime/state'
import { log } from './log'
import { collectTextureURIs, listsAround, nodesAhead } from './look-ahead'
import { updateTexturePreloadWindow } from './resources'

const RESOURCE_PRELOAD_CONCURRENCY = 2
const LOOKAHEAD_NODES = 400
const MIN_WINDOW_PICTURES = 4
const MAX_WINDOW_PICTURES = 16
/** Of memory. The sizes are estimates, and a story that fits only just would push out its own next pictures. */
const WHOLE_STORY_SHARE = 0.75
/** What a picture is taken to measure before any has been seen. */
const USUAL_PICTURE_BYTES = decodedPictureBytes(1920, 1080)

const ANDROID_RESOURCE_PRELOAD_CONCURRENCY = 1
const ANDROID_RESOURCE_PRELOAD_LOOKAHEAD_NODES = 24
/** Eight full-screen pictures take some 66 MB of texture memory. */
const ANDROID_RESOURCE_PRELOAD_URI_LIMIT = 8

/**
 * Warms textures while no loading strategy is installed. Nobody waits for it, and no failure reaches the script.
 *
 * The pictures that come next, the window, are loaded first and stay resident. The rest of the story follows only when
 * memory holds all of it.
 */
export class TexturePreload {
  /** A load begun under an older epoch finishes without effect. */
  private epoch = 0
  private window: readonly string[] = []
  private completed = new Set<string>()
  private readonly loading = new Set<string>()
  private workers = 0
  /** The pictures of the lists that are being played, and those of them that were not loaded yet. */
  private readonly story = new Set<string>()
  private readonly rest = new Set<string>()
  private listsInStory = new WeakSet<readonly OPNode[]>()
  private readonly seen = { pictures: 0, bytes: 0 }

  constructor(private readonly state: RuntimeState) {}

  /** Loads what the list needs from this node on. */
  follow(list: readonly OPNode[], startIndex: number): void {
    if (!this.mayLoad) return
    if (!this.hasLittleMemory) this.addToStory(list, startIndex)
    const uris = this.collectWindow(list, startIndex)
    if (!deepEqual(uris, this.window)) this.moveWindow(uris)
    this.pump()
  }

  /** Where memory is little the window stays with the lines after the arm, and what was loaded for them with it. */
  followArm(arm: readonly OPNode[], startIndex: number): void {
    if (!this.hasLittleMemory) this.follow(arm, startIndex)
  }

  invalidate(): void {
    this.epoch++
    this.window = []
    this.completed.clear()
    this.story.clear()
    this.rest.clear()
    this.listsInStory = new WeakSet()
    updateTexturePreloadWindow(this.state.engine, [])
  }

  private get hasLittleMemory(): boolean {
    return hasLittleTextureMemory(this.state.engine.getConfig())
  }

  private get mayLoad(): boolean {
    const { run, boundary } = this.state
    return !run.isDestroyed && !run.isStopRequested && !run.signal.aborted && !boundary.isOpen
  }

  /** How many pictures like those seen so far memory holds. */
  private get capacity(): number {
    const { pictures, bytes } = this.seen
    return textureMemoryBudget(this.state.engine.getConfig()) / (pictures > 0 ? bytes / pictures : USUAL_PICTURE_BYTES)
  }

  private collectWindow(list: readonly OPNode[], startIndex: number): string[] {
    if (this.hasLittleMemory) {
      const nodes = nodesAhead(list, startIndex, ANDROID_RESOURCE_PRELOAD_LOOKAHEAD_NODES)
      return collectTextureURIs(nodes).slice(0, ANDROID_RESOURCE_PRELOAD_URI_LIMIT)
    }
    const coming = list.slice(Math.max(0, startIndex), Math.max(0, startIndex) + LOOKAHEAD_NODES)
    for (const { nodes, next } of listsAround(list, this.state, true)) {
      coming.push(...nodes.slice(next, next + LOOKAHEAD_NODES - coming.length))
    }
    return collectTextureURIs(nodesAhead(coming, 0)).slice(0, MAX_WINDOW_PICTURES)
  }

  private moveWindow(uris: readonly string[]): void {
    this.epoch++
    this.window = uris
    this.completed = new Set(uris.filter((uri) => this.completed.has(uri)))
    updateTexturePreloadWindow(this.state.engine, uris)
    if (uris.length > 0) log.debug(() => `🔥 [脚本系统] 滚动预热 ${uris.length} 个资源 URI`)
  }

  /** What lies behind the node comes last: the story may lead back there. */
  private addToStory(list: readonly OPNode[], startIndex: number): void {
    if (this.listsInStory.has(list)) return
    this.listsInStory.add(list)
    for (const uri of collectTextureURIs([...nodesAhead(list, startIndex), ...nodesAhead(list, 0)])) {
      this.story.add(uri)
      this.rest.add(uri)
    }
  }

  private pump(): void {
    const concurrency = this.hasLittleMemory ? ANDROID_RESOURCE_PRELOAD_CONCURRENCY : RESOURCE_PRELOAD_CONCURRENCY
    while (this.mayLoad && this.workers < concurrency && this.next() !== undefined) void this.work()
  }

  private async work(): Promise<void> {
    this.workers++
    const assets = this.state.engine.getSubSystem(QEVEngineSubSystem.AssetsServerSystem)
    while (await assets.fetchAhead(() => this.loadNext(assets))) {}
  }

  private next(): string | undefined {
    const { capacity } = this
    // The other half of the memory is for what is on stage and was there a moment ago.
    const reach = this.hasLittleMemory ? this.window.length : Math.max(MIN_WINDOW_PICTURES, Math.floor(capacity / 2))
    const coming = this.window.slice(0, reach).find((uri) => !this.completed.has(uri) && !this.loading.has(uri))
    if (coming !== undefined || this.story.size > capacity * WHOLE_STORY_SHARE) return coming
    for (const uri of this.rest) if (!this.loading.has(uri)) return uri
    return undefined
  }

  /** Returns false when there is nothing to load. One that failed is not tried again while it stays in the window. */
  private async loadNext(assets: AssetsServerSystemApi): Promise<boolean> {
    // The story has gone on while this waited for its turn.
    const uri = this.mayLoad ? this.next() : undefined
    if (uri === undefined) {
      // Counted off at once: demand that arises a moment later must find the place free.
      this.workers--
      return false
    }
    const { epoch } = this
    const { signal } = this.state.run
    const isValid = () => this.mayLoad && this.epoch === epoch && this.state.run.signal === signal
    this.loading.add(uri)
    this.rest.delete(uri)
    try {
      this.measure(await assets.toTexture(uri, { usage: 'preload' }))
    } catch (error) {
      if (isValid()) log.warn(`⚠️ [脚本系统] 预热资源失败: ${uri}`, error)
    }
    this.loading.delete(uri)
    if (isValid()) this.completed.add(uri)
    return true
  }

  private measure(texture: Texture): void {
    if (texture === Texture.EMPTY || texture.destroyed) return
    this.seen.pictures++
    this.seen.bytes += decodedPictureBytes(texture.source.pixelWidth, texture.source.pixelHeight)
  }
}
