import type { ShellPalette } from '../../data/shell-recipe'
import { GALLERY_CARD_TEXTS } from '../alike'
import type { ThemePageDesign } from '../theme-design'

export function sceneGallery({ canvas, border }: ShellPalette): ThemePageDesign {
  return {
    change: {
      ...GALLERY_CARD_TEXTS,
      // The page's wash ends left of the player, and the scene behind it may be as dark as the text.
      'music-player/surface': { style: { fill: `${canvas}e6`, borderColor: border, borderWidth: 1 } },
    },
  }
}
