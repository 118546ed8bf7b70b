import { applySceneMouseParallaxEdgeEase } from '@engine/content/stage/mouse-parallax'
import type { QEVEngine } from '@engine/types/engine'
import type { SnapshotBusApi, StageSceneState } from '@engine/types/stage'

const POINTER_RETURN_DURATION_MS = 240

/** Follows the mouse over a scene that has mouse parallax. */
export class PointerParallax {
  /** From -1 to 1 across the stage, like `y`. */
  x = 0
  y = 0
  private root: HTMLElement | null = null
  private scene?: StageSceneState
  private sceneKey = ''
  private returnFrame?: number

  constructor(
    private readonly engine: QEVEngine,
    private readonly bus: SnapshotBusApi,
    private readonly onMoved: () => void,
  ) {}

  attach(): void {
    this.root = this.engine.findRootContainerElement()
    this.root?.addEventListener('pointermove', this.onPointerMove)
    this.root?.addEventListener('pointerleave', this.onPointerLeave)
  }

  detach(): void {
    this.root?.removeEventListener('pointermove', this.onPointerMove)
    this.root?.removeEventListener('pointerleave', this.onPointerLeave)
    this.root = null
    this.scene = undefined
    this.restart('')
  }

  /** Another scene, or other settings, start from the centre. */
  syncScene(scene: StageSceneState): void {
    if (scene === this.scene) return
    this.scene = scene
    const key = parallaxKey(scene)
    if (key !== this.sceneKey) this.restart(key)
  }

  private restart(sceneKey: string): void {
    this.cancelReturn()
    this.sceneKey = sceneKey
    this.x = 0
    this.y = 0
  }

  private readonly onPointerMove = (event: PointerEvent): void => {
    const { mouseParallax } = this.bus.get().scene
    if (!mouseParallax || (event.pointerType && event.pointerType !== 'mouse')) return
    // The listeners may sit on the holder, but the stage is the game view that has been mounted in it since.
    const box = (this.engine.findRootContainerElement() ?? this.root)?.getBoundingClientRect()
    if (!box || box.width <= 0 || box.height <= 0) return
    const ease = (share: number) => applySceneMouseParallaxEdgeEase(share * 2 - 1, mouseParallax.edgeEasePercent)
    this.cancelReturn()
    this.moveTo(ease((event.clientX - box.left) / box.width), ease((event.clientY - box.top) / box.height))
  }

  /** Glides back on plain frames: it answers the player's hand, so a paused performance does not hold it. */
  private readonly onPointerLeave = (): void => {
    const { x, y } = this
    if ((x === 0 && y === 0) || this.bus.get().scene.mouseParallax?.returnToCenterOnLeave === false) return
    this.cancelReturn()
    let startMs: number | undefined
    const step = (nowMs: number) => {
      startMs ??= nowMs
      const remaining = Math.max(0, 1 - (nowMs - startMs) / POINTER_RETURN_DURATION_MS) ** 3
      // Moves first, so that the stage asks for its frame ahead of this one; else every other step goes undrawn.
      this.moveTo(x * remaining, y * remaining)
      this.returnFrame = remaining > 0 ? requestAnimationFrame(step) : undefined
    }
    this.returnFrame = requestAnimationFrame(step)
  }

  private moveTo(x: number, y: number): void {
    this.x = x
    this.y = y
    this.onMoved()
  }

  private cancelReturn(): void {
    if (this.returnFrame !== undefined) cancelAnimationFrame(this.returnFrame)
    this.returnFrame = undefined
  }
}

function parallaxKey({ id = '__', mouseParallax }: StageSceneState): string {
  if (!mouseParallax) return ''
  const { amplitudePercent, scale, edgeEasePercent = 0, returnToCenterOnLeave = true } = mouseParallax
  return [id, amplitudePercent, scale, edgeEasePercent, returnToCenterOnLeave].join(':')
}
