// The pictures that the spring-book preset adds to a page.
import { ownValue } from '@engine/base/records'
import {
  SPRING_BOOK_INPUT_BACKGROUND,
  SPRING_BOOK_MESSAGE_BACKGROUND,
  SPRING_BOOK_PROJECT_PRESET_DIR,
} from '@engine/themes/data/spring-book-assets'
import type { VisualUIDocument, VisualUIElement } from '@engine/types/visual-ui'

export const SPRING_BOOK_DECORATION_ID = 'style-preset-spring-book-decoration'

/** The id of a top-level element, and the picture of a page that has it. The first line that matches decides. */
const DECORATIONS = [
  ['menu-start', 'paper-panel.png'],
  ['settings-tabs', 'save-load-decor-overlay.png'],
  ['cg-gallery', 'gallery-decor-overlay.png'],
  ['history-list', 'gallery-decor-overlay.png'],
  ['save-grid', 'save-load-decor-overlay.png'],
] as const

const PAPER_BACKGROUNDS = {
  'input-dialog': SPRING_BOOK_INPUT_BACKGROUND,
  'message-box': SPRING_BOOK_MESSAGE_BACKGROUND,
}

function springBookDecorationAsset({ elements }: VisualUIDocument): string | undefined {
  const file = DECORATIONS.find(([sentinel]) => elements.some(({ id }) => id === sentinel))?.[1]
  return file && `${SPRING_BOOK_PROJECT_PRESET_DIR}/${file}`
}

function springBookDecorationElement(document: VisualUIDocument): VisualUIElement | undefined {
  const asset = springBookDecorationAsset(document)
  if (!asset) return undefined
  return {
    id: SPRING_BOOK_DECORATION_ID,
    type: 'image',
    name: '春日书简 · 装饰底图',
    rect: { x: 0, y: 0, w: document.canvas.width, h: document.canvas.height },
    anchor: 'c',
    style: { opacity: 100 },
    props: { asset },
  }
}

/** The decoration lies behind everything but a leading mask or backdrop, which would cover it. */
export function insertSpringBookDecoration(document: VisualUIDocument, elements: VisualUIElement[]): VisualUIElement[] {
  const decoration = springBookDecorationElement(document)
  if (!decoration) return elements
  const firstId = elements[0]?.id ?? ''
  const index = firstId === 'mask' || firstId.endsWith('-mask') || firstId === 'dialogue-backdrop' ? 1 : 0
  return [...elements.slice(0, index), decoration, ...elements.slice(index)]
}

export function removeSpringBookDecoration(elements: readonly VisualUIElement[]): VisualUIElement[] {
  return elements.filter(({ id }) => id !== SPRING_BOOK_DECORATION_ID)
}

/** Gives an input dialog or a message box its paper, or takes it away. Removing spares an author's own picture. */
export function patchSpringBookCompoundBackgrounds(element: VisualUIElement, removing: boolean): VisualUIElement {
  const paper = ownValue(PAPER_BACKGROUNDS, element.type)
  if (!paper) return element
  if (!removing) return { ...element, props: { ...element.props, backgroundImage: paper } }
  const { backgroundImage, ...props } = element.props ?? {}
  return backgroundImage === paper ? { ...element, props } : element
}
