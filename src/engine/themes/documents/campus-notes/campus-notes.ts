import { createDocumentTheme } from '../theme-pages'
import { choiceDialog } from './choice-dialog'
import { dialogueBox, dialogueLayout } from './dialogue'
import { historyScreen } from './history-screen'
import { inputDialog } from './input-dialog'
import { loadingScreen } from './loading-screen'
import { alertBox, confirmBox } from './message-boxes'
import { paragraphs } from './paragraphs'
import { saveScreen } from './save-screen'

export const campusNotes = createDocumentTheme({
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
    'gallery-screen': { isDressedByRules: true },
    'history-screen': historyScreen,
    'save-screen': saveScreen,
    'settings-screen': { isDressedByRules: true },
    'title-screen': { isDressedByRules: true },
    toolbar: { isDressedByRules: true },
  },
})
