import { clamp } from '@engine/base/numbers'
import { ownValue } from '@engine/base/records'
import type { GalleryEntry } from '@engine/content/gallery/entry'
import { defaultGallerySources } from '@engine/content/gallery/sources'
import { readNumeric, readStrictNumber, readText } from '@engine/content/read'
import type { VisualUIElement } from '@engine/types/visual-ui'
import type { GalleryKind, VisualUIRuntimeServices } from '@engine/types/visual-ui-runtime'
import { use } from 'react'
import { VisualUIGalleryElementsContext } from '../../contexts'
import { readTotalItems } from '../gallery-grid/cells'
import { filteredGalleryItems, useMergedGalleryItems } from './use-gallery-items'

/** The texts that count a gallery, by id: those of the spring-book gallery page. */
const COUNTER_GALLERY_TYPES: Readonly<Record<string, string>> = {
  'footer-right': 'cg-gallery',
  'spring-book-music-unlock': 'music-gallery',
  'spring-book-fragment-unlock': 'fragment-gallery',
}

const GALLERY_KINDS: Readonly<Record<string, GalleryKind>> = {
  'music-gallery': 'music',
  'fragment-gallery': 'fragment',
}

/** Such as "6 / 12" at the end of a text, with the blanks after it. */
const TRAILING_COUNTER = /\d+\s*\/\s*\d+(\s*)$/

const MAX_MINIMUM_ITEMS = 2000

/** The gallery whose unlocked entries a text element counts. */
export function useVisualUIGalleryProgressSource(el: VisualUIElement): VisualUIElement | undefined {
  const type = ownValue(COUNTER_GALLERY_TYPES, el.id)
  if (!type || !TRAILING_COUNTER.test(readText(el.props?.text))) return undefined
  // Read only by a counter: every patch gives the page new elements, and other texts need not render for it.
  return findGallery(use(VisualUIGalleryElementsContext), type, el.tab)
}

function findGallery(
  elements: readonly VisualUIElement[],
  type: string,
  tab: VisualUIElement['tab'],
): VisualUIElement | undefined {
  for (const element of elements) {
    if (element.type === type && element.tab?.of === tab?.of && element.tab?.index === tab?.index) return element
    const inside = findGallery(element.children ?? [], type, tab)
    if (inside) return inside
  }
  return undefined
}

/** The text with the gallery's live counts in place of the numbers at its end. */
export function useVisualUIGalleryProgressText(
  gallery: VisualUIElement,
  text: string,
  services: VisualUIRuntimeServices,
): string {
  const { type, props = {} } = gallery
  const kind = ownValue(GALLERY_KINDS, type) ?? 'cg'
  const defaults = defaultGallerySources(kind)
  const entries = useMergedGalleryItems(
    services,
    readText(props.sharedSource, defaults.sharedSource),
    readText(props.slotSource, defaults.slotSource),
    kind,
  ).filter(isUnlocked)

  const counted = kind === 'cg' ? filteredGalleryItems(gallery, entries).length : entries.length
  const isPreview = kind === 'fragment' && services.mode === 'editor'
  const previewed = readStrictNumber(props.previewUnlockedCount, counted, 0)
  const unlocked = isPreview ? Math.min(counted, Math.trunc(previewed)) : counted
  const minimum = kind === 'cg' ? clamp(Math.trunc(readNumeric(props.minimumItems) ?? 0), 0, MAX_MINIMUM_ITEMS) : 0
  const total = Math.max(unlocked, readTotalItems(props), minimum)
  return text.replace(TRAILING_COUNTER, (_, blanks: string) => `${unlocked} / ${total}${blanks}`)
}

function isUnlocked(entry: GalleryEntry): boolean {
  return entry.visualUIPlaceholder !== true && entry.__visualUILocked !== true
}
