/*
 * Turns the loose props of a CG gallery element into one settled record, with defaults filled in
 * from constants and from the page's look. readCGGallery assembles it; the helpers read the
 * sources, the hover style of the cards and the settings of the opened view. Nothing is stored or
 * changed here, so the same element and look give equal settings, in a new object each time.
 * Callers that compare by identity have to memoize it.
 */
import { clamp } from '@engine/base/numbers'
import { defaultGallerySources } from '@engine/content/gallery/sources'
import { readLooseNumber, readStrictNumber, readText, readTrimmed } from '@engine/content/read'
import type { PageLook } from '@engine/themes/data/page-looks'
import type { VisualUIElement, VisualUIProps } from '@engine/types/visual-ui'
import type { InlineStyle } from '../../../text/paint/css-values'
import { cgAlbumTransitionDuration } from '../cg-album/transition/settings'
import { readGalleryGridShape, readTotalItems } from '../gallery-grid/cells'

export const DEFAULT_EMPTY_TEXT = '尚未回收任何影像档案'
const MAX_MINIMUM_ITEMS = 2000
/**
 * Limits both the opening and closing of the detail view and the change between an album's
 * pictures.
 */
const MAX_TRANSITION_MS = 2000

/**
 * Derived from the reader, so a setting added there is part of the type at once.
 */
export type CGGallery = ReturnType<typeof readCGGallery>

export function readCGGallery(el: VisualUIElement, look: PageLook) {
  const { props = {}, style } = el
  const { cardsFillElement } = look.gallery
  // Only a real number counts: the text "2" does not switch the preview on.
  const isFeaturePreviewed = typeof props.previewFeaturedIndex === 'number'
  // Switches differ in their default: page numbers need the exact value "numbers", while the tabs
  // show unless the prop is exactly false. Fractions are cut off, so a `minimumItems` of 12.7
  // becomes 12 and a featured index of 2.9 becomes 2.
  return {
    ...readCGGallerySources(props),
    shape: readGalleryGridShape(props, { look, defaultCols: 4, maxCols: 8, defaultGap: 20, maxGap: 120 }),
    totalItems: readTotalItems(props),
    minimumItems: Math.trunc(readLooseNumber(props.minimumItems, 0, 0, MAX_MINIMUM_ITEMS)),
    pageNumbers: props.paginationStyle === 'numbers',
    showsCharacterTabs: props.showCharacterTabs !== false,

    accentColor: readTrimmed(props.accentColor, '#e3a64b'),
    emptyText: readText(props.emptyText, DEFAULT_EMPTY_TEXT),
    emptyImage: readText(props.emptyImage),
    cardRadius: readStrictNumber(style?.radius, 10),
    cardsFillElement,
    cardAppearance: cardsFillElement ? look.id : undefined,
    /** The cards rise, brighten and show a label as the author's numbers say. */
    hasLivelyCards: cardsFillElement || isFeaturePreviewed,
    livelyCardStyle: cardsFillElement || isFeaturePreviewed ? livelyCardStyle(props) : undefined,
    featuredIndex: isFeaturePreviewed ? Math.trunc(readStrictNumber(props.previewFeaturedIndex, -1, -1)) : undefined,

    detail: readDetail(props, look),
  }
}

/**
 * The two sources fall back separately, so an author can replace one and keep the default of the
 * other.
 */
function readCGGallerySources(props: VisualUIProps) {
  const defaults = defaultGallerySources('cg')
  return {
    sharedSource: readText(props.sharedSource, defaults.sharedSource),
    slotSource: readText(props.slotSource, defaults.slotSource),
  }
}

function livelyCardStyle(props: VisualUIProps): InlineStyle {
  // Durations pass a minimum of 0. The lift passes none, because it may be negative, as its
  // default of -4 is.
  const number = (name: string, fallback: number, min?: number) => readStrictNumber(props[name], fallback, min)
  const shadow = readText(props.cardHoverShadow, '0 15px 34px rgba(94, 74, 61, 0.1)')
  // Ignores case and surrounding spaces, so " None " also counts as no shadow.
  const hasShadow = shadow.trim().toLowerCase() !== 'none'
  // The shadow is given in two forms, as a plain value and as a filter. `drop-shadow(none)` is not
  // valid CSS, so the filter becomes plain `none` both for that word and for empty text.
  return {
    '--vui-cg-card-transition': `${number('cardTransitionMs', 220, 0)}ms`,
    '--vui-cg-hover-border': readText(props.cardHoverBorderColor, 'rgba(231, 124, 105, 0.72)'),
    '--vui-cg-hover-shadow': shadow || 'none',
    '--vui-cg-hover-filter': hasShadow && shadow ? `drop-shadow(${shadow})` : 'none',
    '--vui-cg-hover-lift': `${number('cardHoverLift', -4)}px`,
    '--vui-cg-hover-scale': number('cardHoverScale', 1),
    '--vui-cg-image-scale': number('imageHoverScale', 1.025),
    '--vui-cg-image-saturation': number('imageHoverSaturation', 1.04),
    '--vui-cg-image-brightness': number('imageHoverBrightness', 1.03),
    '--vui-cg-image-transition': `${number('imageTransitionMs', 420, 0)}ms`,
    '--vui-cg-overlay-transition': `${number('overlayTransitionMs', 180, 0)}ms`,
  }
}

/** How an opened entry is shown. */
function readDetail(props: VisualUIProps, { gallery: { detail } }: PageLook) {
  // The width alone decides whether there is a frame: 0 or nothing leaves it out, and the view
  // uses a template or panel. A width of 60 without a height gives 60% by 80%.
  const frameWidth = readLooseNumber(props.detailImageWidth, 0)
  // The transition ends up between 0 and 2000: 5000 becomes 2000, and a negative number becomes 0,
  // which means no motion.
  return {
    transitionMs: clamp(readLooseNumber(props.detailTransitionMs, 0), 0, MAX_TRANSITION_MS),
    albumTransitionMs: readAlbumTransitionMs(props.albumTransitionMs),
    clickSound: readTrimmed(props.clickSound),
    backdropColor: readTrimmed(props.detailBackdropColor, detail.backdropColor),
    backdropBlurPx: readStrictNumber(props.detailBackdropBlur, detail.backdropBlurPx, 0, 80),
    paddingPx: readStrictNumber(props.detailOverlayPadding, detail.paddingPx, 0, 240),
    panelShadow: readTrimmed(props.detailPanelShadow),
    /** The picture alone in a frame, without panel or template. */
    frame: frameWidth
      ? {
          width: `${frameWidth}%`,
          height: `${readLooseNumber(props.detailImageHeight, 0) || 80}%`,
          border: readTrimmed(props.detailImageBorder) || undefined,
          background: readTrimmed(props.detailImageFill) || undefined,
          borderRadius: readLooseNumber(props.detailImageRadius, 0),
        }
      : undefined,
  }
}

/** Text that is no number switches pictures at once, unlike in an album that stands free. */
function readAlbumTransitionMs(value: unknown): number {
  // Only a missing value takes the album's usual duration. An explicit 0 goes on to the next line
  // and stays 0.
  if (value === undefined || value === null) return cgAlbumTransitionDuration(undefined)
  return readLooseNumber(value, 0, 0, MAX_TRANSITION_MS)
}
