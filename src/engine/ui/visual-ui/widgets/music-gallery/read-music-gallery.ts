/*
 * Settles the loosely typed props and style of a music gallery element into one record that the
 * track views draw from. A field that is missing or unusable gets its default here, some of them
 * from the page look, so the parts that draw need no fallback for it. The record's type is taken
 * from what the reader returns, so a field added there reaches its users without a second
 * declaration.
 */
import { keysOf } from '@engine/base/records'
import { defaultGallerySources } from '@engine/content/gallery/sources'
import { readLooseNumber, readOneOf, readStrictNumber, readText } from '@engine/content/read'
import type { PageLook } from '@engine/themes/data/page-looks'
import type { VisualUIElement, VisualUIProps } from '@engine/types/visual-ui'
import { DEFAULT_VISUAL_UI_MUSIC_GALLERY_DYNAMIC_TEXT } from '../../elements/dynamic-text'
import { TEMPLATE_AMBER } from '../../templates/trees/shared-styles'
import { usesShellCardColors } from '../gallery/shell-card-colors'
import { type GalleryGridShape, readCount } from '../gallery-grid/cells'

const MAX_GRID_COUNT = 6
const MAX_GAP_PX = 120

type MusicGalleryTexts = Record<keyof typeof DEFAULT_VISUAL_UI_MUSIC_GALLERY_DYNAMIC_TEXT, string>
export type MusicGalleryProps = ReturnType<typeof readMusicGalleryProps>

export function readMusicGalleryProps({ props = {}, style }: VisualUIElement, look: PageLook) {
  const defaults = defaultGallerySources('music')
  // Artist and description are hidden by a literal `false` alone: a missing prop or a 0 still
  // shows them. A layout mode other than 'grid' ends as 'split'.
  return {
    sharedSource: readText(props.sharedSource, defaults.sharedSource),
    slotSource: readText(props.slotSource, defaults.slotSource),
    emptyText: readText(props.emptyText, '尚未截获任何音频信号'),
    accentColor: readText(props.accentColor, TEMPLATE_AMBER),
    showArtist: props.showArtist !== false,
    showDescription: props.showDescription !== false,
    texts: resolveVisualUIMusicGalleryDynamicText(props),
    layoutMode: readOneOf(props.layoutMode, ['grid'], 'split'),
    shape: readShape(props, look),
    radius: readStrictNumber(style?.radius, 10),
    isDark: look.isDark,
    cardsFillElement: look.gallery.cardsFillElement,
    hasShellCardColors: usesShellCardColors(style, look),
  }
}

/** The texts that the gallery chooses by its state. An empty text of the author's counts. */
function resolveVisualUIMusicGalleryDynamicText(props: VisualUIProps): MusicGalleryTexts {
  // The copy matters, because the loop writes into it and would otherwise change the shared
  // defaults for every gallery.
  const texts: MusicGalleryTexts = { ...DEFAULT_VISUAL_UI_MUSIC_GALLERY_DYNAMIC_TEXT }
  for (const name of keysOf(texts)) texts[name] = readText(props[name], texts[name])
  return texts
}

function readShape(props: VisualUIProps, look: PageLook): GalleryGridShape {
  // Read first, since both finer gaps fall back on it. With a gap of 20 and 8 extra pixels from
  // the look, the columns stand 28 apart and the rows 20. An authored column gap replaces the
  // whole sum, extra included.
  const gap = readLooseNumber(props.gap, 0, 0, MAX_GAP_PX)
  return {
    cols: readCount(props.cols, 2, MAX_GRID_COUNT),
    rows: readCount(props.rows, 3, MAX_GRID_COUNT),
    gap,
    columnGap: readStrictNumber(props.columnGap, gap + look.gallery.extraMusicColumnGapPx, 0, MAX_GAP_PX),
    rowGap: readStrictNumber(props.rowGap, gap, 0, MAX_GAP_PX),
    scrollMode: false,
  }
}
