/*
 * Lays the toolbar out as one row of equal text buttons under a gold rule, without icons. BUTTON
 * feeds the row's height and total width, the rectangles from toolbarRow and the place of the
 * stone, so the parts move together when it changes. Edits written after the toolbarRow spread
 * replace a whole entry of the same key and are not merged with it.
 */
import { TOOLBAR_BUTTON_COUNT, toolbarRow } from '../alike'
import type { ThemePageDesign } from '../theme-design'
import { BARE_TEXT_CSS, FINE_TEXT_CSS, PALETTE, PLAIN_STYLE, shadowBelow, UNTOUCHABLE_CSS } from './look'
import { drawnBackground, goldRule, lozengeImage } from './ornaments'

const BUTTON = { w: 118, h: 34 }
/**
 * The x does not follow from the button count. Nine buttons of 118 make 1062, which 429 centres on
 * 1920; another count or width needs a new x.
 */
const ROW = { x: 429, y: 1043, ...BUTTON }
const RULE_WIDTH = 1100
/**
 * The separator is placed within its button: 118 - 3.5 = 114.5 puts the stone's middle on the
 * button's right edge, half over each neighbour.
 */
const STONE = 7

/** Words on the dark end of the dialogue band, with a stone between each two. */
export const toolbar: ThemePageDesign = {
  drop: ['toolbar-icon'],
  change: {
    toolbar: { rect: { x: ROW.x, y: ROW.y, w: TOOLBAR_BUTTON_COUNT * BUTTON.w, h: BUTTON.h }, style: PLAIN_STYLE },
    'toolbar-accent': {
      rect: { x: 960 - RULE_WIDTH / 2, y: 1023, w: RULE_WIDTH, h: 22 },
      style: { ...PLAIN_STYLE, opacity: 70, customCss: `${drawnBackground(goldRule(RULE_WIDTH))} ${UNTOUCHABLE_CSS}` },
    },
    ...toolbarRow(ROW),
    'toolbar-button': {
      props: {
        accentColor: PALETTE.accent,
        hoverColor: '#fff3d2',
        hoverFill: 'transparent',
        pressedColor: PALETTE.accentStrong,
        pressedFill: 'transparent',
        activeColor: PALETTE.accentStrong,
        activeFill: 'linear-gradient(90deg, transparent, rgba(227,200,143,.3), transparent)',
        pressedOffsetY: 1,
        pressedScale: 98,
      },
    },
    'toolbar-surface': { style: { borderWidth: 0, radius: 0 } },
    'toolbar-label': {
      style: {
        ...PLAIN_STYLE,
        fontSize: 18,
        letterSpacing: 4,
        textAlign: 'center',
        color: '#e9e0cb',
        textShadows: [shadowBelow(1, 3, 'rgba(8,12,24,.8)')],
        customCss: `${BARE_TEXT_CSS} ${FINE_TEXT_CSS}`,
      },
    },
    'toolbar-separator': {
      rect: { x: BUTTON.w - STONE / 2, y: (BUTTON.h - STONE) / 2, w: STONE, h: STONE },
      style: { fill: 'transparent', customCss: `${drawnBackground(lozengeImage())} ${UNTOUCHABLE_CSS}` },
    },
  },
}
