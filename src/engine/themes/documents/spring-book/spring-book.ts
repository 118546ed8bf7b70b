/*
 * Declares the spring-book theme as plain data: page names mapped to the edits that set each page
 * apart from its base. Longer page designs are imported, while short ones stand inline. With
 * `isDressedByRules` on, a page is edited after the rules have dressed it, unless its own entry
 * says otherwise.
 */
import type { ThemeDesign } from '../theme-design'
import { galleryScreen } from './gallery-screen'
import { historyScreen } from './history-screen'
import { alertBox, confirmBox } from './message-boxes'
import { saveScreen } from './save-screen'
import { settingsScreen } from './settings-screen'

/** These hold no text. */
const WITHOUT_FONT = { style: { fontFamily: undefined } }

export const springBook: ThemeDesign = {
  themeId: 'spring-book',
  isDressedByRules: true,
  pages: {
    'choice-dialog': { change: { 'choice-dialog-item': WITHOUT_FONT, 'choice-dialog-indicator': WITHOUT_FONT } },
    'dialogue-box': { name: '对话框 · 春日书简', recipeBase: 'spring-book-dialogue' },
    'gallery-screen': galleryScreen,
    'history-screen': historyScreen,
    'input-dialog': { firstTemplateId: 'mtxhmk11-2872', areTemplatesStored: true },
    'message-alert': alertBox,
    'message-confirm': confirmBox,
    'save-screen': saveScreen,
    'settings-screen': settingsScreen,
    // The rules scale the lines to less than the parser's least width.
    toolbar: { change: { 'toolbar-separator': { rect: { w: 1 } } } },
  },
}
