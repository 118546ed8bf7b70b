// What the input dialog and the message boxes have in common: a jewelled frame over the dimmed scene, and its buttons.
import type { VisualUIRect, VisualUIStyle } from '@engine/types/visual-ui'
import type { ElementEdit } from '../edit-page'
import { FINE_TEXT_CSS, HEADING_FONT, PALETTE, PLAIN_STYLE } from './look'
import { drawnBackground, hollowPlate, jewelledFrame } from './ornaments'
import { plateCss } from './system-page'

/** The scene stays visible, as the player answers about it. */
export const DIALOG_VEIL: ElementEdit = {
  style: {
    ...PLAIN_STYLE,
    fill: 'rgba(14,18,30,.66)',
    backdropBlur: 6,
    customCss: '& > div { background: radial-gradient(60% 60% at 50% 48%, rgba(70,96,150,.4), transparent 72%); }',
  },
}

/** How far the stones of the frame stand out of the panel. */
const FRAME_OVERHANG = 20

/** In the middle of the screen. */
export function dialogPanel({ w, h }: Pick<VisualUIRect, 'w' | 'h'>): ElementEdit {
  const frame = jewelledFrame({ width: w, height: h, overhang: FRAME_OVERHANG })
  return {
    rect: { x: (1920 - w) / 2, y: (1080 - h) / 2, w, h },
    style: {
      ...PLAIN_STYLE,
      fontSize: 24,
      fill: 'radial-gradient(60% 52% at 50% 0%, rgba(227,200,143,.13), transparent), linear-gradient(180deg, #2b3450, #1a2135)',
      // The accent of whatever the dialog draws by itself.
      borderColor: PALETTE.accent,
      customCss: [
        '& [data-visual-ui-smart] { box-shadow: 0 30px 80px rgba(6,9,18,.6); --vui-dialog-input-border: rgba(227,200,143,.4) !important; }',
        `& [data-visual-ui-smart]::before { content: ""; position: absolute; inset: -${FRAME_OVERHANG}px; pointer-events: none; ${drawnBackground(frame)} }`,
        // The corners of the layout for numbers and for yes or no.
        '& [data-visual-ui-smart] > div { --vui-dialog-field-radius: 2px !important; }',
        '& [data-visual-ui-smart] [type] { border-radius: 2px; }',
      ].join(' '),
    },
  }
}

/** The gap after the last letter would push spaced text off its centre. */
export function centredText(letterSpacing: number, css = ''): VisualUIStyle {
  return {
    ...PLAIN_STYLE,
    letterSpacing,
    textAlign: 'center',
    customCss: `text-indent: ${letterSpacing}px; ${FINE_TEXT_CSS} ${css}`.trim(),
  }
}

export const DIALOG_TITLE: VisualUIStyle = {
  ...centredText(6),
  fontFamily: HEADING_FONT,
  fontSize: 40,
  color: '#fbf4e4',
}

interface Plate {
  rect: VisualUIRect
  point?: number
  /** Less weight, for the way back. */
  isHollow?: boolean
  letterSpacing?: number
  style?: VisualUIStyle
}

export function plateButton({ rect, point, isHollow = false, letterSpacing = 6, style }: Plate): ElementEdit {
  const plate = { width: rect.w, height: rect.h, point }
  return {
    rect,
    style: {
      ...centredText(letterSpacing, plateCss(plate, isHollow ? hollowPlate(plate) : undefined)),
      fontSize: 23,
      fontWeight: 500,
      color: isHollow ? PALETTE.textMuted : PALETTE.accentStrong,
      ...style,
    },
  }
}

/** Only its text, below the one plate of a dialog that mostly shows without it. */
export function quietButton(rect: VisualUIRect): ElementEdit {
  return {
    rect,
    style: {
      ...centredText(
        5,
        `transition: color 180ms ease; &:hover, &:focus-visible { color: ${PALETTE.accentStrong} !important; } &:focus-visible { outline: 1px solid ${PALETTE.accent}; }`,
      ),
      fontSize: 19,
      color: PALETTE.textMuted,
    },
  }
}

const CLOSE_SIZE = 68

/** Sits on the upper right corner of the frame, in place of its stone. */
export function cornerClose(panelWidth: number): ElementEdit {
  return plateButton({
    rect: { x: panelWidth - CLOSE_SIZE / 2, y: 4 - CLOSE_SIZE / 2, w: CLOSE_SIZE, h: CLOSE_SIZE },
    point: 27.5,
    letterSpacing: 0,
    style: { fontSize: 30, fontWeight: 400 },
  })
}
