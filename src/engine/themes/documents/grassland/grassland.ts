/*
 * Gathers the page designs into one theme, keyed by page id. Most pages bring their own edits,
 * while the input dialog and the two message boxes carry nothing but a flag.
 */
import { createDocumentTheme } from '../theme-pages'
import { choiceDialog } from './choice-dialog'
import { dialogueBox, dialogueLayout } from './dialogue'
import { galleryScreen } from './gallery-screen'
import { historyScreen } from './history-screen'
import { loadingScreen } from './loading-screen'
import { paragraphs } from './paragraphs'
import { saveScreen } from './save-screen'
import { settingsScreen } from './settings-screen'
import { titleScreen } from './title-screen'
import { toolbar } from './toolbar'

/**
 * Set per page, as the theme itself has this flag off.
 */
const BY_RULES = { isDressedByRules: true }

/**
 * Where `paragraphs` shares a key with another entry, the later of the two wins.
 */
export const grassland = createDocumentTheme({
  themeId: 'grassland',
  isDressedByRules: false,
  pages: {
    'loading-screen': loadingScreen,
    'choice-dialog': choiceDialog,
    'dialogue-box': dialogueBox,
    'dialogue-layout': dialogueLayout,
    'gallery-screen': galleryScreen,
    'history-screen': historyScreen,
    'input-dialog': BY_RULES,
    'message-alert': BY_RULES,
    'message-confirm': BY_RULES,
    ...paragraphs,
    'save-screen': saveScreen,
    'settings-screen': settingsScreen,
    'title-screen': titleScreen,
    toolbar,
  },
})
