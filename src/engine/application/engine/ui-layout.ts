export const DESIGN_WIDTH_PX = 1920
export const DESIGN_HEIGHT_PX = 1080

/** Screens are authored on one design canvas. The layer that shows them is scaled to fit and grown to fill the view. */
export function computeUILayerLayout(width: number, height: number) {
  const scale = Math.min(width / DESIGN_WIDTH_PX, height / DESIGN_HEIGHT_PX)
  return { layerWidth: width / scale, layerHeight: height / scale, scale }
}
