import { createDocumentTheme } from '../theme-pages'
import { paragraph } from './paragraph'
import { titleScreen } from './title-screen'

export const classic = createDocumentTheme({
  themeId: 'classic',
  isDressedByRules: true,
  pages: {
    'history-screen': { firstTemplateId: 'mtxhmjxc-289' },
    'input-dialog': { firstTemplateId: 'mtxhmjxc-295' },
    'message-alert': { firstTemplateId: 'mtxhmjxd-310' },
    'message-confirm': { firstTemplateId: 'mtxhmjxd-310' },
    paragraph,
    'save-screen': { firstTemplateId: 'mtxhmjxg-320' },
    'title-screen': titleScreen,
  },
})
