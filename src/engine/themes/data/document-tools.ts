// What every theme rewrites documents with. Nothing here changes its arguments.
import { keysOf } from '@engine/base/records'
import { readLooseNumber, readTrimmed } from '@engine/content/read'
import type { VisualUIDocument, VisualUIElement, VisualUIRect, VisualUIStyle } from '@engine/types/visual-ui'
import { detectVisualUIThemePage, type ThemePageKind } from './page-kind'

export type ThemeElementPatch = Partial<Omit<VisualUIElement, 'rect'>> & { rect?: Partial<VisualUIRect> }

const BACKDROP_WORDS = /mask|backdrop|vignette|遮罩/i
/** The entries of the title page, from top to bottom. */
export const TITLE_MENU_IDS = ['menu-start', 'menu-load', 'menu-gallery', 'menu-settings', 'menu-exit']
const HEADING_IDS = ['title', ...TITLE_MENU_IDS]
const MIN_HEADING_FONT_SIZE_PX = 36

/** The texts come from unchecked styles: what is no text counts as empty. */
export function appendVisualUICss(first: unknown, second: unknown): string | undefined {
  return [readTrimmed(first), readTrimmed(second)].filter(Boolean).join('\n') || undefined
}

/** `rect`, `style` and `props` are laid over the element's, custom CSS is appended, and other fields replace. */
export function patchThemeElement(element: VisualUIElement, patch: ThemeElementPatch): VisualUIElement {
  const { rect, style, props, animation, ...fields } = patch
  return {
    ...element,
    ...fields,
    ...(rect && { rect: { ...element.rect, ...rect } }),
    ...(style && { style: patchStyle(element.style, style) }),
    ...(props && { props: { ...element.props, ...props } }),
    ...(animation && { animation }),
  }
}

function patchStyle(style: VisualUIStyle | undefined, patch: VisualUIStyle): VisualUIStyle {
  const patched = { ...style, ...patch, customCss: appendVisualUICss(style?.customCss, patch.customCss) }
  if (patched.customCss === undefined) delete patched.customCss
  return patched
}

/** The themed coordinates that the element may take: those that its author left as the base has them. */
export function themeRectFromDefault(
  element: Pick<VisualUIElement, 'rect'>,
  base: VisualUIRect,
  themed: Partial<VisualUIRect>,
): Partial<VisualUIRect> | undefined {
  const untouched = keysOf(themed).filter((key) => element.rect[key] === base[key])
  return untouched.length > 0 ? Object.fromEntries(untouched.map((key) => [key, themed[key]])) : undefined
}

/** Maps a list, and returns the list itself when every item stays, so that unchanged branches are shared. */
export function mapShared<Item>(items: Item[], change: (item: Item) => Item): Item[] {
  const changed = items.map(change)
  return changed.every((item, index) => item === items[index]) ? items : changed
}

export function withChildren(element: VisualUIElement, children: VisualUIElement[]): VisualUIElement {
  return children === element.children ? element : { ...element, children }
}

/** Children first: `transform` receives an element whose children are already transformed. */
export function mapThemeElementTree(
  element: VisualUIElement,
  transform: (element: VisualUIElement) => VisualUIElement,
): VisualUIElement {
  if (!element.children) return transform(element)
  return transform({ ...element, children: element.children.map((child) => mapThemeElementTree(child, transform)) })
}

export function mapThemeDocument(
  document: VisualUIDocument,
  transform: (element: VisualUIElement, page: ThemePageKind) => VisualUIElement,
): VisualUIDocument {
  const page = detectVisualUIThemePage(document.elements)
  const elements = document.elements.map((root) => mapThemeElementTree(root, (element) => transform(element, page)))
  return { ...document, elements }
}

/** Depth first. Of two elements with one id, the later is kept. */
export function collectElementsById(
  elements: readonly VisualUIElement[],
  byId = new Map<string, VisualUIElement>(),
): Map<string, VisualUIElement> {
  for (const element of elements) {
    byId.set(element.id, element)
    if (element.children) collectElementsById(element.children, byId)
  }
  return byId
}

export function isThemeBackdrop({ id, name = '', type }: VisualUIElement): boolean {
  return BACKDROP_WORDS.test(`${id} ${name} ${type}`)
}

export function isThemeHeading({ id, style }: VisualUIElement): boolean {
  return HEADING_IDS.includes(id) || readLooseNumber(style?.fontSize, 0) >= MIN_HEADING_FONT_SIZE_PX
}
