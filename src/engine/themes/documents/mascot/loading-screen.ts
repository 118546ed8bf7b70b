/*
 * Recolours the loading page's background, title and progress bar, and empties the text shadows of
 * each by hand instead of through withoutShadows.
 */
import type { ThemePageDesign } from '../theme-design'
import { PALETTE } from './look'

export const loadingScreen: ThemePageDesign = {
  change: {
    'loading-background': { style: { fill: 'rgba(24,18,30,0.96)', textShadows: [] } },
    'loading-title': { style: { color: PALETTE.text, textShadows: [] } },
    'loading-progress': {
      style: { color: PALETTE.text, textShadows: [] },
      props: { trackColor: 'rgba(253,164,175,0.2)', fillColor: PALETTE.accentStrong },
    },
  },
}
