import { fontsReady, loadFont, type VisualUIFontNeed } from './fonts'
import { preloadVisualUIImages, visualUIImagesReady } from './images'

/** Both lists are sorted and free of repeats, so that equal needs compare equal item by item. */
export interface VisualUIAssetNeeds {
  images: string[]
  fonts: VisualUIFontNeed[]
}

/** Only the start of a long text is sampled. */
export const MAX_SAMPLED_TEXT_LENGTH = 2048

export function sortedUnique(texts: Iterable<string>): string[] {
  return [...new Set(texts)].sort()
}

/** Each visible character of the text once, sorted. */
export function glyphSample(text: string): string {
  return sortedUnique(text).join('').replace(/\s/g, '')
}

/** One need for each shorthand, with the characters of all its texts. */
export function mergeFontNeeds(needs: readonly VisualUIFontNeed[]): VisualUIFontNeed[] {
  const texts = new Map<string, string>()
  for (const { css, text } of needs) texts.set(css, (texts.get(css) ?? '') + text)
  return sortedUnique(texts.keys()).map((css) => ({ css, text: glyphSample(texts.get(css) ?? '') }))
}

export function mergeAssetNeeds(first: VisualUIAssetNeeds, second: VisualUIAssetNeeds): VisualUIAssetNeeds {
  return {
    images: sortedUnique([...first.images, ...second.images]),
    fonts: mergeFontNeeds([...first.fonts, ...second.fonts]),
  }
}

export function visualUIAssetsReady({ images, fonts }: VisualUIAssetNeeds): boolean {
  return visualUIImagesReady(images) && fontsReady(fonts)
}

/** Rejects with the first failure. */
export async function preloadVisualUIAssets({ images, fonts }: VisualUIAssetNeeds): Promise<void> {
  await Promise.all([preloadVisualUIImages(images), ...fonts.map(loadFont)])
}
