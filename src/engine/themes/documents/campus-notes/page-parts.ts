// What the history, the settings and the gallery have in common: they are pages of one notebook.
import { rectOf } from '@engine/ui/visual-ui/templates/trees/part'
import type { ElementEdit, ElementKey } from '../edit-page'
import { INK, LATIN_FONT, PAGE_FONT, writing } from './look'

/** Only its motion is left of the dark mask: a picture lies behind the page. */
export const CLEAR_MASK: ElementEdit = { style: { fill: 'transparent', opacity: 0, customCss: '' } }

/** A small caption, and the title in brush type below it. */
export function pageHeading(caption: string, title?: string): Readonly<Record<ElementKey, ElementEdit>> {
  return {
    eyebrow: {
      rect: rectOf([279, 102, 330, 26]),
      style: {
        fontFamily: LATIN_FONT,
        fontSize: 19,
        fontWeight: 600,
        color: INK.navy,
        letterSpacing: 4,
        customCss: 'text-transform: uppercase;',
      },
      props: { text: caption },
    },
    title: {
      rect: rectOf([272, 134, 310, 78]),
      style: { ...writing({ size: 70, color: INK.navy, spacing: 6 }), customCss: undefined },
      ...(title && { props: { text: title } }),
    },
  }
}

/** Labels over a thin rule. The chosen one is underlined by hand. */
export const PAGE_TABS: ElementEdit = {
  rect: rectOf([1010, 162, 640, 62]),
  anchor: 'tl',
  style: {
    fontFamily: PAGE_FONT,
    fontSize: 25,
    fontWeight: 700,
    letterSpacing: 2,
    color: INK.tabRed,
    borderColor: INK.tabRed,
    radius: 0,
    textShadows: [],
    customCss:
      '& [data-visual-ui-tabs-glow] { display: none; } & [data-visual-ui-tabs-item] { overflow: visible !important; } & [data-visual-ui-tabs-indicator] { transform: rotate(-1.8deg); }',
  },
  props: {
    gap: 0,
    inactiveColor: '#2e4053',
    hoverColor: INK.tabRed,
    activeFontWeight: 700,
    barBorderColor: 'rgba(67,69,67,.55)',
    barBorderWidth: 2,
    indicatorHeight: 3,
    indicatorInset: 18,
    indicatorOffsetY: -4,
    transitionMs: 160,
  },
}
