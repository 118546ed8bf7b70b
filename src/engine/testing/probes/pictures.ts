/*
 * Paints pictures in the browser and compares them, as tiles of one sheet, with a PNG on disk. The
 * comparison runs tile by tile, so a failure names the pictures that changed.
 */
import { expect } from 'vitest'
import { commands } from 'vitest/browser'

/** Drivers round colours and smooth edges differently. */
const CHANNEL_TOLERANCE = 16
/**
 * The share of a tile's pixels that may differ. In a tile of 100 by 100, 200 pixels still pass and
 * 201 fail.
 */
const DIFFERING_SHARE = 0.02

function blankCanvas(width: number, height: number): CanvasRenderingContext2D {
  const canvas = Object.assign(document.createElement('canvas'), { width, height })
  const context = canvas.getContext('2d', { willReadFrequently: true })
  if (!context) throw new Error('The browser has no 2D canvas.')
  return context
}

export function paint(width: number, height: number, draw: (pen: CanvasRenderingContext2D) => void): HTMLCanvasElement {
  const context = blankCanvas(width, height)
  draw(context)
  return context.canvas
}

export async function loadImage(url: string): Promise<HTMLImageElement> {
  const image = Object.assign(new Image(), { src: url })
  // Drawing an image that has not loaded yet would leave the canvas empty.
  await image.decode()
  return image
}

function differingShare(a: ImageData, b: ImageData): number {
  const differs = (index: number) => Math.abs((a.data[index] ?? 0) - (b.data[index] ?? 0)) > CHANNEL_TOLERANCE
  let count = 0
  // Each pixel takes four bytes, one per channel, and counts once however many of them differ.
  for (let at = 0; at < a.data.length; at += 4) {
    if (differs(at) || differs(at + 1) || differs(at + 2) || differs(at + 3)) count++
  }
  return count / (a.width * a.height)
}

/**
 * Compares named pictures of one size, each with its tile of the contact sheet stored at `path` (from the project's
 * root). To accept a change, delete the sheet: the next run writes it anew and fails once, so that someone looks.
 */
export async function expectContactSheet(
  path: string,
  pictures: ReadonlyMap<string, HTMLCanvasElement>,
  columns: number,
): Promise<void> {
  const [{ width, height } = { width: 0, height: 0 }] = pictures.values()
  // Fills row by row. With three columns, the fifth picture has index 4 and goes to column 1 of
  // row 1, counted from 0.
  const tiles = [...pictures].map(([name, picture], index) => ({
    name,
    picture,
    x: (index % columns) * width,
    y: Math.floor(index / columns) * height,
  }))
  const drawn = blankCanvas(columns * width, Math.ceil(tiles.length / columns) * height)
  for (const { picture, x, y } of tiles) drawn.drawImage(picture, x, y)

  // A failed read counts as a missing sheet.
  const file = await commands.readFile(path, 'base64').catch(() => undefined)
  if (file === undefined) {
    // Cuts the data address up to its comma, which leaves the bare base64 text.
    await commands.writeFile(path, drawn.canvas.toDataURL().replace(/^.*,/, ''), 'base64')
    expect.fail(`Wrote ${path}. Look at it, then run the test again.`)
  }
  // Takes the size of the new sheet, so both can be read at the same places. Where the stored one
  // is smaller, the rest stays transparent.
  const stored = blankCanvas(drawn.canvas.width, drawn.canvas.height)
  stored.drawImage(await loadImage(`data:image/png;base64,${file}`), 0, 0)
  const changed = tiles.filter(
    ({ x, y }) =>
      differingShare(drawn.getImageData(x, y, width, height), stored.getImageData(x, y, width, height)) >
      DIFFERING_SHARE,
  )
  expect(changed.map(({ name }) => name)).toEqual([])
}
