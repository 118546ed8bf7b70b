import { BOTTOM_BUTTON_CSS } from '@engine/ui/visual-ui/style-preset/spring-book/settings-page'
import type { ThemePageDesign } from '../theme-design'

/** The accent, dark enough to be read on paper, and for paper-white text to be read on it. */
const TEXT_ACCENT = '#cd5b48'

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
  },
}
