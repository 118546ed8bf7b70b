// What stands on the stage itself: the title's entries, the buttons under a line, and the wait for pictures.
import { element, FADE, NORMAL, part, screen, text } from './elements.mjs'

/**
 * @import { VisualUIDocument, VisualUIStyle } from '@engine/types/visual-ui'
 * @import { Box, Look } from './elements.mjs'
 */

const ACTIONS = {
  skip: '跳过',
  auto: '自动',
  save: '存档',
  load: '读档',
  quickSave: '快存',
  quickLoad: '快读',
  history: '历史',
  settings: '设置',
  hide: '隐藏',
}

/** @type {(look: Look, bar: { box: Box, ground?: VisualUIStyle, text?: VisualUIStyle }) => VisualUIDocument} */
export function toolbar(look, { box, ground, text: textStyle }) {
  const [x, y, w, h] = box
  const actions = Object.entries(ACTIONS)
  const width = w / actions.length
  const common = { anchor: /** @type {const} */ ('b'), animation: FADE }
  return {
    ...screen('对话工具栏', [
      element('toolbar', 'rect', box, {
        ...common,
        style: { fill: 'transparent', ...ground },
        props: { toolbarBackdrop: true, toolbarOriginId: 'toolbar' },
      }),
      ...actions.map(([action, label], index) =>
        element(`toolbar-${action}`, 'button', [x + index * width, y, width, h], {
          ...common,
          props: {
            __smartTemplateRole: 'toolbar-button',
            toolbarAction: action,
            toolbarLabel: label,
            toolbarOriginId: 'toolbar',
            toolbarStandalone: true,
            accentColor: look.accent,
          },
          children: [
            {
              ...part([4, 8, width - 8, h - 16], 'rect', { fill: 'transparent', radius: look.card.radius }),
              id: `toolbar-${action}-surface`,
              props: { __smartTemplateAction: action, __smartTemplateRole: 'toolbar-surface' },
            },
            {
              ...text(look, `toolbar-${action}-label`, [0, 0, width, h], label, {
                fontSize: 36,
                letterSpacing: 2,
                textAlign: 'center',
                ...textStyle,
              }),
              props: { text: label, __smartTemplateRole: 'toolbar-label' },
            },
          ],
        }),
      ),
    ]),
    transition: undefined,
  }
}

/** @type {(look: Look, background: string) => VisualUIDocument} */
export const loading = (look, background) =>
  screen('加载', [
    element('ground', 'rect', [0, 0, 1920, 1080], { style: { fill: background } }),
    text(look, 'message', [560, 440, 800, 80], '正在加载…', { fontSize: 44, textAlign: 'center' }),
    element('progress', 'loading-progress', [660, 540, 600, 90], {
      style: { fontFamily: look.font, fontSize: NORMAL, color: look.text },
      props: { showPercentage: true, trackHeight: 10, trackColor: look.track, fillColor: look.accent },
    }),
  ])
