import { block, closeBox, fragment, heading, scene } from '../story/blocks.mjs'
import { RECORDS } from './almanac/records.mjs'
import { mediaFiles } from './media.mjs'
import { button, element, SOUNDS, text } from './screens/page.mjs'

/** @import { Fields } from './screens/page.mjs' */

const ALMANAC = 'example.almanac'
const TABLE = 'almanac'
const SOURCE = `db:${ALMANAC}/entries`

/** Two thirds of the game's size, because the widgets' own templates are small. */
const CANVAS = { width: 1280, height: 720 }
const CONTENT = /** @type {const} */ ([110, 130, 1060, 500])

/** @type {(category: string) => import('@engine/types/chapter').ChapterBlock} */
const unlock = (category) =>
  block('callExtensionFunction', { target: `${ALMANAC}/unlock`, paramsJson: JSON.stringify({ category }) })

const openAlmanac = () => block('showExtensionUI', { target: 'ui:almanac', modal: true })

/** @type {(id: string, type: string, props: Fields) => Fields} */
const widget = (id, type, props) => element(id, type, [...CONTENT], { props: { ...props, ...SOUNDS } })

const list = {
  source: SOURCE,
  subtitleField: 'subtitle',
  gap: 16,
  itemClickAction: {
    type: 'ext.call',
    target: `${ALMANAC}/note`,
    paramsJson: JSON.stringify({ title: '{{item.title}}', remark: '{{item.category}}第 {{item.index}} 条' }),
  },
}

const WIDGETS = [
  widget('cards', 'data-list', { ...list, layout: 'card', cols: 4, rows: 2 }),
  widget('rows', 'data-list', { ...list, layout: 'media', cols: 2, rows: 4, navigationMode: 'scroll' }),
  widget('glossary', 'glossary', {
    sharedSource: SOURCE,
    readSource: `ext:${ALMANAC}.read`,
    markReadTarget: `${ALMANAC}/mark-read`,
    themeVariable: `${ALMANAC}.theme`,
    listRows: 4,
    lockedBody: '往下读，就会认得它。',
    actionTarget: `${ALMANAC}/note`,
    actionLabel: '记下来',
    actionParamName: 'title',
    actionValueField: 'title',
  }),
]

const almanacPage = {
  version: 2,
  name: '图鉴',
  canvas: CANVAS,
  elements: [
    element('mask', 'background-mask', [0, 0, CANVAS.width, CANVAS.height], {
      style: { fill: '#000000', opacity: 55 },
    }),
    element('panel', 'rect', [80, 40, 1120, 640], { style: { fill: 'rgba(10, 16, 28, 0.94)', radius: 16 } }),
    element('tabs', 'tabs', [110, 60, 600, 48], {
      props: { tabs: ['网格', '图文', '词条书'], ...SOUNDS },
      style: { fontSize: 20, radius: 10 },
    }),
    button('close-btn', '关闭', [1050, 62, 120, 44], { type: 'ui.close' }, { fontSize: 20 }),
    ...WIDGETS.map((content, index) => ({ ...content, tab: { of: 'tabs', index } })),
    text('noted', `记下的：{{${ALMANAC}.noted}}`, [110, 636, 1060, 32], { fontSize: 17 }),
  ],
}

/** @type {import('./exhibits.mjs').Exhibit} Twenty records, as a data list and as a glossary. */
export const almanac = {
  chapter: {
    id: 'almanac',
    name: '图鉴',
    fragments: [
      fragment(
        'almanac',
        '图鉴',
        scene('post-office', 'cut', 0),
        heading('图鉴'),
        '镇上的二十样东西都在这里。在「词条书」里，一开始只认得八个地方。',
        openAlmanac(),
        unlock('人物'),
        '「词条书」里又认得了几个人。再翻开看看。',
        openAlmanac(),
        closeBox(),
      ),
    ],
  },
  extensionIds: [ALMANAC],
  extendMeta(meta) {
    const { bindings, collections } = /** @type {Record<string, object>} */ (meta.projectDatabase ?? {})
    return {
      ...meta,
      projectDatabase: {
        bindings: { ...bindings, [ALMANAC]: { entries: TABLE } },
        collections: { ...collections, [TABLE]: { runtimePolicy: 'archive', documents: RECORDS } },
      },
    }
  },
  files: {
    'ui/almanac.json': almanacPage,
    ...mediaFiles('station.webp', 'post-office.webp', 'lighthouse.webp', 'lighthouse-lit.webp'),
  },
}
