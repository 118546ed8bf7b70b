// The town's own menus, on the paper, in the red and with the ink of its map.

import { choice, message, question } from '../screens/dialogs.mjs'
import { button, element, screen, writeScreens } from '../screens/elements.mjs'
import { history, saves, settings } from '../screens/menus.mjs'
import { loading, toolbar } from '../screens/stage.mjs'
import { EXTENSION_ID } from './story/calls.mjs'

const INK = '#141414'
const RED = '#c51926'
const CREAM = '#fbf1dc'
const WHITE = '#fffdfa'
const BROWN = '#764915'
const FONT = '"PingFang SC", "Microsoft YaHei", "Noto Sans CJK SC", sans-serif'

const DOTTED_PAPER = `radial-gradient(circle, rgba(118, 73, 21, 0.13) 0 2px, transparent 2.6px) 0 0 / 14px 14px, ${CREAM}`
const DOTTED_VEIL =
  'radial-gradient(circle, rgba(20, 20, 20, 0.45) 0 3px, transparent 3.6px) 0 0 / 14px 14px, rgba(20, 20, 20, 0.66)'

/** A button stands off the paper, and goes down when it is pressed. */
const STANDING =
  'box-shadow: 6px 7px 0 #141414; transition: transform 90ms, box-shadow 90ms; ' +
  '&:hover { transform: translate(2px, 2px); box-shadow: 4px 5px 0 #141414; } ' +
  '&:active { transform: translate(6px, 7px); box-shadow: 0 0 0 #141414; } ' +
  '&:focus-visible { outline: 6px solid #ffcc62; outline-offset: 4px; }'

const EDGE = { borderColor: INK, borderWidth: 4, radius: 0 }
const BUTTON = { ...EDGE, fontWeight: 800, color: INK, fill: WHITE, customCss: STANDING }

const look = {
  font: FONT,
  text: INK,
  muted: BROWN,
  accent: RED,
  onAccent: WHITE,
  card: { ...EDGE, fill: WHITE },
  emptyCard: { ...EDGE, fill: 'rgba(255, 253, 250, 0.6)' },
  button: BUTTON,
  mainButton: { ...BUTTON, color: WHITE, fill: RED },
  field: { ...EDGE, fill: WHITE, color: INK },
  dialog: { ...EDGE, borderWidth: 5, fill: DOTTED_PAPER, customCss: 'box-shadow: 14px 16px 0 #c51926;' },
  veil: [element('veil', 'rect', [0, 0, 1920, 1080], { style: { fill: DOTTED_VEIL } })],
  ground: [
    element('paper', 'rect', [36, 26, 1848, 1024], { style: { fill: DOTTED_PAPER, borderWidth: 5, borderColor: INK } }),
  ],
  heading: (/** @type {import('@engine/types/visual-ui').VisualUIProps} */ props) => [
    element('ribbon', 'rect', [96, 52, 420, 100], { style: { fill: RED, borderWidth: 5, borderColor: INK } }),
    element('title', 'text', [96, 52, 420, 100], {
      style: { fontFamily: FONT, fontSize: 60, fontWeight: 900, color: WHITE, textAlign: 'center' },
      props,
    }),
  ],
  close: { text: '返回', box: /** @type {[number, number, number, number]} */ ([1584, 56, 240, 92]) },
  tabs: { fontWeight: 800, color: WHITE, radius: 0, borderColor: RED },
  tabsProps: {
    variant: 'pill',
    gap: 12,
    activeFill: RED,
    inactiveFill: WHITE,
    inactiveColor: INK,
    hoverFill: '#e9d8b4',
    barFill: WHITE,
    containerBorderColor: INK,
  },
  track: '#e9d8b4',
  sliderProps: {
    trackHeight: 16,
    trackRadius: 0,
    thumbSize: 48,
    thumbFill: WHITE,
    thumbRingColor: INK,
    thumbRingWidth: 4,
    thumbShadow: 'none',
    valueFontFamily: FONT,
    valueWidth: 84,
  },
  switchProps: {
    trackOnFill: RED,
    trackOnBorderColor: INK,
    trackOffFill: '#e9d8b4',
    trackOffBorderColor: INK,
    trackBorderWidth: 4,
    thumbOnFill: WHITE,
    thumbOffFill: WHITE,
  },
  selectProps: {
    menuFill: WHITE,
    menuBorderColor: INK,
    menuBorderWidth: 4,
    menuTextColor: INK,
    menuSelectedFill: '#e9d8b4',
    menuHoverFill: CREAM,
    optionHeight: 92,
    menuShadowColor: 'transparent',
  },
  tones: { info: RED, success: '#2f7d4f', warning: RED, danger: RED },
  option: {
    style: { ...EDGE, fill: CREAM, customCss: 'box-shadow: 6px 7px 0 #141414;' },
    props: { hoverFill: '#ffcc62', pressedFill: '#e9a92f', disabledFill: '#cfc4ae' },
    textProps: { disabledColor: BROWN },
  },
}

/** @type {(id: string, y: number, label: string, action: object, style?: object) => import('@engine/types/visual-ui').VisualUIElement} */
const entry = (id, y, label, action, style) =>
  button(look, id, [122, y, 440, 112], label, action, { fontSize: 52, ...style })

/** The picture behind it has the game's name. */
const title = screen('标题画面', [
  entry('start', 392, '开始游戏', { type: 'system.newGame' }, look.mainButton),
  entry('continue', 524, '继续', { type: 'system.continue' }),
  entry('load', 656, '读取存档', { type: 'system.openSlot', slot: 'load' }),
  entry('settings', 788, '设置', { type: 'system.openSlot', slot: 'settings' }),
  entry('exit', 920, '退出', { type: 'system.exit' }),
])

/**
 * The map of the game's package leads to its saves, but neither to the settings nor back to the title.
 * @param {import('@engine/types/visual-ui').VisualUIDocument} page
 */
function mapWithMenus(page) {
  const save = page.elements.find(({ id }) => id === 'save')
  if (!save) throw new Error("The map's page has changed: it lacks the button for saving.")
  const pitch = 120
  const additions = [
    { slot: 'settings', label: '设置' },
    { slot: 'title', label: '标题' },
  ]
  const shift = additions.length * pitch
  return {
    ...page,
    elements: page.elements.flatMap((item) => {
      const { id, rect, props } = item
      if (id === 'toolbar-error') return { ...item, rect: { ...rect, y: 132 } }
      if (rect.y !== save.rect.y || item.type !== 'button') return item
      const taller = { ...item, rect: { ...rect, x: rect.x - shift, h: 96 } }
      if (id !== 'load') return taller
      const added = additions.map(({ slot, label }, index) => ({
        ...taller,
        id: slot,
        refId: slot,
        name: `按钮_${label}`,
        rect: { ...taller.rect, x: taller.rect.x + (index + 1) * pitch },
        props: { ...props, text: label },
        events: { onClick: { type: 'system.openSlot', slot } },
      }))
      return [taller, ...added]
    }),
  }
}

/** @type {(folder: URL, mapPage: import('@engine/types/visual-ui').VisualUIDocument) => void} */
export function writeMenus(folder, mapPage) {
  writeScreens(new URL('@qev.internal.default-shell/', folder), {
    'title-screen': title,
    'save-screen': saves(look),
    'settings-screen': settings(look),
    'history-screen': history(look),
    'message-box': message(look),
    'input-dialog': question(look),
    'choice-dialog': choice(look, 400),
    'loading-screen': loading(look, DOTTED_PAPER),
    toolbar: toolbar({ ...look, text: CREAM, accent: '#ffcc62' }, { box: [230, 996, 1420, 80] }),
  })
  writeScreens(folder, { [`@${EXTENSION_ID}/varnel-map-hud`]: mapWithMenus(mapPage) })
}
