import { expect } from 'vitest'
import { type Game, PATIENCE } from './game'

/** The stage above the dialogue box, where no cursor blinks. */
const STAGE = { x: 0, y: 0, width: 480, height: 180 }
const PATCH_PX = 20
/** Of 255. Two drawings of one stage differ by a few steps; a character who is missing, by a hundred. */
const TOLERANCE = 16

/** The colour channels of a screenshot, averaged over patches. */
export type Picture = number[]

async function takePicture({ page }: Game): Promise<Picture> {
  const png = (await page.screenshot({ clip: STAGE })).toString('base64')
  const size = { resizeWidth: STAGE.width / PATCH_PX, resizeHeight: STAGE.height / PATCH_PX }
  return page.evaluate(
    async ({ png, size }) => {
      const file = new Blob([Uint8Array.from(atob(png), (byte) => byte.charCodeAt(0))])
      const bitmap = await createImageBitmap(file, { ...size, resizeQuality: 'high' })
      const context = new OffscreenCanvas(bitmap.width, bitmap.height).getContext('2d', { willReadFrequently: true })
      if (!context) throw new Error('No canvas to read the screenshot with')
      context.drawImage(bitmap, 0, 0)
      return [...context.getImageData(0, 0, bitmap.width, bitmap.height).data]
    },
    { png, size },
  )
}

function distance(one: Picture, other: Picture): number {
  return Math.max(...one.map((value, index) => Math.abs(value - (other[index] ?? 0))))
}

/** The stage once its motions have ended. */
export async function takeStillPicture(game: Game): Promise<Picture> {
  let picture = await takePicture(game)
  async function movement(): Promise<number> {
    const previous = picture
    await game.passFrames(20)
    picture = await takePicture(game)
    return distance(previous, picture)
  }
  await expect.poll(movement, PATIENCE).toBeLessThan(3)
  return picture
}

const pollDistance = (game: Game, picture: Picture) =>
  expect.poll(async () => distance(await takePicture(game), picture), PATIENCE)

export async function expectPicture(game: Game, picture: Picture): Promise<void> {
  await pollDistance(game, picture).toBeLessThan(TOLERANCE)
}

export async function expectOtherPicture(game: Game, picture: Picture): Promise<void> {
  await pollDistance(game, picture).toBeGreaterThan(3 * TOLERANCE)
}
