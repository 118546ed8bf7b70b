import type { ThemePageDesign } from '../theme-design'

/** The large type of the theme needs more room for the icons "QS" and "QL" than the default toolbar has. */
export const toolbar: ThemePageDesign = {
  change: {
    'toolbar-icon': { rect: { x: 28, w: 40 }, style: { textAlign: 'center' } },
    'toolbar-label': { rect: { x: 78 }, style: { textAlign: 'center' } },
  },
}
