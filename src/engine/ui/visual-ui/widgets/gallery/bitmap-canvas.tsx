/*
 * Paints a stack of decoded pictures onto one canvas at the size it has on the page. The drawing
 * runs on mount, again when the pictures or the fit change, and whenever the observer reports a
 * new size.
 */
import { clamp } from '@engine/base/numbers'
import { useLayoutEffect, useRef } from 'react'

/** More pixels than this per CSS pixel cost memory that nobody sees. */
const MAX_PIXEL_RATIO = 2

interface Props {
  /** Decoded pictures, bottom to top. */
  images: readonly HTMLImageElement[]
  alt?: string
  fit?: 'cover' | 'contain'
}

/** Draws decoded pictures once for each size, so that the page does not scale them in every frame. */
export function GalleryBitmapCanvas({ images, alt, fit = 'cover' }: Props) {
  const canvasRef = useRef<HTMLCanvasElement>(null)
  // A layout effect runs before the browser paints, so the canvas does not first appear blank.
  useLayoutEffect(() => {
    const canvas = canvasRef.current
    if (!canvas) return
    const draw = () => drawImages(canvas, images, fit)
    draw()
    const observer = new ResizeObserver(draw)
    observer.observe(canvas)
    return () => observer.disconnect()
  }, [images, fit])
  return (
    <canvas
      ref={canvasRef}
      className="vui-gallery-picture"
      role="img"
      aria-label={alt}
      data-visual-ui-gallery-detail-bitmap="true"
    />
  )
}

function drawImages(canvas: HTMLCanvasElement, images: readonly HTMLImageElement[], fit: 'cover' | 'contain'): void {
  const { clientWidth: width, clientHeight: height } = canvas
  // Without a size there is nothing to draw; the observer calls again once the canvas gets one.
  if (width === 0 || height === 0) return
  const ratio = clamp(window.devicePixelRatio, 1, MAX_PIXEL_RATIO)
  // Setting the size clears the canvas and resets its transform, so the scale below does not add
  // up over redraws. A width of 300 at a device ratio of 3 gives 600 pixels.
  canvas.width = Math.round(width * ratio)
  canvas.height = Math.round(height * ratio)

  const context = canvas.getContext('2d')
  if (!context) return
  context.scale(ratio, ratio)
  context.imageSmoothingQuality = 'high'
  // For a 400 × 400 picture in a 200 × 100 box the ratios are 0.5 and 0.25. Cover takes 0.5 and
  // draws 200 × 200 from y = −50; contain takes 0.25 and draws 100 × 100 from x = 50.
  const choose = fit === 'contain' ? Math.min : Math.max
  for (const image of images) {
    const scale = choose(width / image.naturalWidth, height / image.naturalHeight)
    const drawnWidth = image.naturalWidth * scale
    const drawnHeight = image.naturalHeight * scale
    context.drawImage(image, (width - drawnWidth) / 2, (height - drawnHeight) / 2, drawnWidth, drawnHeight)
  }
}
