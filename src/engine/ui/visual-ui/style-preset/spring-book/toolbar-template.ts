import { isFiniteNumber } from '@engine/base/numbers'
import { mapThemeElementTree } from '@engine/themes/data/document-tools'
import type { VisualUIElement, VisualUIStyle } from '@engine/types/visual-ui'
import { visualUISubTemplateKind } from '../../document/template-markers'
import { createVisualUISubTemplateContainer } from '../../templates/sub-templates'
import type { TemplateCanvas } from '../../templates/trees/part'
import { isUntouched } from './stored/stored-page'

/** The size that the page gives the toolbar. */
export const SPRING_BOOK_TOOLBAR_SIZE: TemplateCanvas = { width: 1280, height: 68 }

/** From here on, a radius stands for round ends at any size. */
const PILL_RADIUS = 999

const KIND = 'toolbar-content'

function generatedContent(): VisualUIElement {
  return createVisualUISubTemplateContainer('toolbar', KIND, 'spring-book')
}

/** Older versions stored the content as it is generated, before it is scaled. Any edit makes it the author's. */
export function isUnmodifiedLegacySpringBookToolbarTemplate(element: VisualUIElement): boolean {
  return visualUISubTemplateKind(element) === KIND && isUntouched(withoutIds(element), [withoutIds(generatedContent())])
}

/** Every generated content has ids of its own. */
function withoutIds(root: VisualUIElement): VisualUIElement {
  return mapThemeElementTree(root, (element) => ({ ...element, id: '' }))
}

/** The toolbar's default content, drawn for the size that the page gives it. */
export function springBookToolbarTemplate(): VisualUIElement {
  const content = generatedContent()
  const { width, height } = SPRING_BOOK_TOOLBAR_SIZE
  const scaleX = (value: number) => toThreeDecimals((value * width) / content.rect.w)
  const scaleY = (value: number) => toThreeDecimals((value * height) / content.rect.h)
  const scalePart = ({ rect: { x, y, w, h }, style, ...part }: VisualUIElement): VisualUIElement => ({
    ...part,
    rect: { x: scaleX(x), y: scaleY(y), w: scaleX(w), h: scaleY(h) },
    ...(style && { style: scaledStyle(style, scaleY) }),
  })
  const children = content.children?.map(scalePart)
  return { ...content, rect: { ...content.rect, w: width, h: height }, children }
}

function scaledStyle(style: VisualUIStyle, scale: (value: number) => number): VisualUIStyle {
  const { fontSize, letterSpacing, radius } = style
  return {
    ...style,
    ...(isFiniteNumber(fontSize) && { fontSize: scale(fontSize) }),
    ...(isFiniteNumber(letterSpacing) && { letterSpacing: scale(letterSpacing) }),
    ...(isFiniteNumber(radius) && radius < PILL_RADIUS && { radius: scale(radius) }),
  }
}

function toThreeDecimals(value: number): number {
  return Math.round(value * 1000) / 1000
}
