/*
 * Recolours the history list and its rows over the shared page frame, and passes the whole set
 * through withoutShadows before it becomes the page's changes.
 */
import type { ThemePageDesign } from '../theme-design'
import { MASCOT_FONT, PALETTE, withoutShadows } from './look'
import { BUTTON, PAGE_FRAME, TITLE_ACCENT } from './system-page'

/**
 * The empty history-item entry still has an effect: withoutShadows turns it into a style with an
 * empty shadow list. Removing it would leave that element's shadows alone.
 */
export const historyScreen: ThemePageDesign = {
  firstTemplateId: 'mtxhmjxc-289',
  change: withoutShadows({
    ...PAGE_FRAME,
    'title-accent': TITLE_ACCENT,
    hint: { style: { color: 'rgba(247,244,249,0.46)', letterSpacing: 1, fontFamily: MASCOT_FONT } },
    'history-list': {
      style: { color: PALETTE.text, fill: 'rgba(24,18,30,0.58)', borderColor: 'rgba(253,164,175,0.22)' },
      props: { accentColor: PALETTE.accentStrong },
    },
    'history-item': {},
    surface: { style: { fill: 'rgba(24,18,30,0.54)', borderColor: PALETTE.border, radius: 18 } },
    'history-index': { style: { color: 'rgba(247,244,249,0.52)' } },
    'history-speaker': { style: { color: PALETTE.accentStrong } },
    'history-text': { style: { color: PALETTE.text } },
    'history-voice': BUTTON,
  }),
}
