import { unlessFailing } from '@engine/base/errors'
import type { CurtainColor } from '@engine/types/effects'
import { Color } from 'pixi.js'

const RGB_MASK = 0xffffff

export function curtainColorToCss(color: CurtainColor): string {
  return typeof color === 'string' ? color : `#${curtainTint(color).toString(16).padStart(6, '0')}`
}

/** The colour without its alpha; black when the renderer cannot read it. */
export function curtainTint(color: CurtainColor): number {
  if (typeof color === 'number') return color & RGB_MASK
  return unlessFailing(() => new Color(color).toNumber()) ?? 0
}
