import { legacyVisualUISelectorId, visualUISelectorId } from '@engine/ui/visual-ui/document/selector-id'
import {
  VISUAL_UI_SUB_TEMPLATE_ROLE_PROP,
  VISUAL_UI_SUB_TEMPLATE_SCHEMA_PROP,
} from '@engine/ui/visual-ui/document/template-markers'
import { springBookPaginationTemplate } from '@engine/ui/visual-ui/style-preset/spring-book/navigation-templates'
import type { ElementEdit, Placement } from '../edit-page'
import type { ThemePageDesign } from '../theme-design'

const PAGE_COUNT = 'spring-page-count'

/** The rules give all three the same id. Each takes the identity of the plain page's count. */
function pageCount(gallery: string, kind: string): Placement {
  // A template without children and one without this id both end in the error below, so a renamed
  // id fails on loading the module instead of losing the count unnoticed.
  const [count] = springBookPaginationTemplate(kind).children?.filter(({ id }) => id === PAGE_COUNT) ?? []
  if (!count) throw new Error(`No page count in ${kind}`)
  // For example 'cg-gallery-cg-pagination-1'. The selector id is derived from it and from the
  // gallery's, so changing either part changes the selector too.
  const id = `${gallery}-${kind}-1`
  const selectorId = legacyVisualUISelectorId(id, visualUISelectorId({ id: gallery }))
  const props = { ...count.props, [VISUAL_UI_SUB_TEMPLATE_ROLE_PROP]: 'pagination-label' }
  return { after: `${kind}/pagination-previous`, elements: [{ ...count, id, selectorId, props }] }
}

/** The rules draw the entry as a picture, which the parser would turn into an album whenever the page is read. */
const ALBUM: ElementEdit = { type: 'cg-album', props: { asset: undefined } }
const WITH_ALBUM: ElementEdit = { props: { [VISUAL_UI_SUB_TEMPLATE_SCHEMA_PROP]: 2 } }

const SMALL_ACCENT: ElementEdit = { style: { color: '#b04435' } }
const SMALL_PRINT: ElementEdit = { style: { color: '#6b6a64' } }

/**
 * The count with the shared id is dropped, and each gallery gets its own behind its button for the
 * previous page. 'cg-image' spreads the props of `ALBUM` again before adding `fit`; without that,
 * its new `props` would replace them and the cleared asset would be lost.
 */
export const galleryScreen: ThemePageDesign = {
  drop: [PAGE_COUNT],
  place: [
    pageCount('cg-gallery', 'cg-pagination'),
    pageCount('music-gallery', 'music-pagination'),
    pageCount('fragment-gallery', 'fragment-pagination'),
  ],
  change: {
    'cg-item': WITH_ALBUM,
    'cg-detail': WITH_ALBUM,
    'cg-image': { ...ALBUM, props: { ...ALBUM.props, fit: 'cover' } },
    'cg-detail-image': ALBUM,
    'cg-index': SMALL_PRINT,
    'fragment-index': SMALL_PRINT,
    'track-index': { style: { color: '#8a7b63' } },
    'track-artist': SMALL_PRINT,
    'player-eyebrow': SMALL_PRINT,
    'player-description': SMALL_PRINT,
    'spring-cg-unlocked': SMALL_ACCENT,
    'spring-fragment-unlocked': SMALL_ACCENT,
  },
}
