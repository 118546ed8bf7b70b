import type { ThemeDesign } from '../theme-pages'
import { galleryScreen } from './gallery-screen'
import { historyScreen } from './history-screen'
import { alertBox, confirmBox } from './message-boxes'
import { saveScreen } from './save-screen'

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
    'input-dialog': {
      firstTemplateId: 'mtxhmk11-2872',
      areTemplatesStored: true,
      change: {
        'input-error': { rect: { y: 378, h: 32 }, style: { color: '#186a8e', fontSize: 22 } },
        'input-counter': { style: { color: 'rgba(75,44,41,0.74)' } },
        'input-confirm': { style: { color: '#fffaf4' } },
      },
    },
    'message-alert': alertBox,
    'message-confirm': confirmBox,
    // Under the light veil the plain page's grey would vanish.
    paragraph: { change: { paragraph: { props: { inactiveColor: '#4a4844' } } } },
    'save-screen': saveScreen,
    // Few fonts have the sign that the rules write here.
    'settings-screen': { change: { 'spring-book-display-fullscreen-symbol': { props: { text: '□' } } } },
    // The rules scale the lines to less than the parser's least width.
    toolbar: { change: { 'toolbar-separator': { rect: { w: 1 } } } },
  },
}
