// What several spring-book pages share.
import type { VisualUIAnimation, VisualUIDocument, VisualUIElement } from '@engine/types/visual-ui'
import { SPRING_BOOK_DECORATION_ID } from '../spring-book-decoration'
import type { ElementPatch } from './elements'
import { ICON_FONT } from './fonts'

type Exit = VisualUIAnimation['exit']

const QUICK_FADE_EXIT: Exit = { preset: 'fade', durationMs: 120, delayMs: 0 }

const PAPER_CSS = [
  'background: radial-gradient(circle at 12% 8%, rgba(255,255,255,.62), transparent 35%)',
  'radial-gradient(circle at 85% 22%, rgba(255,255,255,.38), transparent 34%)',
  'repeating-linear-gradient(8deg, rgba(111,96,76,.018) 0 1px, transparent 1px 5px)',
  'linear-gradient(180deg, #f7f1e7 0%, #f4eee4 78%, #f1ece4 100%);',
].join(', ')

const GLYPH_SCALE = 0.63

/** For the element "mask": the sheet that the page lies on. */
export function paperMaskPatch(): ElementPatch {
  return { style: { fill: '#f6f0e6', backdropBlur: 0, customCss: PAPER_CSS } }
}

/** For the element "close-btn", which keeps its action. */
export function closeButtonPatch(x: number, y: number, size = 72): ElementPatch {
  return {
    rect: { x, y, w: size, h: size },
    style: {
      fontSize: Math.round(size * GLYPH_SCALE),
      color: '#585b5c',
      fill: 'rgba(249,245,237,.5)',
      borderColor: 'rgba(102,101,97,.4)',
      borderWidth: 1,
      radius: 999,
      fontFamily: ICON_FONT,
      backdropBlur: 0,
      customCss:
        'font-weight: 200; transition: border-color 180ms ease, color 180ms ease, transform 260ms ease; &:hover { color: #e77c69; transform: rotate(90deg); }',
    },
    props: { text: '×', hoverBorderColor: '#e77c69' },
  }
}

/** The exit motion of a page's element, for the elements that a design puts beside it. */
export function exitOf({ elements }: VisualUIDocument, id: string): Exit {
  return elements.find((element) => element.id === id)?.animation?.exit
}

export function withExit(element: VisualUIElement, exit: Exit): VisualUIElement {
  return exit ? { ...element, animation: { ...element.animation, exit } } : element
}

/** The paper and its decoration leave at once, so that they do not hide the game while the rest moves away. */
export function withQuickPaperExit(elements: readonly VisualUIElement[]): VisualUIElement[] {
  return elements.map((element) =>
    element.id === 'mask' || element.id === SPRING_BOOK_DECORATION_ID ? withExit(element, QUICK_FADE_EXIT) : element,
  )
}
