import { escapeCssString } from '@engine/base/css-text'

/** On a renderer's root, with a value that no other open page has. Pages repeat element ids such as "title". */
const VISUAL_UI_PAGE_ATTRIBUTE = 'data-visual-ui-page'

/** For use between the double quotes of an attribute selector. */
export function visualUICssAttributeValue(text: string): string {
  return escapeCssString(text)
}

/** The element's styled box. The choice list relies on the ending ".vui-css" to point the rules at its own boxes. */
export function visualUICssScope(elementId: string): string {
  return `[data-visual-ui-id="${visualUICssAttributeValue(elementId)}"] .vui-css`
}

/** The styled box of an element of an open page, on which several elements may have the same id. */
export function visualUIPageCssScope(selectorId: string, pageId: string): string {
  const page = `[${VISUAL_UI_PAGE_ATTRIBUTE}="${visualUICssAttributeValue(pageId)}"]`
  return `:where(${page}) [data-visual-ui-selector-id="${selectorId}"] .vui-css`
}
