/*
 * Lays the toolbar out as one rounded bar with a row of text buttons in it. The bar's rectangle is
 * the source of the other measures, so moving or resizing `BAR` takes the buttons along.
 */
import { TOOLBAR_BUTTON_COUNT, toolbarRow } from '../alike'
import type { ThemePageDesign } from '../theme-design'
import { MASCOT_FONT, PALETTE, PANEL_SHADOW, ROSE, withoutShadows } from './look'

/** Below the dialogue panel, where the text boxes of other styles end too. */
const BAR = { x: 465, y: 1043, w: 990, h: 35 }
const INSET = 4
/**
 * The inset is taken off on both sides: 990 - 8 leaves 982 to divide among the buttons, and 35 - 8
 * makes them 27 high. Their radius of 13.5 is the bar's 17.5 less the inset, so the curves run
 * parallel.
 */
const BUTTON = { w: (BAR.w - 2 * INSET) / TOOLBAR_BUTTON_COUNT, h: BAR.h - 2 * INSET }

export const toolbar: ThemePageDesign = {
  drop: ['toolbar-accent', 'toolbar-icon', 'toolbar-separator'],
  change: withoutShadows({
    toolbar: {
      rect: BAR,
      style: {
        fill: 'rgba(40,31,48,0.92)',
        borderColor: PALETTE.border,
        borderWidth: 1,
        radius: BAR.h / 2,
        customCss: `& > div { box-shadow: inset 0 1px 0 rgba(255,255,255,0.08), ${PANEL_SHADOW}; }`,
      },
    },
    ...toolbarRow({ x: BAR.x + INSET, y: BAR.y + INSET, ...BUTTON }),
    'toolbar-button': {
      props: {
        accentColor: PALETTE.accent,
        hoverFill: '#ffffff',
        hoverColor: ROSE,
        pressedFill: '#ffe4e6',
        pressedColor: ROSE,
        activeFill: `linear-gradient(135deg, ${PALETTE.accent}, ${ROSE})`,
        activeColor: '#ffffff',
      },
    },
    'toolbar-surface': { style: { radius: BUTTON.h / 2, borderWidth: 0 } },
    'toolbar-label': {
      style: { fontFamily: MASCOT_FONT, fontSize: 17, fontWeight: 500, letterSpacing: 1, color: PALETTE.text },
    },
  }),
}
