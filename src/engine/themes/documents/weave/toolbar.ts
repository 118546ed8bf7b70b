import { CURATED_SHELL_DESIGNS } from '../../data/curated-shell-designs'
import type { ThemePageDesign } from '../theme-design'

export const toolbar: ThemePageDesign = {
  change: {
    // Its custom CSS draws the paper, with round corners.
    toolbar: { style: { fill: 'transparent' } },
    // The default toolbar's accent is too pale for paper.
    'toolbar-button': { props: { accentColor: CURATED_SHELL_DESIGNS.weave.accent } },
  },
}
