import { VISUAL_UI_SUB_TEMPLATE_APPEARANCE_PROP } from '@engine/ui/visual-ui/document/template-markers'
import type { ThemePageDesign } from '../theme-pages'
import { CLOSE_CSS } from './look'

/** Its cards keep the layout of the plain page, and so are marked as that page's. */
const PLAIN = { props: { [VISUAL_UI_SUB_TEMPLATE_APPEARANCE_PROP]: 'dark' } }

/** The rules keep a colour's alpha, with which ink on paper is much fainter than white on the plain page's dark cards. */
const SMALL_PRINT = { style: { color: 'rgba(70,62,39,0.8)' } }
const EMPTY_PRINT = { style: { color: 'rgba(45,40,60,0.7)' } }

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
    // It lies on the picture, which may be as dark as the ink.
    'save-slot/slot-index': { style: { customCss: 'background: rgba(247,241,232,0.86); border-radius: 8px;' } },
    'slot-time': SMALL_PRINT,
    'slot-text': SMALL_PRINT,
    'save-empty-slot/slot-index': EMPTY_PRINT,
    'slot-empty': EMPTY_PRINT,
  },
}
