/*
 * Colours the loading background, title and progress bar for this theme; the progress bar's track
 * is a faint tint at 0.2 alpha, so the accent-coloured fill stands out on it.
 */
import { CAMPUS_NOTES_FONT } from '../../data/authored-theme-recipes'
import type { ThemePageDesign } from '../theme-design'
import { PALETTE } from './look'

export const loadingScreen: ThemePageDesign = {
  change: {
    'loading-background': { style: { fill: 'rgba(245,236,220,0.96)' } },
    'loading-title': { style: { fontFamily: CAMPUS_NOTES_FONT, fontWeight: 600, color: PALETTE.text } },
    'loading-progress': {
      style: { fontFamily: CAMPUS_NOTES_FONT, color: PALETTE.text },
      props: { trackColor: 'rgba(213,84,70,0.2)', fillColor: PALETTE.accent },
    },
  },
}
