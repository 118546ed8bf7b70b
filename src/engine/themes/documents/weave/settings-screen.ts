import { editEach, SETTINGS_PARTS } from '../alike'
import type { ThemePageDesign } from '../theme-pages'

/** As wide as the thumb is high, so that it is round. */
export const settingsScreen: ThemePageDesign = {
  change: editEach(SETTINGS_PARTS.switches, { props: { thumbWidthPercent: 51 } }),
}
