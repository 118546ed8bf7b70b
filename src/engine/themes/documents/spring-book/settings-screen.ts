import { BOTTOM_BUTTON_CSS, LABEL, SELECT } from '@engine/ui/visual-ui/style-preset/spring-book/settings-page'
import type { ElementEdit } from '../edit-page'
import type { ThemePageDesign } from '../theme-design'

/** The accent, dark enough to be read on paper, and for paper-white text to be read on it. */
const TEXT_ACCENT = '#cd5b48'

/** The rules leave out the rows that only a game in several languages has. They follow the row of the full screen. */
const languageRow = (name: string, y: number): Record<string, ElementEdit> => ({
  [`${name}-card`]: { style: { fill: 'transparent', borderWidth: 0 } },
  [`${name}-label`]: { rect: { x: 322, y, w: 320, h: 44 }, ...LABEL },
  [`${name}-select`]: { rect: { x: 1390, y, w: 270, h: 48 }, ...SELECT },
})

export const settingsScreen: ThemePageDesign = {
  change: {
    'settings-tabs': { style: { color: TEXT_ACCENT } },
    'button-mrvvgpma-1': { style: { color: TEXT_ACCENT } },
    'button-mrvvhi2h-2': {
      style: {
        fill: TEXT_ACCENT,
        customCss: `background: linear-gradient(90deg, ${TEXT_ACCENT}, #d46a57); ${BOTTOM_BUTTON_CSS}`,
      },
    },
    'spring-book-display-fullscreen-symbol': {
      // The settings hide it with its row.
      refId: 'display-symbol',
      // Few fonts have the sign that the rules write here.
      props: { text: '□' },
    },
    ...languageRow('language', 492),
    ...languageRow('voice', 608),
  },
}
