import { expectContactSheet, loadImage, paint } from '@engine/testing/probes/pictures'
import { onTestFinished } from 'vitest'
import { page } from 'vitest/browser'

export const STAGE_SIZE = { width: 320, height: 180 }

/** Rounding aside, the same sprites in the same places give the same pixels. */
const CHANNEL_TOLERANCE = 3

/** The dialogue box is left out: its cursor never stands still. */
const ONLY_CANVASES =
  '[data-stage-test] * { visibility: hidden !important } [data-stage-test] .shot { visibility: visible !important }'

/** Room for two stages. The usual test page is taller than the window, and its screenshots are scaled down. */
export async function fitViewport(): Promise<void> {
  const { innerWidth, innerHeight } = window
  const height = 2 * STAGE_SIZE.height + 100
  if (innerHeight === height) return
  await page.viewport(innerWidth, height)
  onTestFinished(() => page.viewport(innerWidth, innerHeight))
}

/** What the browser shows of these canvases, which is not always what was last drawn for them. */
export async function photograph(holder: HTMLElement, canvases: readonly HTMLCanvasElement[]) {
  const style = Object.assign(document.createElement('style'), { textContent: ONLY_CANVASES })
  for (const canvas of canvases) canvas.classList.add('shot')
  holder.dataset.stageTest = ''
  document.head.append(style)
  const base64 = await page.screenshot({ element: holder, save: false }).finally(() => style.remove())
  const image = await loadImage(`data:image/png;base64,${base64}`)
  const { width, height } = STAGE_SIZE
  return paint(width, height, (pen) => pen.drawImage(image, 0, 0, width, height))
}

/** Stored at half size, which keeps the files small. */
export function expectStoredPictures(name: string, pictures: [title: string, picture: HTMLCanvasElement][]) {
  const [width, height] = [STAGE_SIZE.width / 2, STAGE_SIZE.height / 2]
  const halve = (picture: HTMLCanvasElement) =>
    paint(width, height, (pen) => pen.drawImage(picture, 0, 0, width, height))
  const tiles = new Map(pictures.map(([title, picture]) => [title, halve(picture)]))
  return expectContactSheet(`tests/stage/pictures/${name}.png`, tiles, Math.min(3, tiles.size))
}

function pixelsOf(picture: HTMLCanvasElement): Uint8ClampedArray {
  const pixels = picture.getContext('2d')?.getImageData(0, 0, picture.width, picture.height).data
  if (!pixels) throw new Error('The picture has no pixels.')
  return pixels
}

export function countDifferingPixels(a: HTMLCanvasElement, b: HTMLCanvasElement): number {
  const [left, right] = [pixelsOf(a), pixelsOf(b)]
  const differs = (index: number) => Math.abs((left[index] ?? 0) - (right[index] ?? 0)) > CHANNEL_TOLERANCE
  let count = 0
  for (let at = 0; at < left.length; at += 4) {
    if (differs(at) || differs(at + 1) || differs(at + 2)) count++
  }
  return count
}
