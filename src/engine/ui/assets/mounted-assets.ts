import { getOrCreate } from '@engine/base/maps'
import { cssImageUrls } from './css-resources'
import { pageFontSet, type VisualUIFontNeed } from './fonts'
import { visualUIImageUrl } from './images'
import { MAX_SAMPLED_TEXT_LENGTH, mergeFontNeeds, sortedUnique } from './needs'

/** Marks the layer that reports a failure. It must show whatever else is missing, so nothing in it is waited for. */
const VISUAL_UI_ASSETS_ERROR_ATTRIBUTE = 'data-visual-ui-assets-error'

/** Marks an image that its widget has loaded before mounting it, and that must be seen at once. */
export const PREPARED_IMAGE_ATTRIBUTE = 'data-visual-ui-image-prepared'

/** Lazy images are the pictures of lists. They may be many, far from view or missing, and must not hold up a screen. */
const AWAITED_IMAGES = `img[src]:not([src=""], [loading="lazy"], [${PREPARED_IMAGE_ATTRIBUTE}])`

const TEXT_HOLDERS = '[data-visual-ui-text-paint-face], input, button, [style*="font-family"]'
const TEMPLATE_INSTANCE_ATTRIBUTE = 'data-visual-ui-template-instance'
const TEMPLATE_PART_ATTRIBUTES = [
  TEMPLATE_INSTANCE_ATTRIBUTE,
  'data-visual-ui-template-element',
  'data-visual-ui-template-action',
]
const INPUTS_WITHOUT_TEXT = new Set(['checkbox', 'radio', 'range', 'color', 'hidden'])

function findOutsideErrorLayer(root: Element, selector: string): Element[] {
  const layers = [...root.querySelectorAll(`[${VISUAL_UI_ASSETS_ERROR_ATTRIBUTE}]`)]
  return [...root.querySelectorAll(selector)].filter((element) => !layers.some((layer) => layer.contains(element)))
}

/** The image elements that the screen waits for. */
export function mountedImageElements(root: Element): HTMLImageElement[] {
  return findOutsideErrorLayer(root, AWAITED_IMAGES).filter((image) => image instanceof HTMLImageElement)
}

/** The images that the browser draws by CSS, mostly as backgrounds. An address may occur twice. */
export function collectMountedBackgrounds(root: Element): string[] {
  const styleAttributes = findOutsideErrorLayer(root, '[style*="url" i]').map((styled) => styled.getAttribute('style'))
  const styleSheets = findOutsideErrorLayer(root, 'style').map((sheet) => sheet.textContent)
  return [...styleAttributes, ...styleSheets].flatMap((css) => cssImageUrls(css ?? ''))
}

export function collectMountedVisualUIImages(root: Element): string[] {
  const elements = mountedImageElements(root).map((image) => visualUIImageUrl(image.src))
  return sortedUnique([...elements, ...collectMountedBackgrounds(root)])
}

export function collectMountedVisualUIFonts(root: Element): VisualUIFontNeed[] {
  if (!pageFontSet()) return []
  const holders = findOutsideErrorLayer(root, TEXT_HOLDERS)
  const fonts = new Map<unknown, string>()
  const needs = holders.flatMap((holder, index) => {
    // Only the innermost count. In document order, one that contains others is followed by one of them.
    if (holder.contains(holders[index + 1] ?? null)) return []
    const text = shownText(holder).trim().slice(0, MAX_SAMPLED_TEXT_LENGTH)
    if (!text) return []
    const css = getOrCreate(fonts, repeatedTextKey(holder) ?? holder, () => computedFont(holder))
    return css ? { css, text } : []
  })
  return mergeFontNeeds(needs)
}

/**
 * The same for the copies of one template text in the items of a list. Asking for the style of each copy would make
 * the browser style every row that it skips while off screen.
 */
function repeatedTextKey(holder: Element): string | undefined {
  const part = holder.closest(`[${TEMPLATE_INSTANCE_ATTRIBUTE}]`)
  if (!part) return undefined
  const names = TEMPLATE_PART_ATTRIBUTES.map((name) => part.getAttribute(name))
  // A layered text has its font on the stack around the face.
  const styled = holder.closest('[data-visual-ui-text-paint-stack]') ?? holder
  return [...names, styled.getAttribute('style')].join('\0')
}

function computedFont(holder: Element): string {
  const { fontStyle, fontWeight, fontSize, fontFamily } = getComputedStyle(holder)
  return fontFamily && `${fontStyle || 'normal'} ${fontWeight || '400'} ${fontSize || '16px'} ${fontFamily}`
}

function shownText(node: Node): string {
  if (node instanceof Text) return node.data
  if (node instanceof HTMLInputElement) return INPUTS_WITHOUT_TEXT.has(node.type) ? '' : node.value || node.placeholder
  if (node instanceof HTMLStyleElement || node instanceof HTMLScriptElement) return ''
  return Array.from(node.childNodes, shownText).join('')
}
