import { finiteOr, positiveOr } from '@engine/base/numbers'

export const DESIGN_WIDTH_PX = 1920
export const DESIGN_HEIGHT_PX = 1080

/** The stage's size in its own pixels, and how many of them make one design pixel. */
export interface StageMetrics {
  screenWidth: number
  screenHeight: number
  designScale: number
}

/** Stage pixels per design pixel; 1 for a stage without a size. */
export function computeDesignScale(width: number, height: number): number {
  return positiveOr(Math.min(width / DESIGN_WIDTH_PX, height / DESIGN_HEIGHT_PX), 1)
}

export function resolveStageMetrics(size: { width?: number; height?: number }): StageMetrics {
  const screenWidth = finiteOr(size.width, 0)
  const screenHeight = finiteOr(size.height, 0)
  return { screenWidth, screenHeight, designScale: computeDesignScale(screenWidth, screenHeight) }
}
