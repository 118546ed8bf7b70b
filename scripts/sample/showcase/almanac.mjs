import { block, closeBox, fragment, heading, scene } from '../story/blocks.mjs'
import { RECORDS } from './almanac/records.mjs'
import { element, page, SOUNDS, text } from './screens/page.mjs'

/** @import { Fields, Place } from './screens/page.mjs' */

const ALMANAC = 'example.almanac'
const TABLE = 'almanac'
const SOURCE = `db:${ALMANAC}/entries`
const CONTENT = /** @type {const} */ ([280, 300, 1360, 600])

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
    lockedBody: '往下读，就会认得它。',
    actionTarget: `${ALMANAC}/note`,
    actionLabel: '记下来',
    actionParamName: 'title',
    actionValueField: 'title',
  }),
]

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
        '镇上的二十样东西，一开始只认得八个地方。',
        openAlmanac(),
        unlock('人物'),
        '你又认识了几个人。再翻开看看。',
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
    'ui/almanac.json': page('图鉴', [
      element('tabs', 'tabs', [320, 215, 1280, 70], {
        props: { tabs: ['网格', '图文', '词条书'], ...SOUNDS },
        style: { fontSize: 26, radius: 12 },
      }),
      ...WIDGETS.map((content, index) => ({ ...content, tab: { of: 'tabs', index } })),
      text('noted', `记下的：{{${ALMANAC}.noted}}`, [320, 920, 1280, 50], { fontSize: 24 }),
    ]),
  },
}
