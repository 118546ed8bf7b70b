import { ACCENT, button, CANVAS, element, INK, page, SOUNDS, text } from './page.mjs'
import { PAINTED_TYPE, PAINTED_WORDS, PAINTS } from './paints.mjs'

/** @import { Fields } from './page.mjs' */

export const STAMPS = 'stamps'

const MOTION = { enter: { preset: 'rise', durationMs: 300 }, exit: { preset: 'fade', durationMs: 200 } }
const FIELD = { fontSize: 26, color: INK, radius: 8 }
const PLATES = {
  image: 'screens/plate.svg',
  imageHover: 'screens/plate-hover.svg',
  imagePressed: 'screens/plate-pressed.svg',
}

/** @type {(condition: Fields) => Fields} */
const when = (condition) => ({ logic: 'all', conditions: [condition] })

/** @type {[tab: string, ...rows: [label: string, id: string, type: string, size: [number, number], props: Fields][]][]} */
const SETTINGS = [
  [
    '声音',
    ['总音量', 'master', 'slider', [700, 48], { bind: 'masterVolume' }],
    ['音乐', 'music', 'slider', [700, 48], { bind: 'bgmVolume', valueSuffix: '%' }],
    ['翻页时停止语音', 'stop-voice', 'switch', [96, 48], { bind: 'stopVoiceOnNextDialogue' }],
  ],
  [
    '文字',
    ['快进范围', 'skip-mode', 'select', [380, 60], { bind: 'skipMode' }],
    ['文字速度', 'speed', 'slider', [700, 48], { bind: 'textSpeed', valueLabels: ['慢', '中', '快'] }],
    ['信纸', 'paper', 'select', [380, 60], { options: ['米白', '淡蓝', '方格'] }],
  ],
  [
    '其他',
    [
      '全屏',
      'fullscreen',
      'switch',
      [300, 56],
      { bind: 'fullscreen', presentation: 'options', inactiveColor: '#67788a' },
    ],
    ['提醒', 'remind', 'checkbox', [400, 44], { label: '末班车前叫我', value: true }],
    ['留言', 'note', 'input', [700, 60], { placeholder: '写点什么…', maxLength: 20 }],
  ],
]

const settings = page('设置', [
  element('tabs', 'tabs', [320, 230, 1280, 600], {
    props: { tabs: SETTINGS.map(([tab]) => tab), ...SOUNDS },
    style: { fontSize: 28, radius: 12 },
  }),
  ...SETTINGS.flatMap(([, ...rows], index) =>
    rows.flatMap(([label, id, type, [w, h], props], row) => {
      const middle = 390 + row * 140
      const inTab = { tab: { of: 'tabs', index }, animation: MOTION }
      const sounding = { ...props, ...SOUNDS, toggleSound: SOUNDS.clickSound }
      return [
        { ...text(`${id}-label`, label, [400, middle - 30, 340, 60]), ...inTab },
        element(id, type, [780, middle - h / 2, w, h], { props: sounding, style: FIELD, ...inTab }),
      ]
    }),
  ),
  element('reset', 'button', [1320, 880, 280, 72], {
    props: { ...PLATES, ...SOUNDS, showText: true, text: '恢复默认', hoverScale: 105, pressedScale: 96 },
    style: { fontSize: 28 },
    events: { onClick: { type: 'config.reset' } },
  }),
])

const variables = page(
  '变量与条件',
  [
    button('stamp', '盖一个邮戳', [320, 260, 320, 72], {
      type: 'value.increment',
      source: 'game',
      target: STAMPS,
      amount: 1,
    }),
    text('count', `已经盖了 {{${STAMPS}}} 个，三个就够了`, [320, 360, 560, 60]),
    element('face', 'image', [320, 450, 320, 320], {
      style: { radius: 24 },
      props: {
        asset: 'images/mio/calm-face.webp',
        carousel: {
          enabled: true,
          rules: [
            {
              when: when({ source: 'game', target: STAMPS, valueType: 'number', operator: 'gte', value: 3 }),
              slides: [{ asset: 'images/mio/smile-face.webp' }],
            },
          ],
        },
      },
    }),
    element('views', 'image', [960, 260, 640, 360], {
      style: { radius: 16 },
      props: {
        asset: 'images/scenes/station-sky.webp',
        slides: [{ asset: 'images/scenes/post-office-room.webp' }, { asset: 'images/scenes/lighthouse-sky.webp' }],
        carousel: { enabled: true, intervalMs: 2000, transitionMs: 600 },
      },
    }),
    text('hint-label', '显示提示', [960, 680, 200, 48]),
    element('hint-switch', 'switch', [1160, 680, 96, 48], {
      props: { toggleSound: SOUNDS.clickSound },
      events: { onClick: { type: 'value.toggle', source: 'ui', target: 'hint' } },
    }),
    {
      ...text('hint', '邮戳的个数是游戏变量，会随存档保存。', [960, 760, 640, 60], { color: ACCENT }),
      visibleIf: when({ source: 'ui', target: 'hint', valueType: 'bool', operator: 'truthy' }),
      animation: MOTION,
    },
  ],
  { state: [{ id: 'hint', name: '提示', type: 'bool', initialValue: false }] },
)

const GLOWING_CSS = `
border-radius: 12px;
animation: pulse 1.2s ease-in-out infinite alternate;
transition: translate 0.15s;
&:hover { translate: 0 -8px; filter: brightness(1.6); }
&::after { content: "新"; position: absolute; top: -16px; right: -16px; padding: 4px 12px; border-radius: 20px;
  color: #fff; background: #e0407b; font-size: 22px; }
@keyframes pulse { from { box-shadow: 0 0 4px ${ACCENT}; } to { box-shadow: 0 0 32px ${ACCENT}; } }
`

/** Only the outline and the hover rule are allowed. */
const OVERREACHING_CSS = `
outline: 4px dashed #ffd86b;
background-image: url(https://example.com/outside.png);
body { display: none; }
@media (min-width: 1px) { & { opacity: 0.1; } }
&:hover { outline-style: solid; }
`

const paints = page('自定义 CSS 与文字效果', [
  button('glowing', '会发光的按钮', [320, 280, 400, 88], undefined, { customCss: GLOWING_CSS }),
  button('overreaching', '越界的规则不生效', [840, 280, 400, 88], undefined, { customCss: OVERREACHING_CSS }),
  ...PAINTS.flatMap(({ id, name, ...paint }, row) => [
    text(`${id}-label`, name, [320, 460 + row * 160, 240, 116]),
    text(id, PAINTED_WORDS, [560, 460 + row * 160, 1040, 116], { ...PAINTED_TYPE, ...paint }),
  ]),
])

/** @type {(name: string, toolbar: Fields) => Fields} A bar over the running story, which keeps the rest of the input. */
const toolbarPage = (name, toolbar) => ({
  version: 2,
  name,
  canvas: CANVAS,
  container: { pointerEventsPassthrough: true },
  elements: [element('toolbar', 'toolbar', [205, 40, 1510, 82], { anchor: 't', ...toolbar })],
})

const TOOLBAR_BUTTONS = { auto: '自动', skip: '跳过', quickSave: '快存', quickLoad: '快读', mute: '静音', hide: '隐藏' }

const composedButtons = Object.entries(TOOLBAR_BUTTONS).map(([action, label]) =>
  element(action, 'toolbar-button', [0, 0, 150, 60], {
    props: { toolbarAction: action, toolbarLabel: label, ...SOUNDS },
    children: [
      element(`${action}-surface`, 'rect', [0, 0, 150, 60], {
        props: { __smartTemplateRole: 'toolbar-surface' },
        style: { fill: 'rgba(255, 255, 255, 0.08)', radius: 30 },
      }),
      element(`${action}-label`, 'text', [0, 0, 150, 60], {
        props: { __smartTemplateRole: 'toolbar-label', text: label },
        style: { fontSize: 24, textAlign: 'center' },
      }),
    ],
  }),
)

const composedToolbar = toolbarPage('组合工具栏', {
  props: { compositionSchema: 'qev.visual-ui.toolbar/v2', toolbarLayout: 'flow', gap: 24 },
  style: { fill: 'rgba(8, 13, 20, 0.86)', radius: 41 },
  children: [
    element('content', 'group', [0, 0, 1510, 82], {
      props: { __smartTemplateKind: 'toolbar-content' },
      children: composedButtons,
    }),
  ],
})

const plainToolbar = toolbarPage('旧式工具栏', {
  props: { items: ['skip', 'auto', 'save', 'load', 'quickSave', 'quickLoad', 'history', 'settings', 'hide'] },
  style: { radius: 41, borderWidth: 1 },
})

/** By file name. */
export const PAGES = {
  settings,
  variables,
  paints,
  'toolbar-composed': composedToolbar,
  ...Object.fromEntries(
    ['dark', 'light', 'spring-book'].map((stylePreset) => [`toolbar-${stylePreset}`, { ...plainToolbar, stylePreset }]),
  ),
}
