import { createDocumentTheme } from '../theme-pages'

export const cinematicCentered = createDocumentTheme({
  themeId: 'cinematic-centered',
  isDressedByRules: true,
  pages: {
    'dialogue-box': { recipeBase: 'centred-dialogue' },
    'history-screen': { firstTemplateId: 'mtxhmk1q-3128' },
    'input-dialog': { firstTemplateId: 'mtxhmk1r-3171' },
    'message-alert': { firstTemplateId: 'mtxhmk1s-3223' },
    'message-confirm': { firstTemplateId: 'mtxhmk1s-3223' },
    'save-screen': { firstTemplateId: 'mtxhmk1v-3455' },
  },
})
