import { createDocumentTheme } from '../theme-pages'

export const springBook = createDocumentTheme({
  themeId: 'spring-book',
  isDressedByRules: true,
  pages: {
    'dialogue-box': { recipeBase: 'spring-book-dialogue' },
    'history-screen': { firstTemplateId: 'mtxhmk10-2866' },
    'input-dialog': { firstTemplateId: 'mtxhmk11-2872' },
    'message-alert': { firstTemplateId: 'mtxhmk13-2887' },
    'message-confirm': { firstTemplateId: 'mtxhmk13-2887' },
    'save-screen': { firstTemplateId: 'mtxhmk15-2897', areTemplatesStored: true },
  },
})
