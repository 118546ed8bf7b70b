/*
 * Gathers the page designs of the theme into one object, keyed by page id. Some designs serve two
 * pages: the dialogue box and layout share one object, as do alert and confirm, so an edit to
 * either design shows on both.
 */
import type { ThemeDesign } from '../theme-design'
import { choiceDialog } from './choice-dialog'
import { dialogue } from './dialogue'
import { galleryScreen } from './gallery-screen'
import { historyScreen } from './history-screen'
import { inputDialog } from './input-dialog'
import { loadingScreen } from './loading-screen'
import { messageBox } from './message-box'
import { paragraphs } from './paragraphs'
import { saveScreen } from './save-screen'
import { settingsScreen } from './settings-screen'
import { titleScreen } from './title-screen'
import { toolbar } from './toolbar'

/**
 * The paragraphs spread adds several keys at once; one equal to a key above it would replace that
 * page, and one equal to a key below would be replaced.
 */
export const mascot: ThemeDesign = {
  themeId: 'mascot',
  isDressedByRules: false,
  pages: {
    'loading-screen': loadingScreen,
    'choice-dialog': choiceDialog,
    'dialogue-box': dialogue,
    'dialogue-layout': dialogue,
    'gallery-screen': galleryScreen,
    'history-screen': historyScreen,
    'input-dialog': inputDialog,
    'message-alert': messageBox,
    'message-confirm': messageBox,
    ...paragraphs,
    'save-screen': saveScreen,
    'settings-screen': settingsScreen,
    'title-screen': titleScreen,
    toolbar,
  },
}
