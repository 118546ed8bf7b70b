import { createDocumentTheme } from '../theme-pages'

export const weave = createDocumentTheme({
  themeId: 'weave',
  isDressedByRules: true,
  pages: {
    'dialogue-box': { recipeBase: 'scene-dialogue' },
    toolbar: { recipeBase: 'toolbar-buttons' },
  },
})
