/*
 * Turns the loose props of a gallery element and the look of its page into settled values, and
 * builds the list of cells from them. `readFragmentGallery` fills in the defaults, and
 * `fragmentGalleryCells` uses its two counts to cut the entries for the editor preview and to pad
 * them with locked cells.
 */
import type { GalleryEntry } from '@engine/content/gallery/entry'
import { defaultGallerySources } from '@engine/content/gallery/sources'
import { readStrictNumber, readText } from '@engine/content/read'
import type { PageLook } from '@engine/themes/data/page-looks'
import type { VisualUIElement, VisualUIProps } from '@engine/types/visual-ui'
import { TEMPLATE_AMBER } from '../../templates/trees/shared-styles'
import { usesShellCardColors } from '../gallery/shell-card-colors'
import { fillWithLockedCells, readGalleryGridShape, readTotalItems } from '../gallery-grid/cells'

const MAX_PREVIEWED_COUNT = 999

/**
 * Follows the reader's result, whose `as const` keeps `cards` a union of three names that can
 * index a table.
 */
export type FragmentGallery = ReturnType<typeof readFragmentGallery>

/**
 * The archive prop wins over the look when `cards` is chosen, but `gap` follows the look alone: an
 * archive layout in a look whose cards do not fill the element keeps 12.
 */
export function readFragmentGallery({ props = {}, style }: VisualUIElement, look: PageLook) {
  const defaults = defaultGallerySources('fragment')
  return {
    sharedSource: readText(props.sharedSource, defaults.sharedSource),
    slotSource: readText(props.slotSource, defaults.slotSource),
    shape: readGalleryGridShape(props, { look, defaultCols: 3, maxCols: 6, defaultGap: 0 }),
    totalItems: readTotalItems(props),
    previewedCount: readPreviewNumber(props, 'previewUnlockedCount', 0, MAX_PREVIEWED_COUNT),
    featuredIndex: readPreviewNumber(props, 'previewFeaturedIndex', -1),
    cards: props.paperArchiveLayout === true ? 'archive' : look.gallery.cardsFillElement ? 'filling' : 'standard',
    gap: look.gallery.cardsFillElement ? 0 : 12,
    /** Whether the cards are those of a dark page, turned light. */
    isLight: !look.isDark && !look.isPaper,
    emptyText: readText(props.emptyText, '尚未解密任何剧情记录'),
    accentColor: readText(props.accentColor, TEMPLATE_AMBER),
    showDescription: props.showDescription !== false,
    cardRadius: readStrictNumber(style?.radius, 10),
    hasShellCardColors: usesShellCardColors(style, look),
  } as const
}

function readPreviewNumber(props: VisualUIProps, name: string, min: number, max?: number): number | undefined {
  // Unset must differ from 0: without a preview count all entries are shown, while a count of 0
  // leaves none unlocked.
  if (typeof props[name] !== 'number') return undefined
  // `min` is also the fallback. Fractions are cut off, so 2.9 gives 2.
  return Math.trunc(readStrictNumber(props[name], min, min, max))
}

export function fragmentGalleryCells(
  entries: readonly GalleryEntry[],
  { totalItems, previewedCount }: Pick<FragmentGallery, 'totalItems' | 'previewedCount'>,
  isEditor: boolean,
): readonly GalleryEntry[] {
  // With 5 entries, a preview count of 2 and a total of 6, the editor shows 2 entries and 4 locked
  // cells. At runtime the preview count is ignored.
  const shown = isEditor && previewedCount !== undefined ? entries.slice(0, previewedCount) : entries
  return fillWithLockedCells(shown, totalItems, '__visual-ui-fragment-locked-')
}
