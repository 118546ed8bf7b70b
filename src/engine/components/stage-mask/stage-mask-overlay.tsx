/*
 * Subscribes to the overlay masks and lays one SVG over the UI layer for those of its plane, or
 * nothing if there are none. The masks share one region, widened by the largest overscan among
 * them. Offset, side lengths and view box grow by the same amount, so the layer's own pixels keep
 * their place.
 */
import type { Rect, Size } from '@engine/base/coordinates'
import type { StageMaskPlane, StageMaskRenderDefinition, StageMaskSystemApi } from '@engine/types/stage-mask'
import { useId, useSyncExternalStore } from 'react'
import { OverlayMask } from './overlay-mask'

/** The sheet reaches beyond the layer, so that neither rounding nor a blur shows a bare edge. */
const EDGE_OVERSCAN = 2
const BLUR_REACH_IN_DEVIATIONS = 3

interface Props {
  system: StageMaskSystemApi
  plane: StageMaskPlane
  /** Of the UI layer, in design pixels. */
  size: Size
}

/** Draws the overlay masks of one plane, later ones on top. */
export function StageMaskOverlay({ system, plane, size }: Props) {
  // React's ids may contain colons or other punctuation, which would need escaping in selectors
  // and references.
  const instanceId = useId().replace(/[^\w-]/g, '')
  const masks = useSyncExternalStore(system.subscribeOverlay, system.getOverlaySnapshot).filter(
    (mask) => mask.plane === plane,
  )
  if (masks.length === 0) return null

  // Relies on the return above: without masks the maximum would be minus infinity.
  const overscan = Math.max(...masks.map(effectOverscan))
  const region: Rect = {
    x: -overscan,
    y: -overscan,
    width: size.width + 2 * overscan,
    height: size.height + 2 * overscan,
  }
  const side = `calc(100% + ${2 * overscan}px)`
  return (
    <svg
      aria-hidden="true"
      data-stage-mask-plane={plane}
      viewBox={`${region.x} ${region.y} ${region.width} ${region.height}`}
      preserveAspectRatio="none"
      style={{ position: 'absolute', left: region.x, top: region.y, width: side, height: side, pointerEvents: 'none' }}
    >
      {masks.map((mask, index) => (
        <OverlayMask
          key={mask.id}
          mask={mask}
          sheet={{ idPrefix: `qev-stage-mask-${instanceId}-${index}`, size, region }}
          imageURL={mask.image && system.resolveAssetURL(mask.image)}
          textureURL={mask.fillMode === 'texture' && mask.texture ? system.resolveAssetURL(mask.texture) : undefined}
        />
      ))}
    </svg>
  )
}

/**
 * A blur of 40 asks for 120 pixels, and one of 0.3 stays at the minimum of 2.
 */
function effectOverscan({ effects: { blur } }: StageMaskRenderDefinition): number {
  return Math.max(EDGE_OVERSCAN, blur.enabled ? Math.ceil(blur.amount * BLUR_REACH_IN_DEVIATIONS) : 0)
}
