import { createDocumentTheme } from '../theme-pages'
import { settingsScreen } from './settings-screen'
import { titleScreen } from './title-screen'
import { toolbar } from './toolbar'

export const weave = createDocumentTheme({
  themeId: 'weave',
  isDressedByRules: true,
  pages: {
    'dialogue-box': { recipeBase: 'scene-dialogue' },
    'history-screen': { firstTemplateId: 'mtxhmk00-2260' },
    'input-dialog': { firstTemplateId: 'mtxhmk02-2309' },
    'message-alert': { firstTemplateId: 'mtxhmk05-2376' },
    'message-confirm': { firstTemplateId: 'mtxhmk05-2376' },
    'save-screen': { firstTemplateId: 'mtxhmk0b-2618' },
    'settings-screen': settingsScreen,
    'title-screen': titleScreen,
    toolbar,
  },
})
