import type { Size } from '@engine/base/coordinates'

/** Its value pairs a canvas with its twin in a captured copy of the page. */
export const SCREENSHOT_CANVAS_PROVIDER_ATTRIBUTE = 'data-qev-screenshot-canvas-provider'

/** A WebGL canvas reads back empty between frames, so its owner paints the picture anew. */
type ScreenshotCanvasProvider = (size: Size) => HTMLCanvasElement | undefined

interface Registration {
  id: string
  previousId: string | null
  provider: ScreenshotCanvasProvider
}

const registrations = new WeakMap<HTMLCanvasElement, Registration>()
let nextId = 1

/** Returns the release, which does nothing once a newer provider has taken the canvas. */
export function registerScreenshotCanvasProvider(
  canvas: HTMLCanvasElement,
  provider: ScreenshotCanvasProvider,
): () => void {
  const { id, previousId } = registrations.get(canvas) ?? {
    id: String(nextId++),
    previousId: canvas.getAttribute(SCREENSHOT_CANVAS_PROVIDER_ATTRIBUTE),
  }
  const registration = { id, previousId, provider }
  canvas.setAttribute(SCREENSHOT_CANVAS_PROVIDER_ATTRIBUTE, id)
  registrations.set(canvas, registration)

  return () => {
    if (registrations.get(canvas) !== registration) return
    registrations.delete(canvas)
    if (canvas.getAttribute(SCREENSHOT_CANVAS_PROVIDER_ATTRIBUTE) !== id) return
    if (previousId === null) canvas.removeAttribute(SCREENSHOT_CANVAS_PROVIDER_ATTRIBUTE)
    else canvas.setAttribute(SCREENSHOT_CANVAS_PROVIDER_ATTRIBUTE, previousId)
  }
}

export function getScreenshotCanvasProvider(canvas: HTMLCanvasElement): ScreenshotCanvasProvider | undefined {
  return registrations.get(canvas)?.provider
}
