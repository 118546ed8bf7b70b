export function isImageLoaded(image: HTMLImageElement): boolean {
  return image.complete && image.naturalWidth > 0
}

/** Fails only for an image that cannot be drawn: browsers refuse to decode some large ones that they draw well. */
export async function decodeImage(image: HTMLImageElement): Promise<void> {
  try {
    await image.decode?.()
  } catch (error) {
    if (!isImageLoaded(image)) throw error
  }
}

/** Whether the image can be drawn. */
export async function decodeLoadedImage(image: HTMLImageElement): Promise<boolean> {
  return decodeImage(image).then(
    () => true,
    () => false,
  )
}

/** Gives the memory back at once; a phone runs out of it before the collector comes. */
export function releaseCanvas(canvas: HTMLCanvasElement): void {
  canvas.width = 0
  canvas.height = 0
}
