// The gallery of both scene themes.
import { SELECTED_SHELL_THEME_RECIPES } from '../../data/recipes'
import { GALLERY_CARD_TEXTS } from '../alike'
import type { ThemePageDesign } from '../theme-pages'

export function sceneGalleryScreen(themeId: 'scene-vivid' | 'scene-electric'): ThemePageDesign {
  const { canvas, border } = SELECTED_SHELL_THEME_RECIPES[themeId].palette
  return {
    change: {
      ...GALLERY_CARD_TEXTS,
      // The wash is thin here, and the scene behind it may be as dark as the text.
      'music-player/surface': { style: { fill: `${canvas}e6`, borderColor: border, borderWidth: 1 } },
    },
  }
}
