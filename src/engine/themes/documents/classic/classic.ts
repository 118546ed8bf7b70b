import type { ThemeDesign } from '../theme-design'
import { dialogueBox } from './dialogue-box'
import { inputDialog } from './input-dialog'
import { paragraph } from './paragraph'
import { titleScreen } from './title-screen'

export const classic: ThemeDesign = {
  themeId: 'classic',
  isDressedByRules: true,
  pages: {
    'dialogue-box': dialogueBox,
    'history-screen': { firstTemplateId: 'mtxhmjxc-289' },
    'input-dialog': inputDialog,
    'message-alert': { firstTemplateId: 'mtxhmjxd-310' },
    'message-confirm': { firstTemplateId: 'mtxhmjxd-310' },
    paragraph,
    'save-screen': { firstTemplateId: 'mtxhmjxg-320' },
    'title-screen': titleScreen,
  },
}
