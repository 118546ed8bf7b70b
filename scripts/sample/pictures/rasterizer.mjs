import { chromium } from 'playwright'
import { launchOptions } from '../../chromium.mjs'

/**
 * Runs in the page.
 * @param {{ svg: string, scale: number, quality: number }} job
 */
async function encode({ svg, scale, quality }) {
  const image = new Image()
  image.src = URL.createObjectURL(new Blob([svg], { type: 'image/svg+xml' }))
  await image.decode()
  const canvas = document.createElement('canvas')
  canvas.width = Math.round(image.width * scale)
  canvas.height = Math.round(image.height * scale)
  canvas.getContext('2d', { willReadFrequently: true })?.drawImage(image, 0, 0, canvas.width, canvas.height)
  URL.revokeObjectURL(image.src)
  return canvas.toDataURL('image/webp', quality).replace(/^.*,/, '')
}

export async function openRasterizer() {
  const browser = await chromium.launch(launchOptions())
  const page = await browser.newPage()
  return {
    /** @type {(svg: string, scale: number, quality: number) => Promise<Buffer>} */
    toWebP: async (svg, scale, quality) => Buffer.from(await page.evaluate(encode, { svg, scale, quality }), 'base64'),
    close: () => browser.close(),
  }
}
