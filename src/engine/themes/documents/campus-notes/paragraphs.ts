/*
 * Gives five paragraph layouts the same ruled sheet of paper. One function builds each page from a
 * name, three colours and an optional vertical position, so the variants differ in nothing else.
 */
import { EMPTY_DECORATION } from '@engine/ui/visual-ui/document/dialogue-layers'
import type { ThemePageDesign } from '../theme-design'
import { PAGE_FONT, PALETTE } from './look'

/** A sheet with a red margin line and faint rules. */
const SHEET_CSS = `
padding: 58px 74px 58px 104px;
background:
  linear-gradient(90deg,transparent 0 72px,rgba(213,84,70,.32) 72px 74px,transparent 74px),
  repeating-linear-gradient(0deg,transparent 0 48px,rgba(80,91,96,.13) 49px),
  linear-gradient(112deg,rgba(255,250,241,.99),rgba(246,237,222,.99));
box-shadow: 0 22px 56px rgba(17,31,50,.3);`

interface Colors {
  veil: string
  fill: string
  border: string
}

/**
 * The sheet's left padding of 104px keeps text 30px clear of the margin line, which ends at 74px.
 * Gradient, frame decoration and backdrop are switched off so that they add nothing to the sheet.
 * Without `y` no `rect` is written at all, which leaves the template's position alone.
 */
const paragraphPage = (name: string, { veil, fill, border }: Colors, y?: number): ThemePageDesign => ({
  name,
  change: {
    'background-mask': { style: { fill: veil, opacity: 100, backdropBlur: 2 } },
    paragraph: {
      ...(y !== undefined && { rect: { y } }),
      style: {
        fontFamily: PAGE_FONT,
        fontSize: 30,
        fontWeight: 600,
        color: PALETTE.text,
        fill,
        borderColor: border,
        borderWidth: 1,
        radius: 5,
        backdropBlur: 0,
        letterSpacing: 3,
        customCss: SHEET_CSS,
      },
      props: {
        linearGradient: { enabled: false, angle: 180, startColor: 'transparent', endColor: 'transparent' },
        frameDecoration: EMPTY_DECORATION,
        backdropColor: 'transparent',
        backdropOpacity: 0,
      },
    },
  },
})

/**
 * The fill and border keep their colour here, while CLEAR has the same colours with an alpha of 0.
 */
const OPAQUE = { veil: 'rgba(21,43,75,.86)', fill: 'rgba(251,244,232,.97)', border: 'rgba(201,164,91,.5)' }
/** Only the sheet of the custom CSS shows. */
const CLEAR = { veil: 'rgba(21, 43, 75, 0.3)', fill: 'rgba(251, 244, 232, 0)', border: 'rgba(201, 164, 91, 0)' }

export const paragraphs = {
  paragraph: paragraphPage('段落 · 放课后纪事', CLEAR, 51),
  'paragraph-cinematic-centered': paragraphPage('段落 · 电影居中 · 放课后纪事', OPAQUE),
  'paragraph-handwritten': paragraphPage('段落 · 手写 · 放课后纪事', OPAQUE),
  'paragraph-literary': paragraphPage('段落 · 文艺 · 放课后纪事', OPAQUE),
  'paragraph-sharp': paragraphPage('段落 · 锐利 · 放课后纪事', OPAQUE),
}
