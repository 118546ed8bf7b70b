import { createDocumentTheme } from '../theme-pages'

export const sceneElectric = createDocumentTheme({
  themeId: 'scene-electric',
  isDressedByRules: true,
  pages: {
    'dialogue-box': { recipeBase: 'scene-dialogue' },
    'input-dialog': { firstTemplateId: 'mtxhmjz2-1526' },
    'message-alert': { firstTemplateId: 'mtxhmjz5-1593' },
    'message-confirm': { firstTemplateId: 'mtxhmjz5-1593' },
    'save-screen': { firstTemplateId: 'mtxhmjzb-1835' },
  },
})
