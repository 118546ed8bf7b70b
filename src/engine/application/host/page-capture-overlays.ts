import { waitForPaintedFrame } from '@engine/base/paint'
import { PAGE_CAPTURE_OVERLAY_ATTRIBUTE } from '@engine/types/host'
import './page-capture-overlays.css'

export const PAGE_CAPTURING_ATTRIBUTE = 'data-page-capturing'
/** Overlays sit along the window's edges and reach no further in than this. */
const PAGE_CAPTURE_EDGE_REACH = 96
/** A covered window presents no frames, and a save must not wait for one. */
const SETTLE_TIMEOUT_MS = 120

interface PageRegion {
  x: number
  y: number
  width: number
  height: number
}

let activeCaptures = 0

/** Hides the marked overlays for a capture that they could get into, until the last such capture has ended. */
export async function withPageCaptureOverlaysHidden<Result>(
  region: PageRegion,
  capture: () => Promise<Result>,
): Promise<Result> {
  if (!couldShowOverlay(region)) return capture()
  activeCaptures++
  document.documentElement.setAttribute(PAGE_CAPTURING_ATTRIBUTE, '')
  try {
    await waitForPaintedFrame(SETTLE_TIMEOUT_MS)
    return await capture()
  } finally {
    if (--activeCaptures === 0) document.documentElement.removeAttribute(PAGE_CAPTURING_ATTRIBUTE)
  }
}

function couldShowOverlay({ x, y, width, height }: PageRegion): boolean {
  if (typeof document === 'undefined' || !document.querySelector(`[${PAGE_CAPTURE_OVERLAY_ATTRIBUTE}]`)) return false
  return Math.min(x, y, window.innerWidth - x - width, window.innerHeight - y - height) < PAGE_CAPTURE_EDGE_REACH
}
