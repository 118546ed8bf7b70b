import { cssImageUrls } from './css-resources'
import { pageFontSet, type VisualUIFontNeed } from './fonts'
import { visualUIImageUrl } from './images'
import { MAX_SAMPLED_TEXT_LENGTH, mergeFontNeeds, sortedUnique } from './needs'

/** Marks the layer that reports a failure. It must show whatever else is missing, so nothing in it is waited for. */
export const VISUAL_UI_ASSETS_ERROR_ATTRIBUTE = 'data-visual-ui-assets-error'

const TEXT_HOLDERS = '[data-visual-ui-text-paint-face], input, button, [style*="font-family"]'
const INPUTS_WITHOUT_TEXT = new Set(['checkbox', 'radio', 'range', 'color', 'hidden'])

function findOutsideErrorLayer(root: Element, selector: string): Element[] {
  const layers = [...root.querySelectorAll(`[${VISUAL_UI_ASSETS_ERROR_ATTRIBUTE}]`)]
  return [...root.querySelectorAll(selector)].filter((element) => !layers.some((layer) => layer.contains(element)))
}

/** The image elements that have a source. */
export function mountedImageElements(root: Element): HTMLImageElement[] {
  return findOutsideErrorLayer(root, 'img[src]:not([src=""])').filter((image) => image instanceof HTMLImageElement)
}

export function collectMountedVisualUIImages(root: Element): string[] {
  const styleAttributes = findOutsideErrorLayer(root, '[style*="url" i]').map((styled) => styled.getAttribute('style'))
  const styleSheets = findOutsideErrorLayer(root, 'style').map((sheet) => sheet.textContent)
  return sortedUnique([
    ...mountedImageElements(root).map((image) => visualUIImageUrl(image.src)),
    ...[...styleAttributes, ...styleSheets].flatMap((css) => cssImageUrls(css ?? '')),
  ])
}

export function collectMountedVisualUIFonts(root: Element): VisualUIFontNeed[] {
  if (!pageFontSet()) return []
  const holders = findOutsideErrorLayer(root, TEXT_HOLDERS)
  const needs = holders.flatMap((holder, index) => {
    // Only the innermost count. In document order, one that contains others is followed by one of them.
    if (holder.contains(holders[index + 1] ?? null)) return []
    const text = shownText(holder).trim().slice(0, MAX_SAMPLED_TEXT_LENGTH)
    if (!text) return []
    const { fontStyle, fontWeight, fontSize, fontFamily } = getComputedStyle(holder)
    if (!fontFamily) return []
    return { css: `${fontStyle || 'normal'} ${fontWeight || '400'} ${fontSize || '16px'} ${fontFamily}`, text }
  })
  return mergeFontNeeds(needs)
}

function shownText(node: Node): string {
  if (node instanceof Text) return node.data
  if (node instanceof HTMLInputElement) return INPUTS_WITHOUT_TEXT.has(node.type) ? '' : node.value || node.placeholder
  if (node instanceof HTMLStyleElement || node instanceof HTMLScriptElement) return ''
  return Array.from(node.childNodes, shownText).join('')
}
