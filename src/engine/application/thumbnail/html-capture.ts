import type { Size } from '@engine/base/coordinates'
import { FetchedModule } from '@engine/base/fetched-module'
import { releaseCanvas } from '@engine/base/images'
import { withinTime } from '@engine/base/signals'
import { PAGE_CAPTURE_OVERLAY_ATTRIBUTE } from '@engine/types/host'
import { ARCHIVE_SNAPSHOT_EXCLUDE_ATTRIBUTE } from '@engine/types/ui'
import { replaceClonedWebGLCanvases, snapshotWebGLCanvases } from './canvas-snapshots'
import {
  captureAnimatedUIStyles,
  captureCompositorOverlays,
  restoreAnimatedUIStyles,
  restoreCompositorOverlays,
} from './frozen-motion'
import { inlineLateStyleSheets } from './late-style-sheets'
import { inlineVectorImages, removeHiddenVectorCopies } from './vector-images'

export const pageCopier = new FetchedModule(() => import('html2canvas-pro'))
/** Mostly it was fetched ahead. A save asks for it twice, and must not wait longer for what is only its picture. */
const SAVE_PATIENCE_MS = 1000

interface CaptureOptions {
  /** From this call on the page may change without getting into the picture. */
  onCopied?(): void
  /** A save waits for the picture, and does without it if the code that draws it is late. */
  isForWaitingSave?: boolean
}

function excludesElementFromArchiveSnapshot(element: Element): boolean {
  return element.getAttribute(ARCHIVE_SNAPSHOT_EXCLUDE_ATTRIBUTE) === 'true'
}

/** Draws an element of the given layout size as it looks now, WebGL layers included. The caller releases the canvas. */
export async function captureElementAsCanvas(
  element: HTMLElement,
  size: Size,
  scale: number,
  { onCopied, isForWaitingSave = false }: CaptureOptions = {},
): Promise<HTMLCanvasElement> {
  const scaled = (length: number) => Math.max(1, Math.round(length * scale))
  // All that moves is noted before the first wait.
  const motion = captureAnimatedUIStyles(element)
  const overlays = captureCompositorOverlays(element)
  const layers = snapshotWebGLCanvases(element, { width: scaled(size.width), height: scaled(size.height) })
  try {
    const fetching = pageCopier.fetch()
    const copier = await (isForWaitingSave ? withinTime(fetching, SAVE_PATIENCE_MS) : fetching)
    if (!copier) throw new Error('截图代码尚未到达')
    const drawing = copier.default(element, {
      ...size,
      scale,
      backgroundColor: null,
      useCORS: true,
      logging: false,
      ignoreElements: (candidate) =>
        excludesElementFromArchiveSnapshot(candidate) ||
        candidate.hasAttribute(PAGE_CAPTURE_OVERLAY_ATTRIBUTE) ||
        isScriptPreload(candidate),
      async onclone(clonedDocument, clonedElement) {
        inlineLateStyleSheets(element.ownerDocument, clonedDocument)
        undoFitToWindow(clonedDocument)
        replaceClonedWebGLCanvases(clonedDocument, layers)
        restoreAnimatedUIStyles(clonedElement, motion)
        restoreCompositorOverlays(clonedElement, overlays)
        removeHiddenVectorCopies(clonedElement)
        await inlineVectorImages(clonedElement)
      },
    })
    // The library copies the page within the call, and draws the copy.
    onCopied?.()
    return await drawing
  } finally {
    for (const { canvas } of layers) releaseCanvas(canvas)
  }
}

/** In the copied page, each of these would request its script again for every thumbnail. */
function isScriptPreload(element: Element): boolean {
  return element.matches('link[rel="modulepreload"]')
}

/** The library measures boxes as they are on the screen, and would draw a shrunken stage into one corner. */
function undoFitToWindow(clonedDocument: Document): void {
  const stage = clonedDocument.querySelector<HTMLElement>('[data-qev-player-stage]')
  if (stage) Object.assign(stage.style, { left: '0', top: '0', transform: 'none' })
}
