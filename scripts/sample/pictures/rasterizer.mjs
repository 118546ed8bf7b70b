import { chromium } from 'playwright'
import { launchOptions } from '../../chromium.mjs'

/**
 * Runs in the page.
 * @param {{ svg: string, scale: number, type: string, quality?: number }} job
 */
async function encode({ svg, scale, type, quality }) {
  const image = new Image()
  image.src = URL.createObjectURL(new Blob([svg], { type: 'image/svg+xml' }))
  await image.decode()
  const canvas = document.createElement('canvas')
  canvas.width = Math.round(image.width * scale)
  canvas.height = Math.round(image.height * scale)
  canvas.getContext('2d', { willReadFrequently: true })?.drawImage(image, 0, 0, canvas.width, canvas.height)
  URL.revokeObjectURL(image.src)
  return canvas.toDataURL(type, quality).replace(/^.*,/, '')
}

export async function openRasterizer() {
  const browser = await chromium.launch(launchOptions())
  const page = await browser.newPage()
  /** @type {(job: Parameters<typeof encode>[0]) => Promise<Buffer>} */
  const rasterize = async (job) => Buffer.from(await page.evaluate(encode, job), 'base64')
  return {
    /** @type {(svg: string, scale: number, quality: number) => Promise<Buffer>} */
    toWebP: (svg, scale, quality) => rasterize({ svg, scale, type: 'image/webp', quality }),
    /** @type {(svg: string, scale: number) => Promise<Buffer>} */
    toPng: (svg, scale) => rasterize({ svg, scale, type: 'image/png' }),
    close: () => browser.close(),
  }
}
