import type { SpriteTransform } from '@engine/types/sprite'
import type { LayerBase } from '@engine/types/stage'
import { applyPatch } from '../patch'

type Placed = Pick<SpriteTransform, 'x' | 'y' | 'scaleX' | 'scaleY'>

const BASE_FIELDS = ['baseX', 'baseY', 'baseScaleX', 'baseScaleY'] as const
const UNPLACED: Placed = { x: 0, y: 0, scaleX: 1, scaleY: 1 }

/** The base under which a sprite stays as it stands, with the camera at rest. */
export function baseOf({ x, y, scaleX, scaleY }: Placed = UNPLACED, styleScale = 1): LayerBase {
  return { baseX: x, baseY: y, baseScaleX: scaleX / styleScale, baseScaleY: scaleY / styleScale }
}

export function patchBase(base: LayerBase, patch: Partial<LayerBase>): LayerBase {
  return applyPatch(base, patch, BASE_FIELDS)
}

/** Writes only what differs, since every write asks the layer for a new picture. */
export function place(sprite: Placed, x: number, y: number, scaleX: number, scaleY: number): void {
  if (sprite.x !== x) sprite.x = x
  if (sprite.y !== y) sprite.y = y
  if (sprite.scaleX !== scaleX) sprite.scaleX = scaleX
  if (sprite.scaleY !== scaleY) sprite.scaleY = scaleY
}
