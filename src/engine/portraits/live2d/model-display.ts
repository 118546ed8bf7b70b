import type { PortraitRect } from '@engine/types/portrait'
import type { Container } from 'pixi.js'
import type { CubismRig } from './cubism-library'

/** A loaded model and one way of drawing it. It owns its rig. */
export interface ModelDisplay {
  readonly rig: CubismRig
  readonly object: Container
  readonly bounds: PortraitRect
  update(elapsedMs: number): void
  destroy(): void
}
