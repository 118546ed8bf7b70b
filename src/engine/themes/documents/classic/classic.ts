import type { ThemeDesign } from '../theme-pages'
import { dialogueBox } from './dialogue-box'
import { inputDialog } from './input-dialog'
import { paragraph } from './paragraph'
import { HISTORY_PRINT, MESSAGE_PRINT } from './print'
import { titleScreen } from './title-screen'

/** An empty slot is dimmer than a used one, but can be chosen too. */
const EMPTY_PRINT = { style: { color: 'rgba(245,245,240,0.55)' } }

export const classic: ThemeDesign = {
  themeId: 'classic',
  isDressedByRules: true,
  pages: {
    'dialogue-box': dialogueBox,
    'history-screen': { firstTemplateId: 'mtxhmjxc-289', change: HISTORY_PRINT },
    'input-dialog': inputDialog,
    'message-alert': { firstTemplateId: 'mtxhmjxd-310', change: MESSAGE_PRINT },
    'message-confirm': { firstTemplateId: 'mtxhmjxd-310', change: MESSAGE_PRINT },
    paragraph,
    'save-screen': {
      firstTemplateId: 'mtxhmjxg-320',
      change: { 'save-empty-slot/slot-index': EMPTY_PRINT, 'slot-empty': EMPTY_PRINT },
    },
    'title-screen': titleScreen,
  },
}
