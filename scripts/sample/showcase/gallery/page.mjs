import { element, page, SOUNDS, text } from '../screens/page.mjs'

/** @import { Fields, Place } from '../screens/page.mjs' */

const SOURCE = 'ext:qev.internal.default-shell.unlockedSlot'
/** @type {Place} */
const CONTENT = [320, 290, 1280, 600]
/** @type {Place} */
const FOOTER = [320, 930, 1280, 40]

const TABS = ['影像', '音乐', '音乐卡片', '片段', '图集']

/** @type {(tab: string, ...elements: Fields[]) => Fields[]} */
const inTab = (tab, ...elements) =>
  elements.map((content) => ({ ...content, tab: { of: 'tabs', index: TABS.indexOf(tab) } }))

/** @type {(id: string, type: string, props: Fields) => Fields} */
const widget = (id, type, props) => element(id, type, CONTENT, { props: { ...props, ...SOUNDS } })

/** @type {(id: string) => Fields} The player puts the real numbers in place of these, by the text's id. */
const counter = (id) => text(id, '已解锁  0 / 0', FOOTER, { fontSize: 24, textAlign: 'right' })

/**
 * Two albums that hold images, and two that hold scenes; each changes its pictures in a way of its own.
 * @param {{ images: string, scenes: string }} albums The ids of their entries.
 */
function albums({ images, scenes }) {
  const transitions = [
    { transition: 'page-turn' },
    { transition: 'rule', transitionRuleAsset: 'builtin-transition-rules/mask-08.png' },
  ]
  const [left, top, width] = CONTENT
  const [columnWidth, rowHeight] = [width / 2, 316]
  return [images, scenes].flatMap((entryId, column) =>
    transitions.map((transition, row) =>
      element(
        `album-${column}-${row}`,
        'cg-album',
        [left + column * columnWidth, top + row * rowHeight, columnWidth - 20, rowHeight - 16],
        { props: { source: SOURCE, entryId, fit: 'cover', transitionMs: 1500, ...transition }, style: { radius: 12 } },
      ),
    ),
  )
}

/** @type {(pictureCount: number, albumIds: { images: string, scenes: string }) => object} */
export const galleryPage = (pictureCount, albumIds) =>
  page('鉴赏', [
    element('tabs', 'tabs', [320, 216, 900, 52], {
      props: { tabs: TABS, ...SOUNDS },
      style: { fontSize: 22, radius: 10 },
    }),
    ...inTab(
      '影像',
      widget('pictures', 'cg-gallery', { cols: 3, rows: 2, gap: 20, totalItems: pictureCount }),
      counter('footer-right'),
    ),
    ...inTab('音乐', widget('music', 'music-gallery', {}), counter('spring-book-music-unlock')),
    ...inTab('音乐卡片', widget('music-cards', 'music-gallery', { layoutMode: 'grid', cols: 2, rows: 3, gap: 20 })),
    ...inTab(
      '片段',
      widget('fragments', 'fragment-gallery', { cols: 3, rows: 1, gap: 20 }),
      counter('spring-book-fragment-unlock'),
    ),
    ...inTab('图集', ...albums(albumIds), text('album-hint', '点一下翻到下一张', FOOTER, { fontSize: 24 })),
  ])
