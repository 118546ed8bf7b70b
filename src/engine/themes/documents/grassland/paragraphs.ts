// One look for all five pages: large light text on a dark curtain. They differ in where the text stands and in how a
// read paragraph moves away.
import { readRecord } from '@engine/content/read'
import type { VisualUIRect } from '@engine/types/visual-ui'
import { baseDocumentOfFile } from '../../data/base-documents'
import { EMPTY_BACKGROUND } from '../../data/galgame-dialogue'
import type { ThemePageDesign } from '../theme-design'
import { BARE_CSS, PALETTE, PLAIN_STYLE, UNTOUCHABLE_CSS } from './look'

/**
 * Lets clicks through to what lies beneath, and darkens from .8 near the middle to .92 towards the
 * edges.
 */
const CURTAIN_CSS = `${UNTOUCHABLE_CSS} background-image: radial-gradient(100% 90% at 50% 45%, rgba(24,30,46,.8), rgba(14,18,30,.92));`

interface Differences {
  rect?: Partial<VisualUIRect>
  /**
   * Left undefined, the key is not written into the edit at all, instead of being written as
   * undefined.
   */
  readStyle?: unknown
}

const paragraphPage = ({ rect, readStyle }: Differences): ThemePageDesign => ({
  change: {
    'background-mask': { style: { ...PLAIN_STYLE, fill: 'rgba(20,26,40,.86)', customCss: CURTAIN_CSS } },
    paragraph: {
      rect,
      style: { ...PLAIN_STYLE, fontSize: 36, color: '#fffaf0', letterSpacing: 1.2, customCss: BARE_CSS },
      props: {
        ...EMPTY_BACKGROUND,
        gap: 38,
        lineHeight: 2,
        inactiveColor: 'rgba(246,239,224,.55)',
        ...(readStyle !== undefined && { readStyle }),
        textPadding: [0, 0, 0, 0],
        textShadows: [],
      },
    },
  },
})

/**
 * Names the four pages whose base document is looked up. The plain `paragraph` page is left out,
 * because it gets a rect and no read style.
 */
type PageWithReadStyle = `paragraph-${'cinematic-centered' | 'handwritten' | 'literary' | 'sharp'}`

/** Keeps the motion of the default shell's page. */
function movingPage(page: PageWithReadStyle, readColor: string): ThemePageDesign {
  // When no element has this id, the result is undefined, and the optional chaining below passes
  // undefined on to readRecord instead of throwing.
  const paragraph = baseDocumentOfFile(page).elements.find(({ id }) => id === 'paragraph')
  // The colour comes after the spread, so it replaces the base colour while the other fields of
  // the read style stay.
  return paragraphPage({ readStyle: { ...readRecord(paragraph?.props?.readStyle), color: readColor } })
}

/**
 * Each key repeats the page name given to movingPage, so the two must change together. The first
 * page alone sets a rect, centred on x = 960 (378 + 1164 / 2).
 */
export const paragraphs = {
  paragraph: paragraphPage({ rect: { x: 378, y: 230, w: 1164, h: 730 } }),
  'paragraph-cinematic-centered': movingPage('paragraph-cinematic-centered', PALETTE.text),
  'paragraph-handwritten': movingPage('paragraph-handwritten', PALETTE.accentStrong),
  'paragraph-literary': movingPage('paragraph-literary', PALETTE.textMuted),
  'paragraph-sharp': movingPage('paragraph-sharp', PALETTE.accentStrong),
}
