/*
 * Reads the loosely typed props of an image into a checked carousel setting and a list of slides.
 * The settings decide whether there is a carousel at all, and only then does the widget ask for
 * the playlist, which goes through the rules in order before it falls back to the element's own
 * slides. Malformed entries are dropped and not reported.
 */
import { readList, readNumeric, readRecord, readTrimmed } from '@engine/content/read'
import type { VisualUIProps } from '@engine/types/visual-ui'
import {
  evaluateVisualUIConditionGroup,
  isVisualUIConditionGroup,
  type VisualUIValueReader,
} from '../../document/conditions'

const VISUAL_UI_IMAGE_CAROUSEL_DEFAULT_INTERVAL_MS = 3000
const VISUAL_UI_IMAGE_CAROUSEL_DEFAULT_TRANSITION_MS = 500
const IMAGE_CAROUSEL_MIN_INTERVAL_MS = 250

interface VisualUIImageSlide {
  asset: string
}

export interface VisualUIImagePlaylist {
  /** "static", "default", or "rule:" and the rule's name. */
  key: string
  /**
   * May be empty for the playlists "static" and "default", but not for a rule.
   */
  slides: VisualUIImageSlide[]
}

export interface Carousel {
  loop: boolean
  intervalMs: number
  fadeMs: number
}

/** Returns undefined while the carousel is off. */
export function readCarousel(props: VisualUIProps): Carousel | undefined {
  const { enabled, loop, transition, intervalMs, transitionMs } = readRecord(props.carousel)
  // Only the boolean counts, so the string 'true' leaves the carousel off.
  if (enabled !== true) return undefined
  return {
    loop: loop !== false,
    intervalMs: finiteAtLeast(intervalMs, VISUAL_UI_IMAGE_CAROUSEL_DEFAULT_INTERVAL_MS, IMAGE_CAROUSEL_MIN_INTERVAL_MS),
    fadeMs: transition === 'none' ? 0 : finiteAtLeast(transitionMs, VISUAL_UI_IMAGE_CAROUSEL_DEFAULT_TRANSITION_MS, 0),
  }
}

function finiteAtLeast(value: unknown, fallback: number, minimum: number): number {
  // An interval of 100 becomes 250, and an absent one becomes 3000. The minimum is applied last,
  // so rounding cannot slip below it.
  return Math.max(minimum, Math.round(readNumeric(value) ?? fallback))
}

/** The source's own `asset`, then those of its `slides`. */
export function resolveVisualUIImageSlides(source: VisualUIProps | undefined): VisualUIImageSlide[] {
  // Entries that are no records, or whose asset is blank after trimming, are filtered out. An
  // asset ' a ' with the slides b, '' and c gives a, b, c.
  return [source, ...readList(source?.slides)]
    .map((slide) => ({ asset: readTrimmed(readRecord(slide).asset) }))
    .filter(({ asset }) => asset)
}

/** The slides of the first rule that holds, else the element's own. */
export function resolveVisualUIImagePlaylist(props: VisualUIProps, read: VisualUIValueReader): VisualUIImagePlaylist {
  // The order of the rules is their priority: a later rule that holds is not reached once an
  // earlier one does.
  for (const [index, rule] of readList(readRecord(props.carousel).rules).entries()) {
    const { id, when, slides: authored } = readRecord(rule)
    // Only the rule's `slides` are handed on, so an `asset` written directly on a rule has no
    // effect.
    const slides = resolveVisualUIImageSlides({ slides: authored })
    // A rule without a usable slide is skipped before its condition is looked at, so it cannot
    // blank the picture.
    if (slides.length === 0 || !isVisualUIConditionGroup(when)) continue
    // The index counts skipped rules too, so an unnamed third rule is "rule:index-2" whatever
    // comes before it.
    if (evaluateVisualUIConditionGroup(when, read)) return { key: `rule:${readTrimmed(id, `index-${index}`)}`, slides }
  }
  return { key: 'default', slides: resolveVisualUIImageSlides(props) }
}
