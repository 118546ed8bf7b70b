import { VISUAL_UI_SUB_TEMPLATE_APPEARANCE_PROP } from '@engine/ui/visual-ui/document/template-markers'
import type { ThemePageDesign } from '../theme-design'
import { CLOSE_CSS } from './look'

/** Its cards keep the layout of the plain page, and so are marked as that page's. */
const PLAIN = { props: { [VISUAL_UI_SUB_TEMPLATE_APPEARANCE_PROP]: 'dark' } }

export const saveScreen: ThemePageDesign = {
  firstTemplateId: 'mtxhmk15-2897',
  areTemplatesStored: true,
  drop: ['title-accent'],
  change: {
    'close-btn': { style: { customCss: CLOSE_CSS } },
    'save-slot': PLAIN,
    'save-empty-slot': PLAIN,
    'save-pagination': PLAIN,
    'save-scrollbar': PLAIN,
  },
}
