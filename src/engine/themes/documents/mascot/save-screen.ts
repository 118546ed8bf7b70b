/*
 * Recolours the save page through a table of edits by element, which `withoutShadows` wraps as a
 * whole. Frame, pager and scrollbar come from the edits shared with other pages. The number of a
 * slot is addressed by path, because filled and empty slots both have a `slot-index` and the empty
 * one is fainter.
 */
import type { ElementEdit } from '../edit-page'
import type { ThemePageDesign } from '../theme-design'
import { PALETTE, withoutShadows } from './look'
import { PAGE_FRAME, PAGER, SCROLLBAR, TITLE_ACCENT } from './system-page'

/**
 * The border is cleared at rest, on hover and when pressed.
 */
const SLOT: ElementEdit = {
  style: { fill: 'rgba(24,18,30,0.54)', borderColor: 'transparent', borderWidth: 0, radius: 18 },
  props: {
    hoverBorderWidth: 0,
    pressedBorderWidth: 0,
    hoverBorderColor: 'transparent',
    pressedBorderColor: 'transparent',
  },
}
const NOTE: ElementEdit = { style: { color: 'rgba(247,244,249,0.52)' } }

export const saveScreen: ThemePageDesign = {
  firstTemplateId: 'mtxhmjxg-320',
  change: withoutShadows({
    ...PAGE_FRAME,
    'title-accent': TITLE_ACCENT,
    'save-grid': {},
    'save-slot': {},
    surface: SLOT,
    'slot-image': {},
    'save-slot/slot-index': { style: { color: PALETTE.text } },
    'slot-time': NOTE,
    'slot-text': NOTE,
    'save-empty-slot': {},
    'save-empty-slot/slot-index': { style: { color: 'rgba(247,244,249,0.32)' } },
    'slot-empty': { style: { color: 'rgba(247,244,249,0.25)', letterSpacing: 1 } },
    'save-pagination': {},
    ...PAGER,
    'save-scrollbar': {},
    ...SCROLLBAR,
  }),
}
