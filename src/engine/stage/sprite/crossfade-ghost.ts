import { attempt } from '@engine/base/errors'
import { createLogger } from '@engine/base/log'
import { type AlphaFilter, Container, Matrix } from 'pixi.js'

const log = createLogger('[QEVSprite]')

/**
 * An old picture fading out over the new one. Until it is first drawn it holds its place on screen, whatever happens
 * to its parent; from then on it moves with the parent.
 */
export class CrossfadeGhost {
  readonly root = new Container({ label: 'crossfade-ghost' })
  private elapsedMs = 0
  private isLocked = false
  private isDisposed = false

  /**
   * `world` and `fade` are the ghost's own from here on. `world` is the place it must take, then the place where it was
   * last drawn. `fade` fades the picture as a whole, as its parts may overlap.
   */
  constructor(
    picture: Container,
    private readonly world: Matrix,
    private readonly durationMs: number,
    private readonly fade: AlphaFilter,
    private readonly releasePicture: () => void,
  ) {
    this.root.addChild(picture)
    this.root.filters = fade
    this.root.onRender = () => {
      if (this.isLocked) this.root.getGlobalTransform(this.world)
      else this.alignToParent()
      this.isLocked = true
    }
  }

  /** Keeps the place where it was last drawn through a change of parent or of the parent's layout. */
  holdPlace(): void {
    this.isLocked = false
  }

  alignToParent(): void {
    const parentWorld = this.root.parent?.getGlobalTransform(new Matrix())
    if (!parentWorld || parentWorld.a * parentWorld.d === parentWorld.b * parentWorld.c) return
    this.root.setFromMatrix(parentWorld.invert().append(this.world))
  }

  /** Returns whether the fade is over. */
  advance(ms: number): boolean {
    this.elapsedMs += ms
    const progress = Math.min(1, this.elapsedMs / this.durationMs)
    this.fade.alpha = 1 - progress
    return progress >= 1
  }

  dispose(): void {
    if (this.isDisposed) return
    this.isDisposed = true
    this.root.removeFromParent()
    this.root.removeChildren()
    attempt(this.releasePicture, (error) => log.warn('释放换表情残影失败', error))
    this.root.destroy()
    this.fade.destroy()
  }
}
