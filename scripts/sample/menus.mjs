// Writes the sample game's menus, `npm run sample:menus`, in the colours of its dusk and its lamp. The files are committed.
import { choice, message, question } from './screens/dialogs.mjs'
import { button, element, screen, writeScreens } from './screens/elements.mjs'
import { gallery } from './screens/gallery.mjs'
import { history, saves, settings } from './screens/menus.mjs'
import { loading, toolbar } from './screens/stage.mjs'

const SCREENS = new URL('../../samples/demo/ui/@qev.internal.default-shell/', import.meta.url)

const LAMP = '#f3c878'
const PAPER = '#f3eee2'
const NIGHT = '#14172f'
const FONT = '"PingFang SC", "Microsoft YaHei", sans-serif'

const EDGE = { borderColor: 'rgba(243, 200, 120, 0.3)', borderWidth: 2, radius: 16 }
const CARD = { ...EDGE, fill: 'rgba(38, 44, 86, 0.72)' }
const BUTTON = {
  ...CARD,
  color: PAPER,
  customCss: `&:hover { color: ${LAMP}; } &:focus-visible { outline: 4px solid ${LAMP}; outline-offset: 4px; }`,
}

const look = {
  font: FONT,
  text: PAPER,
  muted: 'rgba(243, 238, 226, 0.72)',
  accent: LAMP,
  onAccent: NIGHT,
  card: CARD,
  emptyCard: { ...CARD, fill: 'rgba(38, 44, 86, 0.4)' },
  button: BUTTON,
  mainButton: { ...BUTTON, fill: LAMP, color: NIGHT, customCss: `&:hover { color: ${NIGHT}; }` },
  field: { ...EDGE, fill: 'rgba(8, 10, 28, 0.7)', color: PAPER },
  dialog: { ...EDGE, radius: 24, fill: 'linear-gradient(172deg, #222a56, #10132b)' },
  veil: [element('veil', 'rect', [0, 0, 1920, 1080], { style: { fill: 'rgba(13, 14, 36, 0.62)', backdropBlur: 14 } })],
  ground: [element('ground', 'rect', [0, 0, 1920, 1080], { style: { fill: 'rgba(13, 14, 36, 0.68)' } })],
  heading: (/** @type {import('@engine/types/visual-ui').VisualUIProps} */ props) => [
    element('title', 'text', [96, 44, 900, 96], {
      style: { fontFamily: FONT, fontSize: 64, fontWeight: 700, letterSpacing: 6, color: '#fff3d6' },
      props,
    }),
    element('title-line', 'rect', [98, 144, 96, 5], { style: { fill: LAMP, radius: 3 } }),
  ],
  close: { text: '×', box: /** @type {import('./screens/elements.mjs').Box} */ ([1720, 40, 104, 104]) },
  tabs: { fontWeight: 600, color: '#fff3d6', borderColor: LAMP },
  tabsProps: { inactiveColor: 'rgba(243, 238, 226, 0.72)', indicatorHeight: 5, gap: 8 },
  track: 'rgba(243, 238, 226, 0.2)',
  sliderProps: { trackHeight: 12, thumbSize: 46, thumbFill: '#fff3d6', valueFontFamily: FONT, valueWidth: 84 },
  switchProps: { thumbOnFill: NIGHT },
  selectProps: { menuFill: '#1a1f42', menuBorderColor: LAMP, optionHeight: 92 },
  tones: { info: LAMP, success: '#9fd8a8', warning: LAMP, danger: '#f5a08a' },
  option: {
    style: { ...EDGE, fill: 'rgba(20, 24, 54, 0.92)' },
    props: { hoverFill: 'rgba(56, 64, 122, 0.97)', pressedFill: 'rgba(110, 98, 96, 0.97)' },
    textProps: { hoverColor: '#fff3d6' },
  },
}

const ENTRIES = {
  开始游戏: { type: 'system.newGame' },
  继续: { type: 'system.continue' },
  读取存档: { type: 'system.openSlot', slot: 'load' },
  鉴赏: { type: 'system.openSlot', slot: 'gallery' },
  设置: { type: 'system.openSlot', slot: 'settings' },
  退出: { type: 'system.exit' },
}

const title = screen('标题画面', [
  element('shade', 'rect', [0, 0, 1920, 1080], {
    style: { fill: 'linear-gradient(90deg, rgba(16, 14, 44, 0.62), rgba(16, 14, 44, 0) 55%)' },
  }),
  element('title', 'text', [660, 110, 900, 180], {
    style: {
      fontFamily: FONT,
      fontSize: 132,
      fontWeight: 700,
      letterSpacing: 18,
      color: '#fff3d6',
      textAlign: 'center',
      customCss: 'text-shadow: 0 4px 28px rgba(20, 12, 48, 0.7);',
    },
    props: { text: '灯塔来信' },
  }),
  ...Object.entries(ENTRIES).map(([label, action], index) =>
    button(look, `entry-${index}`, [112, 300 + index * 122, 460, 120], label, action, {
      fontSize: 56,
      fontWeight: 600,
      fill: 'transparent',
      borderWidth: 0,
      textAlign: 'left',
      customCss: `justify-content: flex-start; padding-left: 32px; text-shadow: 0 2px 16px rgba(0, 0, 0, 0.7); &:hover { color: ${LAMP}; } &:focus-visible { outline: 3px solid ${LAMP}; outline-offset: -12px; }`,
    }),
  ),
])

writeScreens(SCREENS, {
  'title-screen': title,
  'save-screen': saves(look),
  'settings-screen': settings(look),
  'history-screen': history(look),
  'gallery-screen': gallery(look),
  'message-box': message(look),
  'input-dialog': question(look),
  'choice-dialog': choice(look),
  'loading-screen': loading(look, NIGHT),
  toolbar: toolbar(look, {
    box: [72, 976, 1776, 100],
    ground: { ...EDGE, borderWidth: 0, fill: 'rgba(13, 19, 40, 0.66)' },
  }),
})
