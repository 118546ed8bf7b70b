/*
 * Recolours the settings page in groups: `editEach` spreads one edit over a list of ids from
 * `SETTINGS_PARTS`, so a control added to such a list is styled here without a change. The frame
 * and the title bar come from the shared page edits.
 */
import { editEach, SETTINGS_PARTS } from '../alike'
import type { ElementEdit } from '../edit-page'
import type { ThemePageDesign } from '../theme-design'
import { MASCOT_FONT, PALETTE, withoutShadows } from './look'
import { BUTTON, PAGE_FRAME, TITLE_ACCENT } from './system-page'

/**
 * Sliders and switches take it whole; the tabs take its style and add the font.
 */
const CONTROL: ElementEdit = { style: { borderColor: PALETTE.accent, color: PALETTE.text } }

export const settingsScreen: ThemePageDesign = {
  change: withoutShadows({
    ...PAGE_FRAME,
    'title-accent': TITLE_ACCENT,
    'settings-tabs': {
      style: { ...CONTROL.style, fontFamily: MASCOT_FONT },
      props: { inactiveColor: 'rgba(247,244,249,0.55)' },
    },
    ...editEach(SETTINGS_PARTS.cards, { style: { fill: 'rgba(253,164,175,0.06)' }, props: {} }),
    ...editEach(SETTINGS_PARTS.cardTitles, { style: { color: PALETTE.text, letterSpacing: 1 } }),
    ...editEach(SETTINGS_PARTS.labels, { style: { color: 'rgba(247,244,249,0.82)' } }),
    ...editEach([...SETTINGS_PARTS.sliders, ...SETTINGS_PARTS.switches], CONTROL),
    ...editEach(SETTINGS_PARTS.selects, { style: { color: PALETTE.text } }),
    ...editEach(SETTINGS_PARTS.buttons, { ...BUTTON, style: { ...BUTTON.style, letterSpacing: 1 } }),
  }),
}
