import { createDocumentTheme } from '../theme-pages'

export const sceneVivid = createDocumentTheme({
  themeId: 'scene-vivid',
  isDressedByRules: true,
  pages: {
    'dialogue-box': { recipeBase: 'scene-dialogue' },
    'input-dialog': { firstTemplateId: 'mtxhmjy1-701' },
    'message-alert': { firstTemplateId: 'mtxhmjy3-783' },
    'message-confirm': { firstTemplateId: 'mtxhmjy3-783' },
  },
})
