/*
 * Gathers the page designs of one theme into a single record, keyed by page. Most entries pair one
 * key with one imported design. The paragraph designs arrive as a record of their own and are
 * spread in, so their keys are set in that module, and a key equal to one listed above the spread
 * would replace it.
 */
import type { ThemeDesign } from '../theme-design'
import { choiceDialog } from './choice-dialog'
import { dialogueBox, dialogueLayout } from './dialogue'
import { galleryScreen } from './gallery-screen'
import { historyScreen } from './history-screen'
import { inputDialog } from './input-dialog'
import { loadingScreen } from './loading-screen'
import { alertBox, confirmBox } from './message-boxes'
import { paragraphs } from './paragraphs'
import { saveScreen } from './save-screen'
import { settingsScreen } from './settings-screen'
import { titleScreen } from './title-screen'
import { toolbar } from './toolbar'

export const campusNotes: ThemeDesign = {
  themeId: 'campus-notes',
  isDressedByRules: false,
  pages: {
    'loading-screen': loadingScreen,
    'choice-dialog': choiceDialog,
    'dialogue-box': dialogueBox,
    'dialogue-layout': dialogueLayout,
    'input-dialog': inputDialog,
    'message-alert': alertBox,
    'message-confirm': confirmBox,
    ...paragraphs,
    'gallery-screen': galleryScreen,
    'history-screen': historyScreen,
    'save-screen': saveScreen,
    'settings-screen': settingsScreen,
    'title-screen': titleScreen,
    toolbar,
  },
}
