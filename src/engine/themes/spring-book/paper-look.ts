// What several spring-book pages share.
import type { VisualUIAnimation } from '@engine/types/visual-ui'
import type { ElementPatch } from './elements'
import { ICON_FONT } from './fonts'

export const QUICK_FADE_EXIT: VisualUIAnimation['exit'] = { preset: 'fade', durationMs: 120, delayMs: 0 }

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
