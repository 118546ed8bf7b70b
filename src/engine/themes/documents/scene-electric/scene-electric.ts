import { GALLERY_CARD_TEXTS } from '../alike'
import { settingsScreen } from '../scene-vivid/settings-screen'
import { toolbar } from '../scene-vivid/toolbar'
import type { ThemeDesign } from '../theme-pages'

export const sceneElectric: ThemeDesign = {
  themeId: 'scene-electric',
  isDressedByRules: true,
  pages: {
    'dialogue-box': { recipeBase: 'scene-dialogue' },
    'gallery-screen': { change: GALLERY_CARD_TEXTS },
    'input-dialog': { firstTemplateId: 'mtxhmjz2-1526' },
    'message-alert': { firstTemplateId: 'mtxhmjz5-1593' },
    'message-confirm': { firstTemplateId: 'mtxhmjz5-1593' },
    'save-screen': { firstTemplateId: 'mtxhmjzb-1835' },
    'settings-screen': settingsScreen,
    toolbar,
  },
}
