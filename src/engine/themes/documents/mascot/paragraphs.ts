// The text stands on the scene itself. Only the plain page darkens it.
import type { VisualUIProps, VisualUIStyle } from '@engine/types/visual-ui'
import { EMPTY_BACKGROUND } from '../../data/galgame-dialogue'
import type { ThemePageDesign } from '../theme-design'
import { MASCOT_FONT, PALETTE } from './look'

interface Look {
  /**
   * Left out, it adds nothing to the mask edit, so the mask stays transparent at opacity 0 and the
   * scene shows undarkened.
   */
  veil?: VisualUIStyle
  /**
   * Left out, the rect edit is empty and sets no height.
   */
  height?: number
  style: VisualUIStyle
  props: VisualUIProps
}

/**
 * The defaults come first and the look is spread over them, so a look can replace the text colour
 * or the transparent fill. In `style`, `textShadows` follows the spread and stays empty whatever a
 * look passes; a shadow has to go into `props`, as the plain page's does.
 */
const paragraphPage = ({ veil, height, style, props }: Look): ThemePageDesign => ({
  change: {
    'background-mask': { style: { fill: 'transparent', opacity: 0, ...veil, textShadows: [] }, props: {} },
    paragraph: {
      rect: height === undefined ? {} : { h: height },
      style: { color: PALETTE.text, fill: 'transparent', borderWidth: 0, backdropBlur: 0, ...style, textShadows: [] },
      props: {
        ...EMPTY_BACKGROUND,
        linearGradient: { ...EMPTY_BACKGROUND.linearGradient, angle: 180 },
        backdropColor: 'transparent',
        backdropOpacity: 0,
        ...props,
      },
    },
  },
})

const WRITING: VisualUIStyle = { fontFamily: MASCOT_FONT, letterSpacing: 1 }

/**
 * Values after `...WRITING` win: 'paragraph-sharp' ends with a letter spacing of 0.6, not 1, and
 * 'paragraph-literary' replaces the default text colour as well.
 */
export const paragraphs = {
  paragraph: paragraphPage({
    veil: { fill: '#000000', opacity: 56 },
    height: 960,
    style: { fontSize: 35 },
    props: {
      gap: 19,
      inactiveColor: PALETTE.textFaint,
      textShadows: [{ offsetX: 0, offsetY: 2, blur: 5, color: 'rgba(62, 74, 94, 0.28)' }],
    },
  }),
  'paragraph-cinematic-centered': paragraphPage({ style: WRITING, props: { inactiveColor: PALETTE.text } }),
  'paragraph-handwritten': paragraphPage({
    style: { ...WRITING, borderColor: 'rgba(253,164,175,0.22)' },
    props: { inactiveColor: PALETTE.accentStrong },
  }),
  'paragraph-literary': paragraphPage({
    style: { ...WRITING, color: PALETTE.canvas, borderColor: PALETTE.accentStrong },
    props: { inactiveColor: '#f43f5e' },
  }),
  'paragraph-sharp': paragraphPage({
    style: { ...WRITING, letterSpacing: 0.6, borderColor: 'rgba(244,63,94,0.18)' },
    props: { inactiveColor: PALETTE.accentStrong },
  }),
}
