import { readText } from '@engine/content/read'
import type { VisualUIElement } from '@engine/types/visual-ui'
import { compileVisualUICustomCssForScope } from '../custom-css/compile'
import { visualUICssAttributeValue } from '../custom-css/scope'
import { TemplateSheet } from './shared-sheets'

export function attributeSelector(name: string, value: string): string {
  return `[${name}="${visualUICssAttributeValue(value)}"]`
}

/** The custom CSS of an element that a widget places by itself. `scope` is a selector of the element's box. */
export function ScopedCss({ element, scope }: { element: VisualUIElement; scope: string }) {
  const css = compileVisualUICustomCssForScope(scope, readText(element.style?.customCss))
  return css ? <TemplateSheet css={css} /> : null
}
