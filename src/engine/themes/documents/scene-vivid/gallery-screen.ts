// The gallery of both scene themes.
import { SELECTED_SHELL_THEME_RECIPES } from '../../data/recipes'
import type { ThemePageDesign } from '../theme-pages'

export function sceneGalleryScreen(themeId: 'scene-vivid' | 'scene-electric'): ThemePageDesign {
  const { canvas, border } = SELECTED_SHELL_THEME_RECIPES[themeId].palette
  return {
    change: {
      // The cards have a ground of their own, whose edges the texts must not touch.
      'track-index': { rect: { x: 18 } },
      'track-title': { rect: { x: 72, y: 8, w: 392 } },
      'track-artist': { rect: { x: 72, y: 38, w: 392 } },
      'fragment-title': { rect: { x: 16, y: 168, w: 328 } },
      'fragment-description': { rect: { x: 16, y: 206, w: 328 } },
      // The wash is thin here, and the scene behind it may be as dark as the text.
      'music-player/surface': { style: { fill: `${canvas}e6`, borderColor: border, borderWidth: 1 } },
    },
  }
}
