import type { SceneTransitionMode } from '@engine/types/scene'
import { openCanvas } from './frame-capture'

/** The captured pictures of both frames, in one size. */
export interface AlbumPictures {
  from: HTMLCanvasElement
  to: HTMLCanvasElement
}

interface Composition {
  canvas: HTMLCanvasElement
  show(progress: number): void
}

const FADE_COLORS: Partial<Record<SceneTransitionMode, string>> = {
  'fade-to-black': '#000000',
  'fade-to-white': '#ffffff',
}

/** The transitions that a plain canvas can draw, which may also use pixels that the page may not read. */
export function composePictures(mode: SceneTransitionMode, { from, to }: AlbumPictures): Composition {
  const pen = openCanvas(from, 'CG album compositor unavailable')
  const { canvas } = pen
  const fadeColor = FADE_COLORS[mode]

  function fadeThrough(color: string, progress: number): void {
    pen.drawImage(progress < 0.5 ? from : to, 0, 0)
    pen.globalAlpha = 1 - Math.abs(2 * progress - 1)
    pen.fillStyle = color
    pen.fillRect(0, 0, canvas.width, canvas.height)
  }
  function crossfade(progress: number): void {
    pen.globalAlpha = 1 - progress
    pen.drawImage(from, 0, 0)
    // Added up, two opaque pictures stay opaque all the way.
    pen.globalCompositeOperation = 'lighter'
    pen.globalAlpha = progress
    pen.drawImage(to, 0, 0)
  }
  return {
    canvas,
    show(progress) {
      pen.clearRect(0, 0, canvas.width, canvas.height)
      pen.save()
      if (fadeColor) fadeThrough(fadeColor, progress)
      else crossfade(progress)
      pen.restore()
    },
  }
}
