/*
 * Redraws a laid-out part of the page onto a canvas, so that a transition can work with a still
 * picture of it. `captureCGAlbumFrame` measures the root once, then `drawElement` and
 * `drawContent` call each other down the tree: the first handles visibility, opacity and filters,
 * the second clipping, background and content. Places come from the boxes on screen, converted to
 * capture pixels through the shared `Capture` record.
 */
import { getScreenshotCanvasProvider } from '@engine/application/render/screenshot-providers'
import type { Rect, Size } from '@engine/base/coordinates'
import { isImageLoaded, releaseCanvas } from '@engine/base/images'
import { finiteOr } from '@engine/base/numbers'

/** Stand for images of another origin, whose own pixels a page may draw but not read. */
export type ReadableImages = ReadonlyMap<HTMLImageElement, ImageBitmap>

interface Capture extends Size {
  root: HTMLElement
  origin: DOMRect
  scale: { x: number; y: number }
  images: ReadableImages
}

const NO_IMAGES: ReadableImages = new Map()
const CLIPPING = /hidden|clip|scroll|auto/
const INVISIBLE_COLORS = ['', 'transparent', 'rgba(0, 0, 0, 0)']

/**
 * Setting the size also clears a canvas, so it is set once, before anything is drawn. The caller
 * owns the canvas, reachable as `pen.canvas`.
 */
export function openCanvas(size: Size, failure: string): CanvasRenderingContext2D {
  const canvas = Object.assign(document.createElement('canvas'), { width: size.width, height: size.height })
  const pen = canvas.getContext('2d')
  if (!pen) throw new Error(failure)
  return pen
}

/** Draws the backgrounds, images and canvases of an element; text and borders are left out. */
export function captureCGAlbumFrame(
  root: HTMLElement,
  width: number,
  height: number,
  images: ReadableImages = NO_IMAGES,
): HTMLCanvasElement {
  const pen = openCanvas({ width, height }, 'CG album snapshot canvas unavailable')
  try {
    const origin = root.getBoundingClientRect()
    // Without a layout the scale below would divide by zero.
    if (origin.width === 0 || origin.height === 0) throw new Error('CG album frame has no layout')
    // A root 800 wide captured at 1600 gives a scale of 2, so an element 100 to the right of its
    // edge is drawn at x = 200.
    const scale = { x: width / origin.width, y: height / origin.height }
    drawElement({ root, origin, scale, width, height, images }, root, pen)
    return pen.canvas
  } catch (error) {
    // The caller never receives this canvas after a failure, so it has to be released here.
    releaseCanvas(pen.canvas)
    throw error
  }
}

export function isCGAlbumCanvasReadable(canvas: HTMLCanvasElement): boolean {
  try {
    // Reading a single pixel is enough to find out: the browser throws for the whole canvas once
    // an image of another origin was drawn on it without permission.
    return canvas.getContext('2d')?.getImageData(0, 0, 1, 1) !== undefined
  } catch {
    return false
  }
}

function drawElement(capture: Capture, element: Element, pen: CanvasRenderingContext2D): void {
  const style = getComputedStyle(element)
  if (style.display === 'none' || style.visibility === 'hidden') return
  // The album keeps the incoming frame transparent until its transition is over.
  const opacity = element === capture.root ? 1 : finiteOr(Number.parseFloat(style.opacity), 1)
  if (opacity === 0) return
  const filter = style.filter || 'none'
  if (opacity >= 1 && filter === 'none') {
    drawContent(capture, element, style, pen)
    return
  }

  // Opacity and filter apply to the element and its children as one group. Drawn directly at half
  // opacity, overlapping children would show through each other. The layer has the full capture
  // size, so the same coordinates hold on it and it is copied back at 0, 0.
  const layer = openCanvas(capture, 'CG album group canvas unavailable')
  try {
    drawContent(capture, element, style, layer)
    pen.save()
    pen.globalAlpha = Math.min(1, opacity)
    pen.filter = filter
    pen.drawImage(layer.canvas, 0, 0)
    pen.restore()
  } finally {
    releaseCanvas(layer.canvas)
  }
}

function drawContent(
  capture: Capture,
  element: Element,
  style: CSSStyleDeclaration,
  pen: CanvasRenderingContext2D,
): void {
  const box = boxIn(capture, element)
  pen.save()
  // Clipping comes before the background, so that rounded corners cut that too, and lasts for all
  // children until `restore`.
  if (CLIPPING.test(`${style.overflowX} ${style.overflowY}`)) clipTo(box, cornerRadius(element, style, box), pen)
  if (!INVISIBLE_COLORS.includes(style.backgroundColor)) {
    pen.fillStyle = style.backgroundColor
    pen.fillRect(box.x, box.y, box.width, box.height)
  }
  if (element instanceof HTMLImageElement || element instanceof HTMLCanvasElement) {
    if (box.width > 0 && box.height > 0) drawCGAlbumMediaElement(pen, element, style, box, capture.images)
  } else {
    for (const child of inPaintOrder(element, style)) drawElement(capture, child, pen)
  }
  pen.restore()
}

function boxIn({ origin, scale }: Capture, element: Element): Rect {
  const { left, top, width, height } = element.getBoundingClientRect()
  return {
    x: (left - origin.left) * scale.x,
    y: (top - origin.top) * scale.y,
    width: width * scale.x,
    height: height * scale.y,
  }
}

/** In capture pixels: screens are scaled by a transform, which lengths in styles know nothing of. */
function cornerRadius(element: Element, { borderTopLeftRadius }: CSSStyleDeclaration, box: Rect): number {
  // A radius of 10px on an element laid out 200 wide is a share of 0.05; if its box is 400 wide in
  // the capture, the radius becomes 20. The result is capped at half the shorter side.
  const length = finiteOr(Number.parseFloat(borderTopLeftRadius), 0)
  const layoutWidth = element instanceof HTMLElement ? element.offsetWidth : 0
  const share = borderTopLeftRadius.includes('%') ? length / 100 : length / (layoutWidth || box.width)
  return Math.min(share * box.width, box.width / 2, box.height / 2)
}

function clipTo({ x, y, width, height }: Rect, radius: number, pen: CanvasRenderingContext2D): void {
  pen.beginPath()
  // Older web views lack `roundRect`.
  if (radius > 0 && typeof pen.roundRect === 'function') pen.roundRect(x, y, width, height, radius)
  else pen.rect(x, y, width, height)
  pen.clip()
}

function inPaintOrder(parent: Element, { display }: CSSStyleDeclaration): Element[] {
  const ordersChildren = /flex|grid/.test(display)
  const stackingKey = (child: Element) => {
    const { position, zIndex } = getComputedStyle(child)
    // A z-index counts for positioned elements and for children of flex or grid containers. `auto`
    // does not parse and counts as 0.
    return ordersChildren || position !== 'static' ? finiteOr(Number.parseInt(zIndex, 10), 0) : 0
  }
  // Sorting is stable, so children with equal keys keep their document order and later ones cover
  // earlier ones.
  return [...parent.children]
    .map((child) => ({ child, key: stackingKey(child) }))
    .sort((first, second) => first.key - second.key)
    .map(({ child }) => child)
}

function drawCGAlbumMediaElement(
  pen: CanvasRenderingContext2D,
  element: HTMLImageElement | HTMLCanvasElement,
  style: CSSStyleDeclaration,
  box: Rect,
  images: ReadableImages,
): void {
  pen.save()
  // With `cover` the picture is larger than its box, and this clip cuts off what sticks out.
  pen.beginPath()
  pen.rect(box.x, box.y, box.width, box.height)
  pen.clip()
  if (element instanceof HTMLCanvasElement) {
    drawCanvas(pen, element, box)
  } else if (isImageLoaded(element)) {
    const { x, y, width, height } = fitImage(element, style, box)
    // The bitmap replaces just the pixels; size and place are still taken from the element.
    pen.drawImage(images.get(element) ?? element, x, y, width, height)
  }
  pen.restore()
}

function drawCanvas(pen: CanvasRenderingContext2D, canvas: HTMLCanvasElement, box: Rect): void {
  const provider = getScreenshotCanvasProvider(canvas)
  // A registered provider supplies the picture in place of the canvas itself, at the canvas's own
  // resolution.
  const source = provider ? provider({ width: canvas.width, height: canvas.height }) : canvas
  if (!source) throw new Error('CG scene snapshot unavailable')
  pen.drawImage(source, box.x, box.y, box.width, box.height)
  // A canvas made by the provider is done with after drawing, while the page's own canvas must
  // stay intact.
  if (source !== canvas) releaseCanvas(source)
}

function fitImage(image: HTMLImageElement, { objectFit, objectPosition }: CSSStyleDeclaration, box: Rect): Rect {
  if (objectFit !== 'contain' && objectFit !== 'cover') return box
  const ratios = [box.width / image.naturalWidth, box.height / image.naturalHeight]
  // An image of 1000 by 500 in a box of 400 by 400 has the ratios 0.4 and 0.8: `contain` draws it
  // at 400 by 200, `cover` at 800 by 400.
  const scale = objectFit === 'contain' ? Math.min(...ratios) : Math.max(...ratios)
  const width = image.naturalWidth * scale
  const height = image.naturalHeight * scale
  const [across, down] = objectPosition.split(' ')
  return {
    x: box.x + alignedOffset(across, box.width - width),
    y: box.y + alignedOffset(down, box.height - height),
    width,
    height,
  }
}

function alignedOffset(position: string | undefined, freeSpace: number): number {
  const value = Number.parseFloat(position ?? '')
  if (!Number.isFinite(value)) return freeSpace / 2
  // Percentages refer to the free space, which is negative for `cover`: at 50%, a picture 800 wide
  // in a box of 400 starts 200 to the left of it.
  return position?.endsWith('%') ? (value / 100) * freeSpace : value
}
