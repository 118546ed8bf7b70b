import type { ThemePageDesign } from '../theme-pages'

/** In the full height of their rows, the thumbs of the switches would be ellipses. */
export const settingsScreen: ThemePageDesign = {
  change: {
    'stopvoice-switch': { rect: { y: 782, h: 48 } },
    'display-switch': { rect: { y: 406, h: 48 } },
  },
}
