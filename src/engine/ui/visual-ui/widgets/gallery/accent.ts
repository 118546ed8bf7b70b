import { clamp01 } from '@engine/base/numbers'
import { safeVisualUIColor } from '../../../text/paint/css-values'
import { fadeColor } from '../../styles/fade-color'
import { TEMPLATE_AMBER } from '../../templates/trees/shared-styles'

/** A gallery's accent colour at an opacity. One that cannot be used gives way to the default accent. */
export function musicAccentWithAlpha(color: unknown, opacity: number): string {
  return fadeColor(safeVisualUIColor(color) ?? TEMPLATE_AMBER, clamp01(opacity))
}
