import { GALLERY_CARD_TEXTS } from '../alike'
import type { ThemeDesign } from '../theme-pages'
import { settingsScreen } from './settings-screen'
import { toolbar } from './toolbar'

export const sceneVivid: ThemeDesign = {
  themeId: 'scene-vivid',
  isDressedByRules: true,
  pages: {
    'dialogue-box': { recipeBase: 'scene-dialogue' },
    'gallery-screen': { change: GALLERY_CARD_TEXTS },
    'input-dialog': { firstTemplateId: 'mtxhmjy1-701' },
    'message-alert': { firstTemplateId: 'mtxhmjy3-783' },
    'message-confirm': { firstTemplateId: 'mtxhmjy3-783' },
    'settings-screen': settingsScreen,
    toolbar,
  },
}
