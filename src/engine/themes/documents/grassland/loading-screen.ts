/*
 * Dresses the loading page in a night sky, a glowing star and a caption with its progress. New
 * ornaments go in before the title, and the page's existing elements are changed in place. Title,
 * progress and ornaments are all centred on x = 960, and two shared animations split the ornaments
 * into those that come with the ground and those that come with the caption.
 */
import type { VisualUIAnimation, VisualUIElement } from '@engine/types/visual-ui'
import { type RectRow, rectOf } from '@engine/ui/visual-ui/templates/trees/part'
import type { ThemePageDesign } from '../theme-design'
import {
  BARE_CSS,
  FINE_TEXT_CSS,
  HEADING_FONT,
  LATIN_FONT,
  PALETTE,
  PLAIN_STYLE,
  shadowBelow,
  UNTOUCHABLE_CSS,
} from './look'
import { drawnBackground, glint, goldRule, nightSky, pulse } from './ornaments'

/**
 * Ends its exit at 20 + 200 = 220 ms, 60 ms after the caption, so the ornaments of the caption are
 * gone before the glow is.
 */
const WITH_GROUND: VisualUIAnimation = {
  enter: { preset: 'fade', durationMs: 320, delayMs: 0 },
  exit: { preset: 'fade', durationMs: 200, delayMs: 20 },
}
/**
 * Enters 60 ms behind the ground and leaves without delay.
 */
const WITH_CAPTION: VisualUIAnimation = {
  enter: { preset: 'fade', durationMs: 320, delayMs: 60 },
  exit: { preset: 'fade', durationMs: 160, delayMs: 0 },
}

/**
 * The gradient's radii are half the box, 300 by 200 for the halo. It is clear from 70% on, at 210
 * by 140, so no edge of the rectangle shows.
 */
const HALO_CSS =
  'background: radial-gradient(50% 50%, rgba(243,216,156,.16) 0, rgba(243,216,156,.06) 35%, transparent 70%);'

function ornament(
  part: string,
  name: string,
  row: RectRow,
  { css, animation }: { css: string; animation: VisualUIAnimation },
): VisualUIElement {
  return {
    id: `grassland-loading-${part}`,
    type: 'rect',
    rect: rectOf(row),
    anchor: 'tl',
    name,
    style: { ...PLAIN_STYLE, customCss: `${css} ${UNTOUCHABLE_CSS}` },
    animation,
  }
}

/**
 * Halo and glint share the centre 960, 410 (660 + 300 and 928 + 32), so moving one means moving
 * the other. In the progress edit, `opacity: undefined` must follow the spread, as it takes back
 * the 100 of PLAIN_STYLE.
 */
export const loadingScreen: ThemePageDesign = {
  place: [
    {
      before: 'loading-title',
      elements: [
        ornament('halo', '星光晕', [660, 210, 600, 400], { css: HALO_CSS, animation: WITH_GROUND }),
        ornament('rule', '装饰线', [780, 609, 360, 22], { css: drawnBackground(goldRule()), animation: WITH_CAPTION }),
        ornament('glint', '星光', [928, 378, 64, 64], {
          css: `${drawnBackground(glint())} ${pulse('grassland-glint')}`,
          animation: WITH_CAPTION,
        }),
      ],
    },
  ],
  change: {
    'loading-background': {
      clear: ['props'],
      style: { ...PLAIN_STYLE, fill: PALETTE.canvas, customCss: `${nightSky()} ${UNTOUCHABLE_CSS}` },
    },
    'loading-title': {
      rect: { x: 560, y: 470, w: 800, h: 60 },
      style: {
        ...PLAIN_STYLE,
        fontSize: 30,
        color: '#fbf4e4',
        textAlign: 'center',
        fontFamily: HEADING_FONT,
        letterSpacing: 9,
        textShadows: [shadowBelow(2, 10, 'rgba(8,12,24,.5)')],
        customCss: FINE_TEXT_CSS,
      },
      props: { text: '正在前往云海的另一端……' },
    },
    'loading-progress': {
      rect: { x: 760, y: 548, w: 400, h: 44 },
      style: {
        ...PLAIN_STYLE,
        color: '#f3e6c6',
        fontSize: 18,
        fontFamily: LATIN_FONT,
        opacity: undefined,
        customCss: BARE_CSS,
      },
      props: { trackColor: 'rgba(227,200,143,.2)', fillColor: PALETTE.accent },
    },
  },
}
