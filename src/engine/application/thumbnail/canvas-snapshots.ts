/*
 * Carries WebGL layers into a cloned page. Their pictures are taken from the live page through
 * each layer's provider, then put in place of the blank canvases in the clone, matched by provider
 * id. The pictures must stay unreleased until they are drawn there.
 */
import type { Size } from '@engine/base/coordinates'
import { releaseCanvas } from '@engine/base/images'
import { createLogger } from '@engine/base/log'
import { getScreenshotCanvasProvider, SCREENSHOT_CANVAS_PROVIDER_ATTRIBUTE } from '../render/screenshot-providers'

const log = createLogger('[WebScreenshotAdapter]')

interface CanvasSnapshot {
  providerId: string
  canvas: HTMLCanvasElement
}

/** 2D pictures of the WebGL layers under the root. The caller releases them. */
export function snapshotWebGLCanvases(root: ParentNode, size: Size): CanvasSnapshot[] {
  return [...root.querySelectorAll('canvas')].flatMap((layer) => {
    // A layer that fails is logged and left out, and the others are still taken.
    try {
      const canvas = getScreenshotCanvasProvider(layer)?.(size)
      if (!canvas || canvas.width < 1 || canvas.height < 1) return []
      const providerId = layer.getAttribute(SCREENSHOT_CANVAS_PROVIDER_ATTRIBUTE)
      if (providerId) return [{ providerId, canvas }]
      // Without an id it could not be found in the clone, and the caller never receives it to
      // release it.
      releaseCanvas(canvas)
    } catch (error) {
      log.warn('WebGL 图层快照失败:', error)
    }
    return []
  })
}

/** The copy of a WebGL canvas is blank; each gives way to its picture, in the same box. */
export function replaceClonedWebGLCanvases(clonedDocument: Document, snapshots: readonly CanvasSnapshot[]): void {
  for (const { providerId, canvas: snapshot } of snapshots) {
    const selector = `[${SCREENSHOT_CANVAS_PROVIDER_ATTRIBUTE}="${CSS.escape(providerId)}"]`
    const blank = clonedDocument.querySelector<HTMLCanvasElement>(selector)
    if (!blank) continue
    const replacement = clonedDocument.createElement('canvas')
    for (const { name, value } of blank.attributes) replacement.setAttribute(name, value)
    // After the attributes, which include the old width and height, and before drawing, because
    // setting a size clears a canvas.
    replacement.width = snapshot.width
    replacement.height = snapshot.height
    // The picture may have fewer pixels than the layer: one 320 wide for a canvas of 1280 is
    // stretched to 1280px. An inline size already copied is kept.
    replacement.style.width ||= `${blank.width}px`
    replacement.style.height ||= `${blank.height}px`
    const context = replacement.getContext('2d')
    if (!context) continue
    context.drawImage(snapshot, 0, 0)
    blank.replaceWith(replacement)
  }
}
