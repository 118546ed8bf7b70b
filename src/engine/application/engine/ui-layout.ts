import { computeDesignScale } from '@engine/content/stage/design-scale'

/** Screens are authored on one design canvas. The layer that shows them is scaled to fit and grown to fill the view. */
export function computeUILayerLayout(width: number, height: number) {
  const scale = computeDesignScale(width, height)
  return { layerWidth: width / scale, layerHeight: height / scale, scale }
}
