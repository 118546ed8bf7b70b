// The menus that cover the game: saves, settings and history.
import {
  button,
  buttonPart,
  element,
  LARGE,
  NORMAL,
  part,
  SMALL,
  screen,
  template,
  text,
  textPart,
} from './elements.mjs'

/**
 * @import { VisualUIDocument, VisualUIElement, VisualUIProps } from '@engine/types/visual-ui'
 * @import { Box, Look, Size } from './elements.mjs'
 */

/** What stands below the heading. */
export const BODY = { x: 96, y: 176, w: 1728, h: 848 }
const GAP = 24
const PAGER = /** @type {Size} */ ([640, 96])
const SLOT = /** @type {Size} */ ([(BODY.w - 2 * GAP) / 3, (BODY.h - PAGER[1] - 16 - GAP) / 2])

/** @type {(look: Look, title: string, elements: VisualUIElement[], titleProps?: VisualUIProps) => VisualUIDocument} */
export const menu = (look, title, elements, titleProps) =>
  screen(title, [
    ...look.veil,
    ...look.ground,
    ...look.heading({ text: title, ...titleProps }),
    button(look, 'close', look.close.box, look.close.text, { type: 'ui.close' }),
    ...elements,
  ])

/** @type {(look: Look) => VisualUIElement} */
export const pager = (look) =>
  template('save-pagination', 1, PAGER, {
    'pagination-previous': buttonPart(look, [0, 4, 200, 84], '‹', { fontSize: LARGE }),
    'pagination-label': textPart(look, [200, 4, 240, 84], '{{pagination.current}} / {{pagination.total}}', {
      fontSize: NORMAL,
      textAlign: 'center',
    }),
    'pagination-next': buttonPart(look, [440, 4, 200, 84], '›', { fontSize: LARGE }),
  })

/** An empty slot takes a save, but has none to load. */
const DEAD_SLOTS = '[data-visual-ui-save-slot-id] > button:disabled { opacity: 0.45; transition: opacity 200ms 400ms; }'

/** @type {(look: Look) => VisualUIDocument} One screen for both, which is open either to save or to load. */
export function saves(look) {
  const [w, h] = SLOT
  /** @type {Box} */
  const number = [0, 0, 92, 56]
  const tag = { textAlign: 'center', fontWeight: 700 }
  const empty = textPart(look, [0, h / 2 - 40, w, 80], '空', { fontSize: NORMAL, textAlign: 'center' })
  const grid = element('slots', 'save-grid', [BODY.x, BODY.y, BODY.w, BODY.h], {
    style: { radius: look.card.radius, borderColor: look.accent, customCss: DEAD_SLOTS },
    props: { cols: 3, rows: 2, gap: GAP, totalSlots: 30, confirmOverwrite: true },
    children: [
      template('save-slot', 3, SLOT, {
        surface: part([0, 0, w, h], 'rect', look.card),
        'slot-image': part([6, 6, w - 12, h - 116], 'image', {}, { asset: '{{slot.image}}', fit: 'cover' }),
        'slot-number': part(number, 'rect', { fill: look.accent }),
        'slot-index': textPart(look, number, '{{slot.index}}', { ...tag, color: look.onAccent }),
        'slot-time': textPart(look, [20, h - 108, w - 40, 48], '{{slot.time}}', { color: look.muted }),
        'slot-text': textPart(look, [20, h - 60, w - 40, 48], '{{slot.text}}'),
      }),
      template('save-empty-slot', 1, SLOT, {
        surface: part([0, 0, w, h], 'rect', look.emptyCard),
        'slot-index': textPart(look, number, '{{slot.index}}', { ...tag, color: look.muted }),
        'slot-empty': { ...empty, props: { ...empty.props, textByGridMode: { save: '存在这里', load: '没有存档' } } },
      }),
      pager(look),
    ],
  })
  return menu(look, '存档', [grid], { textByGridMode: { save: '保存进度', load: '读取存档' } })
}

/** @typedef {{ label: string, type: string, props: VisualUIProps }} Setting */

const TABS_HEIGHT = 100
const ROW_HEIGHT = 118
const FOOT = 920

/** @type {Record<string, Setting[]>} */
const SETTINGS = {
  音量: [
    { label: '主音量', type: 'slider', props: { bind: 'masterVolume', value: 80 } },
    { label: '背景音乐', type: 'slider', props: { bind: 'bgmVolume', value: 80 } },
    { label: '音效', type: 'slider', props: { bind: 'seVolume', value: 80 } },
    { label: '语音', type: 'slider', props: { bind: 'voiceVolume', value: 80 } },
  ],
  文本与播放: [
    { label: '文字速度', type: 'slider', props: { bind: 'textSpeed', value: 50 } },
    { label: '自动播放速度', type: 'slider', props: { bind: 'autoModeTextSpeed', value: 50 } },
    { label: '跳过', type: 'select', props: { bind: 'skipMode', options: ['仅跳过已读', '跳过全部'], value: 0 } },
    { label: '换行时停止语音', type: 'switch', props: { bind: 'stopVoiceOnNextDialogue', value: true } },
  ],
  显示: [{ label: '全屏', type: 'switch', props: { bind: 'fullscreen', value: false } }],
}

/** @type {(look: Look) => VisualUIDocument} */
export function settings(look) {
  const top = BODY.y + TABS_HEIGHT + 20
  /** @type {Record<string, { box: (y: number) => Box, props: VisualUIProps }>} */
  const controls = {
    slider: { box: (y) => [660, y, 1070, 100], props: look.sliderProps },
    select: { box: (y) => [660, y + 4, 560, 92], props: look.selectProps },
    switch: { box: (y) => [660, y + 8, 168, 84], props: look.switchProps },
  }
  const pages = Object.values(SETTINGS).flatMap((rows, index) => {
    const tab = { of: 'tabs', index }
    const ground = element(`page-${index}`, 'rect', [BODY.x, top, BODY.w, rows.length * ROW_HEIGHT + 24], {
      tab,
      style: look.card,
    })
    const controlsOfRow = rows.flatMap(({ label, type, props }, row) => {
      const control = controls[type]
      if (!control) throw new Error(`No place for a control of the type "${type}".`)
      const y = top + 12 + row * ROW_HEIGHT + (ROW_HEIGHT - 100) / 2
      const id = `${index}-${row}`
      return [
        text(look, `label-${id}`, [BODY.x + 40, y, 500, 100], label, undefined, { tab }),
        element(`control-${id}`, type, control.box(y), {
          tab,
          style: {
            fontFamily: look.font,
            fontSize: NORMAL,
            ...(type === 'select'
              ? look.field
              : { borderColor: look.accent, color: look.text, ...(type === 'slider' && { fill: look.track }) }),
          },
          props: { ...control.props, ...props },
        }),
      ]
    })
    return [ground, ...controlsOfRow]
  })
  return menu(look, '设置', [
    element('tabs', 'tabs', [BODY.x, BODY.y, BODY.w, TABS_HEIGHT], {
      style: { fontFamily: look.font, fontSize: NORMAL, ...look.tabs },
      props: { tabs: Object.keys(SETTINGS), activeIndex: 0, barHeight: TABS_HEIGHT, ...look.tabsProps },
    }),
    ...pages,
    button(look, 'reset', [BODY.x, FOOT, 320, 100], '恢复默认', { type: 'config.reset' }),
    button(look, 'exit', [BODY.x + BODY.w - 664, FOOT, 320, 100], '退出游戏', { type: 'system.exit' }),
    button(look, 'to-title', [BODY.x + BODY.w - 320, FOOT, 320, 100], '返回标题', {
      type: 'system.openSlot',
      slot: 'title',
    }),
  ])
}

/** The list keeps this much of its width for itself. */
const LIST_PADDING = 64
const LINE = /** @type {Size} */ ([BODY.w - LIST_PADDING, 104])

/**
 * Speakers stand beside their lines and not above them, so that a line without one stands like the others.
 * @type {(look: Look) => VisualUIDocument}
 */
export function history(look) {
  const [w, h] = LINE
  return menu(look, '历史记录', [
    element('lines', 'history-list', [BODY.x, BODY.y, BODY.w, BODY.h], {
      style: { fontFamily: look.font, fontSize: SMALL - 1, borderWidth: 0, ...look.card, color: look.text },
      props: { maxEntries: 200, gap: 12, accentColor: look.accent, emptyText: '还没有可以回看的对话' },
      children: [
        template('history-item', 1, LINE, {
          surface: part([0, 0, w, h], 'rect', { ...look.emptyCard, borderWidth: 0 }),
          'history-speaker': textPart(look, [24, 16, 264, h - 32], '{{entry.speaker}}', {
            fontWeight: 700,
            color: look.accent,
          }),
          'history-text': textPart(look, [304, 16, w - 304 - 128, h - 32], '{{entry.text}}', { fontSize: 36 }),
          'history-voice': buttonPart(look, [w - 108, 10, 84, 84], '▶', { fontSize: SMALL, radius: 999 }),
        }),
      ],
    }),
  ])
}
