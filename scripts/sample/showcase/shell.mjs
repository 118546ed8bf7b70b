import { readFileSync } from 'node:fs'
import { aside, block, choice, closeBox, fragment, heading, line, option, scene, when } from '../story/blocks.mjs'
import { element, page, text } from './screens/page.mjs'

/** @import { BlockProps, ChapterBlock } from '@engine/types/chapter' */

const NOTEBOOK = 'example.notebook'
const SPEAKER = 'shell-box'
const LOG_LINES = 300

/** @param {string} name */
function shellDocument(name) {
  const file = new URL(`../../../src/internal-extensions/default-shell/ui/${name}.json`, import.meta.url)
  return JSON.parse(readFileSync(file, 'utf8'))
}

/** @type {(method: string, params?: object) => ChapterBlock} */
const notebook = (method, params = {}) =>
  block('callExtensionFunction', { target: `${NOTEBOOK}/${method}`, paramsJson: JSON.stringify(params) })

/** @param {string} name */
const openPage = (name) => block('showExtensionUI', { target: `ui:${name}`, modal: true })

const ERRANDS = ['车站', '邮局', '码头', '鱼市', '学校', '茶馆', '灯塔']

const choices = [
  '剧本里的选项只能显示或隐藏。扩展还能给出一个看得见、选不了的选项。',
  ...['[color=#f3c878][b]挂号信[/b][/color]', '包裹（已寄出）', '[i]明信片[/i]'].map((note) =>
    notebook('write', { text: note }),
  ),
  notebook('pick', { except: '已寄出', variable: 'parcel' }),
  notebook('clear'),
  line('narration', '你拿起了{{parcel}}。接下来有七个很长的选项，列表可以滚动。', { keepDialogue: false }),
  choice(
    ...ERRANDS.map((place) =>
      option(
        `先去[color=#f3c878]${place}[/color]，把今天所有寄到那里的信一封一封亲手交给收信人，再问问有没有要捎回来的。`,
        `你去了${place}。`,
      ),
    ),
  ),
]

const questions = [
  block('playerInput', {
    variable: 'postage',
    valueType: 'number',
    title: '贴多少邮票？',
    description: '从 0 到 40 分，每张 8 分。',
    label: '邮资',
    minValue: 0,
    maxValue: 40,
    step: 8,
  }),
  block('playerInput', { variable: 'registered', valueType: 'bool', title: '要挂号吗？', label: '挂号' }),
  block('systemMessage', { mode: 'alert', tone: 'success', title: '贴好了', message: '一共 {{postage}} 分。' }),
  block('systemMessage', {
    mode: 'confirm',
    tone: 'danger',
    title: '投进邮筒',
    message: '投进去就拿不回来了。',
    resultVariable: 'posted',
  }),
  ...when('posted', ['信寄出去了。'], ['你把信收回了口袋。']),
]

/** @param {BlockProps} [props] Without any, the player loads ahead in the background again. */
const loadingStrategy = (props) => block('loadingStrategy', props)

const loading = [
  aside('下一步会等两个场景下载完。网速慢的时候，才看得到加载界面'),
  loadingStrategy({
    mode: 'manual',
    execution: 'wait',
    delayMs: 200,
    resourcesJson: JSON.stringify(['post-office', 'lighthouse'].map((sceneId) => ({ kind: 'scene', sceneId }))),
  }),
  scene('lighthouse', 'crossfade', 400),
  loadingStrategy(),
  '下载完了。',
]

/** One to six sentences, each on a row of its own. */
const logLine = (index = 0) =>
  Array.from({ length: 1 + ((index * 5) % 6) }, (_, row) => `第 ${index + 1} 夜，第 ${row + 1} 次巡灯，一切正常。`)

const history = [
  '灯塔的值班日志有三百条，长短不一。',
  notebook('recite', {
    lines: Array.from({ length: LOG_LINES }, (_, index) => logLine(index).join('[br]')).join('\n'),
  }),
  '它们都进了历史记录。按鼠标中键或「历史」打开，会停在这一句。',
]

const management = page('整理存档', [
  text('hint', '点一下是保存。按住一张卡片拖到另一张上，两个存档就互换。', [320, 200, 1280, 40], { fontSize: 24 }),
  element('saves', 'save-grid', [320, 260, 1280, 700], {
    props: { cols: 3, rows: 2, gap: 24, totalSlots: 30, mode: 'save', allowManagement: true },
  }),
])

/** @type {import('./exhibits.mjs').Exhibit} The screens that a game gets without drawing any. */
export const shell = {
  chapter: {
    id: 'shell',
    name: '系统画面',
    fragments: [
      fragment(
        'shell',
        '系统画面',
        scene('station', 'cut', 0),
        heading('系统画面'),
        line('dialogue', '这个对话框来自默认界面的 dialogue-box 文件。', { characterId: SPEAKER }),
        ...choices,
        ...questions,
        ...loading,
        ...history,
        '最后是项目自己的存档页。它比默认的多两样：删除和互换。',
        openPage('manage-saves'),
        '系统画面看完了。',
        closeBox(),
        scene('station', 'cut', 0),
      ),
    ],
  },
  variables: [
    { name: 'parcel', type: 'string', defaultValue: '' },
    { name: 'postage', type: 'number', defaultValue: 8 },
    { name: 'registered', type: 'bool', defaultValue: false },
    { name: 'posted', type: 'bool', defaultValue: false },
  ],
  extensionIds: [NOTEBOOK],
  extendMeta: (meta) => ({
    ...meta,
    characters: {
      ...meta.characters,
      characters: [
        ...(meta.characters?.characters ?? []),
        { id: SPEAKER, name: '默认对话框', expressions: [], dialogueStyle: { source: 'user', id: SPEAKER } },
      ],
    },
    personalization: {
      ...meta.personalization,
      userSettings: [
        ...(meta.personalization?.userSettings ?? []),
        { id: SPEAKER, name: '默认对话框', dialogueBoxVisualUI: shellDocument('dialogue-box') },
      ],
    },
  }),
  files: { 'ui/manage-saves.json': management },
}
