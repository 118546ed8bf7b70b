import { GALLERY_CARD_TEXTS } from '../alike'
import { createDocumentTheme } from '../theme-pages'
import { settingsScreen } from './settings-screen'
import { toolbar } from './toolbar'

export const sceneVivid = createDocumentTheme({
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
})
