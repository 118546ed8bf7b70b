import { retainTextureResidency } from '@engine/application/assets/textures/texture-residency'
import type { Point } from '@engine/base/coordinates'
import { attempt } from '@engine/base/errors'
import { createLogger } from '@engine/base/log'
import type { DynamicDisplay } from '@engine/types/sprite'
import { type AlphaFilter, type Container, Matrix, Sprite, type Texture } from 'pixi.js'
import { CrossfadeGhost } from './crossfade-ghost'
import { resetDisplayState } from './display-objects'
import type { StillPicture } from './still-picture'

const log = createLogger('[QEVSprite]')

const MAX_EXPRESSION_CROSSFADE_GHOSTS = 3

type NotedPicture =
  | { kind: 'static'; texture: Texture; releaseTexture: () => void; anchor: Point; tint: number }
  | { kind: 'dynamic'; display: DynamicDisplay; isDetached: boolean }

type PendingCrossfade = NotedPicture & { durationMs: number; world: Matrix }

function isOnScreen(object: Container): boolean {
  // The renderer stamps an object when it first computes its transform.
  const wasDrawn = object.updateTick !== -1
  return object.parent !== null && object.visible && wasDrawn && object.getGlobalAlpha() > 0
}

function release(noted: NotedPicture): void {
  if (noted.kind === 'static') noted.releaseTexture()
  else if (noted.isDetached) noted.display.destroy?.()
}

function createGhost(pending: PendingCrossfade, fade: AlphaFilter): CrossfadeGhost {
  const { world, durationMs } = pending
  if (pending.kind === 'dynamic') {
    resetDisplayState(pending.display.displayObject)
    return new CrossfadeGhost(pending.display.displayObject, world, durationMs, fade, () => release(pending))
  }
  const picture = new Sprite({ texture: pending.texture, anchor: pending.anchor, tint: pending.tint })
  return new CrossfadeGhost(picture, world, durationMs, fade, () => {
    picture.destroy()
    release(pending)
  })
}

/** The old pictures of one sprite: the one noted before a change, and those still fading. */
export class ExpressionCrossfades {
  private pending?: PendingCrossfade
  /** Newest first, which is also the order of drawing. */
  private ghosts: CrossfadeGhost[] = []

  constructor(
    private readonly still: StillPicture,
    private readonly createFade: () => AlphaFilter,
  ) {}

  get isActive(): boolean {
    return this.ghosts.length > 0
  }

  begin(durationMs: number, display: DynamicDisplay | undefined): boolean {
    const object = display?.displayObject ?? this.still.root
    if (!(durationMs > 0) || !isOnScreen(object) || !(display || this.still.isLoaded)) return false
    const noted: NotedPicture = display ? { kind: 'dynamic', display, isDetached: false } : this.noteStillPicture()
    this.pending = { ...noted, durationMs, world: object.getGlobalTransform(new Matrix()) }
    return true
  }

  /** Takes over a replaced display if it is the noted picture. Returns whether it did. */
  adopt(display: DynamicDisplay): boolean {
    if (this.pending?.kind !== 'dynamic' || this.pending.display !== display) return false
    this.pending.isDetached = true
    return true
  }

  /** Lays the noted picture over `parent`, unless it is still the one shown. */
  commit(parent: Container): boolean {
    const { pending } = this
    if (!pending || !this.wasReplaced(pending)) {
      this.cancel()
      return false
    }
    let ghost: CrossfadeGhost
    try {
      ghost = createGhost(pending, this.createFade())
      this.moveGhostsTo(parent)
      const lowest = this.ghosts[0]
      parent.addChildAt(ghost.root, lowest ? parent.getChildIndex(lowest.root) : parent.children.length)
    } catch (error) {
      log.warn('挂载换表情残影失败（直接切换）', error)
      this.cancel()
      return false
    }
    this.pending = undefined
    ghost.alignToParent()
    this.ghosts.unshift(ghost)
    for (const oldest of this.ghosts.splice(MAX_EXPRESSION_CROSSFADE_GHOSTS)) oldest.dispose()
    return true
  }

  cancel(): void {
    const { pending } = this
    this.pending = undefined
    if (!pending) return
    attempt(
      () => release(pending),
      (error) => log.warn('销毁被换下的旧 Runtime 失败', error),
    )
  }

  /** The ghosts stay where they are on screen, although the new picture may have another scale, anchor or flip. */
  moveGhostsTo(parent: Container): void {
    for (const ghost of this.ghosts) {
      ghost.holdPlace()
      if (ghost.root.parent !== parent) parent.addChild(ghost.root)
    }
  }

  /** Returns whether there was a ghost to fade. */
  advance(ms: number): boolean {
    if (!this.isActive) return false
    const finished = this.ghosts.filter((ghost) => ghost.advance(ms))
    this.ghosts = this.ghosts.filter((ghost) => !finished.includes(ghost))
    for (const ghost of finished) ghost.dispose()
    return true
  }

  /** Returns whether there was a ghost to remove. */
  clear(): boolean {
    const ghosts = this.ghosts.splice(0)
    for (const ghost of ghosts) ghost.dispose()
    return ghosts.length > 0
  }

  private noteStillPicture(): NotedPicture {
    const { texture, anchor, tint } = this.still.sprite
    const releaseTexture = retainTextureResidency(texture)
    return { kind: 'static', texture, releaseTexture, anchor: { x: anchor.x, y: anchor.y }, tint }
  }

  private wasReplaced(noted: NotedPicture): boolean {
    return noted.kind === 'static' ? this.still.sprite.texture !== noted.texture : noted.isDetached
  }
}
