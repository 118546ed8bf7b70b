/*
 * Lays each option out as a stack of elements on the same row: a plain plate, a lit plate of equal
 * size, a number and the text. The plain plate is drawn in `::before` of the item, so clearing the
 * item's own background leaves it in place. The number spans x 1188 to 1230 and the text 1238 to
 * 1738, both inside the plate, which ends at 1800.
 */
import type { ThemePageDesign } from '../theme-design'
import { BARE_CSS, BARE_TEXT_CSS, FINE_TEXT_CSS, LATIN_FONT, PALETTE, PLAIN_STYLE, shadowBelow } from './look'
import { drawnBackground, goldPlate } from './ornaments'

/**
 * The size for drawing both plates. Three options of 70 with two gaps of 18 come to 246, which
 * fits the list's height of 280.
 */
const OPTION = { width: 640, height: 70 }
/**
 * Shared by the item and the indicator, so that the lit plate covers the plain one exactly. The
 * number and the text repeat its y and height by hand, so moving or resizing the row means
 * changing them too.
 */
const OPTION_RECT = { x: 1160, y: 330, w: OPTION.width, h: OPTION.height }

/** The lit plate lies over the plain one and fades in with the pointer. */
export const choiceDialog: ThemePageDesign = {
  change: {
    'choice-dialog-list': {
      rect: { x: 1150, y: 326, w: 660, h: 280 },
      anchor: 'r',
      style: { ...PLAIN_STYLE, fontSize: 24, customCss: BARE_CSS },
      props: {
        gap: 18,
        previewChoices: [
          '「我闻到了，是要下雨了吗？」',
          '「云海那边……就是你说的远方？」',
          '「只闻到你身上的青草味。」',
        ],
      },
    },
    'choice-dialog-item': {
      rect: OPTION_RECT,
      anchor: 'r',
      style: {
        ...PLAIN_STYLE,
        fontSize: 24,
        // Under the pointer the list clears the background at once, while the lit plate takes its time.
        customCss: `&::before { content: ""; position: absolute; inset: 0; ${drawnBackground(goldPlate(OPTION))} } box-shadow: none !important; overflow: visible;`,
      },
      props: {
        hoverFill: 'transparent',
        pressedFill: 'transparent',
        disabledFill: 'transparent',
        focusColor: PALETTE.accent,
      },
    },
    'choice-dialog-indicator': {
      rect: OPTION_RECT,
      anchor: 'r',
      style: {
        ...PLAIN_STYLE,
        fontSize: 34,
        opacity: 0,
        customCss: `${drawnBackground(goldPlate({ ...OPTION, isLit: true }))} box-shadow: none !important;`,
      },
      props: { disabledOpacity: 0, glow: 0 },
    },
    'choice-dialog-number': {
      rect: { x: 1188, y: 330, w: 42, h: 70 },
      anchor: 'r',
      style: {
        ...PLAIN_STYLE,
        fontFamily: LATIN_FONT,
        fontSize: 18,
        fontWeight: 700,
        letterSpacing: 1,
        color: PALETTE.accent,
        textAlign: 'center',
        radius: 4,
        customCss: `${BARE_CSS} ${FINE_TEXT_CSS}`,
      },
      props: {
        hoverColor: '#f8e3b0',
        pressedColor: '#fff3d2',
        disabledColor: 'rgba(227,200,143,.5)',
        disabledOpacity: 60,
      },
    },
    'choice-dialog-text': {
      rect: { x: 1238, y: 330, w: 500, h: 70 },
      anchor: 'r',
      style: {
        ...PLAIN_STYLE,
        fontSize: 24,
        fontWeight: 500,
        letterSpacing: 1.5,
        color: '#f8f1e2',
        radius: 4,
        textShadows: [shadowBelow(1, 2, 'rgba(10,14,26,.6)')],
        customCss: `${BARE_TEXT_CSS} ${FINE_TEXT_CSS}`,
      },
      props: {
        hoverColor: '#fbe7b8',
        pressedColor: '#fff3d2',
        disabledColor: 'rgba(246,239,224,.55)',
        lineHeight: 1.5,
      },
    },
  },
}
