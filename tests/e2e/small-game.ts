// A story of three lines and a question, before a picture that is blue on the left and green on the right.
import { fileURLToPath } from 'node:url'
import type { Page } from 'playwright'

export const SMALL_GAME = fileURLToPath(new URL('small-game', import.meta.url))

export const LINES = { home: 'At home.', harbour: 'At the harbour.', tower: 'On the tower.' }

/** The strongest colour in the upper left and the upper right of a picture, and its shape. */
export function describePicture(page: Page, address: string) {
  return page.evaluate(async (source) => {
    const image = Object.assign(new Image(), { src: source })
    await image.decode()
    const context = new OffscreenCanvas(10, 10).getContext('2d')
    context?.drawImage(image, 0, 0, 10, 10)
    const colourAt = (x: number) => {
      const pixel = context?.getImageData(x, 1, 1, 1).data ?? []
      return ['red', 'green', 'blue'].filter((_, channel) => (pixel[channel] ?? 0) > 128).join()
    }
    return { left: colourAt(1), right: colourAt(8), aspect: Number((image.width / image.height).toFixed(1)) }
  }, address)
}

export const THE_STAGE = { left: 'blue', right: 'green', aspect: 1.8 }
