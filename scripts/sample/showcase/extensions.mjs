import { aside, block, closeBox, fragment, heading, leave, scene } from '../story/blocks.mjs'
import { standing } from '../story/cast.mjs'
import { page, text } from './screens/page.mjs'

/** @import { BlockProps, ChapterBlock } from '@engine/types/chapter' */

const NOTEBOOK = 'example.notebook'
const NOTEBOOK_SLOT = 'notebook'
const LABEL = `${NOTEBOOK}/label`
const OVERLAY = 'qev.official.image-overlay'

const mio = standing('mio', 'left')
const mioAtRight = standing('mio', 'right')
const tang = standing('tang', 'left')

/** @type {(target: string, params?: object) => ChapterBlock} */
const callMethod = (target, params = {}) =>
  block('callExtensionFunction', { target, paramsJson: JSON.stringify(params) })

/** @type {(target: string, props?: BlockProps) => ChapterBlock} */
const showScreen = (target, props) => block('showExtensionUI', { target, ...props })

/** @param {string} note */
const write = (note) => callMethod(`${NOTEBOOK}/write`, { text: note })

/** @type {(image: string, params: object) => ChapterBlock} */
const showImage = (image, params) => callMethod(`${OVERLAY}/show-image`, { image, borderRadius: 16, ...params })

/** @param {string} word */
const ifNotesMention = (word) =>
  block('conditionStart', {
    conditions: JSON.stringify([
      {
        sourceKind: 'extension-method',
        extensionMethod: `${NOTEBOOK}/mentions`,
        extensionParams: { word },
        op: '==',
        rightLiteral: 'true',
      },
    ]),
  })

/** @type {(word: string, yes: string, no: string) => import('../story/blocks.mjs').Step[]} */
const askNotes = (word, yes, no) => [ifNotesMention(word), yes, block('conditionElse'), no, block('conditionEnd')]

const colours = [
  mio.enters('calm', 'fade'),
  mio('smile', '我的名字用我自己的主题色，说的话另有一种颜色。'),
  showScreen(LABEL, { interactable: 'false', seekBehavior: 'restore' }),
  mio('calm', '头上的名牌是示例扩展画的。看好，我要走了。'),
  mioAtRight.stepsHere('smile'),
  mioAtRight('smile', '它跟过来了。'),
  tang.enters('calm', 'fade'),
  tang('laugh', '我的颜色是单独指定的，[color=#8fe388]染过色的词[/color]不受影响。'),
  '旁白还是原来的颜色。',
  block('hideExtensionUI', { target: LABEL }),
  leave('mio', 'fade'),
  leave('tang', 'fade'),
]

const notebook = [
  write('末班车十点开。'),
  '手记里多了一条。按 N 翻开，再按一次合上。',
  aside('现在按 F5 存档，过几句再按 F9：手记回到此刻，左下角的累计不会减少'),
  write('灯塔的钥匙在邮局。'),
  ...askNotes('钥匙', '问一问手记：里面提到了钥匙。', '问一问手记：里面没有提到钥匙。'),
  '下面这一页是项目自己的界面，正文由扩展填写。',
  showScreen('ui:notebook-summary', { modal: 'true' }),
  '手记也绑在一个插槽上。同时调用它两次，两页会先后出现。',
  callMethod(`${NOTEBOOK}/review`, { slot: NOTEBOOK_SLOT }),
]

const pictures = [
  showImage('images/mio/smile-face.webp', { altText: '一直留着', position: '(18%,34%)', scale: 34, holdDuration: 0 }),
  showImage('images/tang/laugh-face.webp', {
    altText: '定时消失',
    position: '(50%,34%)',
    scale: 34,
    holdDuration: 6,
    enterEffect: 'from-top',
    exitEffect: 'blur',
  }),
  showImage('images/scenes/station-sky.webp', {
    altText: '图集',
    gallery: true,
    image2: 'media/post-office.webp',
    image3: 'images/scenes/lighthouse-sky.webp',
    position: '(96%,34%)',
    anchor: 'center-right',
    scale: 28,
    holdDuration: 8,
    enterEffect: 'fade',
    exitEffect: 'fade',
  }),
  '三张图片：左边的一直留着，中间的定时消失，右边的是图集。\n点图集是翻页，点别处是关掉一张，剧情都不会前进。',
  aside('在这里存档再读档，只有左边那张会回来'),
  callMethod(`${OVERLAY}/hide-image`),
  '接下来是模态图片，点掉它之前剧情会一直等着。',
  showImage('images/mio/calm-face.webp', { altText: '模态', modal: true, scale: 60, holdDuration: 0 }),
  '图片关上了，剧情继续。',
]

/** @type {import('./exhibits.mjs').Exhibit} The example extension and the two add-ons. */
export const extensions = {
  chapter: {
    id: 'extensions',
    name: '扩展',
    fragments: [
      fragment(
        'extensions',
        '扩展',
        scene('station', 'cut', 0),
        heading('扩展'),
        ...colours,
        ...notebook,
        ...pictures,
        callMethod(`${NOTEBOOK}/clear`),
        closeBox(),
      ),
    ],
  },
  extensionIds: [NOTEBOOK],
  systemBindings: { [NOTEBOOK_SLOT]: `${NOTEBOOK}/notebook` },
  extendMeta: (meta) => ({
    ...meta,
    characters: {
      ...meta.characters,
      characters: meta.characters?.characters?.map((character) =>
        character.id === 'mio' ? { ...character, themeColor: { fg: '#14509a' } } : character,
      ),
    },
    extensionSettings: {
      [NOTEBOOK]: { 'notebook.title': '旅途手记', 'label.character': 'mio' },
      'qev.official.speaker-name-color': {
        'speaker-name-color.palette': [
          { character: 'mio', mode: 'theme', textMode: 'custom', textColor: '#8fd3ff' },
          { character: 'tang', mode: 'custom', color: '#a3200f', textMode: 'custom', textColor: '#ffbf8a' },
        ],
      },
    },
    projectDatabase: {
      bindings: { [NOTEBOOK]: { notes: 'travel-notes' } },
      collections: {
        'travel-notes': {
          runtimePolicy: 'archive',
          schema: { columns: [{ key: 'text', type: 'text', label: '内容' }] },
          documents: [],
        },
      },
    },
  }),
  files: {
    'ui/notebook-summary.json': page('手记摘要', [text('notes', '', [320, 240, 1280, 200], { fontSize: 40 })]),
  },
}
