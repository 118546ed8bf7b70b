/*
 * Looks up the short labels for the detected page kind, compares each listed prop with the default
 * page's value, and writes only those that are still equal. A page kind without labels returns its
 * document at once. When nothing is replaced the same document comes back too, which relies on
 * mapShared returning its input array if no element changed.
 */
import { deepEqual, ownValue } from '@engine/base/records'
import type { VisualUIDocument, VisualUIProps } from '@engine/types/visual-ui'
import { mapShared } from '../data/document-tools'
import { detectVisualUIThemePage, type ThemePageKind } from '../data/page-kind'
import { baseElement } from './base-page'
import { dress } from './element-patch'

type PageCopy = Readonly<Record<string, VisualUIProps>>

const CLOSE_COPY: PageCopy = { 'close-btn': { text: '返回' } }

/** By page and root element. */
const COPY: { readonly [Page in ThemePageKind]?: PageCopy } = {
  save: CLOSE_COPY,
  settings: CLOSE_COPY,
  history: CLOSE_COPY,
  gallery: {
    ...CLOSE_COPY,
    title: { text: '鉴赏' },
    'gallery-tabs': { tabs: ['图片', '音乐', '回想'] },
    'cg-gallery': { emptyText: '暂无图片' },
    'music-gallery': {
      emptyText: '暂无音乐',
      playerIdleTitle: '选择一首音乐',
      playerIdleDescription: '从列表中选择曲目播放',
      playerMissingDescription: '',
    },
    'fragment-gallery': { emptyText: '暂无回想' },
  },
}

/** Replaces the default shell's decorative labels by short ones, where the author left them alone. */
export function applyGalgameSystemCopy(document: VisualUIDocument): VisualUIDocument {
  const page = detectVisualUIThemePage(document.elements)
  const copy = COPY[page]
  if (!copy) return document
  const elements = mapShared(document.elements, (element) => {
    const texts = ownValue(copy, element.id)
    // An element that the default page lacks has nothing to be compared with, so it is left alone
    // even when its id has short labels.
    const base = baseElement(page, element.id)
    if (!texts || !base) return element
    // Judged prop by prop: a music gallery with an edited emptyText keeps it and still gets the
    // short playerIdleTitle.
    const untouched = Object.entries(texts).filter(([key]) => deepEqual(element.props?.[key], base.props?.[key]))
    return untouched.length > 0 ? dress(element, { props: Object.fromEntries(untouched) }) : element
  })
  return elements === document.elements ? document : { ...document, elements }
}
