import { getOrCreate } from '@engine/base/maps'
import { readOneOf, readText } from '@engine/content/read'
import type { VisualUIElement } from '@engine/types/visual-ui'
import type { VisualUIRuntimeServices } from '@engine/types/visual-ui-runtime'
import { findVisualUISubTemplateContainer } from '../../templates/sub-templates'

/** How a CG gallery may load its pictures. */
interface GalleryImageRules {
  /** False when the gallery has to draw every picture from its authored address. */
  allowsThumbnails: boolean
  /**
   * Which full-size pictures are loaded before they are asked for: "bitmap" all, "auto" those of entries with small
   * copies, "legacy" none.
   */
  detailMode: 'auto' | 'bitmap' | 'legacy'
}

/** Selects a picture by its address. */
const SOURCE_SELECTOR = /\[\s*src\b/i

/** Each may select by the structure of the opened picture, which then has to keep its plain form. */
const DETAIL_STRUCTURE_SELECTORS = [
  /(?<![a-z-])(?:img|canvas)(?![a-z-])/i,
  /data-visual-ui-gallery-detail|aria-modal/i,
  /role\s*[*^$|~]?=\s*["']?(?:dialog|img)\b/i,
  /:(?:first|last|only|nth|nth-last)-(?:child|of-type)/i,
  /(?:^|[\s,>+~{])\*(?=[\s.:#[,>{+~]|$)/,
]

const rulesOfElements = new WeakMap<VisualUIElement, GalleryImageRules>()

/** Searches the CSS of the element and of all elements inside it, once for each element. */
export function galleryImageRules(el: VisualUIElement): GalleryImageRules {
  return getOrCreate(rulesOfElements, el, () => readGalleryImageRules(el))
}

function readGalleryImageRules(el: VisualUIElement): GalleryImageRules {
  const wanted = readOneOf(el.props?.detailImageOptimization, ['bitmap', 'legacy'], 'auto')
  const keepsPlainDetail =
    findVisualUISubTemplateContainer(el, 'cg-gallery', 'cg-detail') !== null ||
    hasMatchingCss(el, DETAIL_STRUCTURE_SELECTORS)
  return {
    allowsThumbnails: wanted !== 'legacy' && !hasMatchingCss(el, [SOURCE_SELECTOR]),
    detailMode: wanted === 'auto' && keepsPlainDetail ? 'legacy' : wanted,
  }
}

function hasMatchingCss(el: VisualUIElement, patterns: readonly RegExp[]): boolean {
  const css = readText(el.style?.customCss)
  if (css && patterns.some((pattern) => pattern.test(css))) return true
  return el.children?.some((child) => hasMatchingCss(child, patterns)) ?? false
}

const servicesWithoutThumbnails = new WeakMap<VisualUIRuntimeServices, VisualUIRuntimeServices>()

/** The same object for the same services: a scene starts anew when it is given another one. */
export function galleryImageServices(
  services: VisualUIRuntimeServices,
  { allowsThumbnails }: GalleryImageRules,
): VisualUIRuntimeServices {
  if (allowsThumbnails) return services
  return getOrCreate(servicesWithoutThumbnails, services, () => {
    const { resolveGalleryThumbnailUrl: _, ...withoutThumbnails } = services
    return withoutThumbnails
  })
}
