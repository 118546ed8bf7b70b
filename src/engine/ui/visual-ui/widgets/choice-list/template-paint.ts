// The colours and opacities of a choice list's templates in each option state.
import { presentMembers } from '@engine/content/members'
import { readNumeric, readTrimmed } from '@engine/content/read'
import type { VisualUIElement } from '@engine/types/visual-ui'
import type { InlineStyle } from '../../../text/paint/css-values'
import type { VisualUITextPaintSource } from '../../../text/paint/paint-style'
import { resolveVisualUIOpacity } from '../../styles/element-style'
import { visualUIRoleTextAppearance } from '../../styles/text-style'
import type { ChoiceState } from './entries'
import { DEFAULT_FOCUS_COLOR, DEFAULT_OPTION_FILL, DEFAULT_OPTION_TEXT_COLOR } from './look'
import type { ChoiceTemplateSet } from './templates'

export const DEFAULT_OPACITY_PERCENT = { item: 100, indicator: 46, number: 62, text: 100 } as const
/**
 * The fallback colours for the two slots that draw text; `colorVariables` looks its slot up here,
 * so both keys must stay.
 */
export const DEFAULT_TEXT_COLORS = { number: DEFAULT_FOCUS_COLOR, text: DEFAULT_OPTION_TEXT_COLOR } as const

type Painted = Pick<VisualUIElement, 'style' | 'props'>

/**
 * Works out the text paint of one option state. A missing hover colour falls back to normal, a
 * missing pressed colour to hover, but a missing disabled colour goes straight back to normal.
 * With `style.color` "#ccc" and only `hoverColor` "#fff" set, hover and pressed are "#fff" while
 * normal and disabled are "#ccc".
 */
export function resolveChoiceTextPaintSource(
  { style = {}, props = {} }: Painted,
  state: ChoiceState,
  fallbackColor: string,
): VisualUITextPaintSource & { color: string } {
  const normal = readTrimmed(style.color, fallbackColor)
  const hover = readTrimmed(props.hoverColor, normal)
  const colors = {
    normal,
    hover,
    pressed: readTrimmed(props.pressedColor, hover),
    disabled: readTrimmed(props.disabledColor, normal),
  }
  const appearance = visualUIRoleTextAppearance(props, state) ?? {}
  // The state's role appearance is spread last, so a fill, stroke or shadow it holds wins over the
  // element's style.
  const { textFill, textStroke, textShadows } = { ...style, ...presentMembers(appearance) }
  // A colour from the role appearance also beats the one picked for the state.
  return { color: readTrimmed(appearance.color, colors[state]), textFill, textStroke, textShadows }
}

/** The style sheet switches between these by itself, without waiting for a render. */
export function stateVariables({ item, indicator, number, text }: ChoiceTemplateSet): InlineStyle {
  const fill = readTrimmed(item?.style?.fill, DEFAULT_OPTION_FILL)
  // Without an item template the three fills all end at `DEFAULT_OPTION_FILL`, since each falls
  // back to the one before or to the normal fill.
  const hoverFill = readTrimmed(item?.props?.hoverFill, fill)
  return {
    '--choice-item-hover-fill': hoverFill,
    '--choice-item-pressed-fill': readTrimmed(item?.props?.pressedFill, hoverFill),
    '--choice-item-disabled-fill': readTrimmed(item?.props?.disabledFill, fill),
    ...opacityVariables('indicator', indicator),
    ...opacityVariables('number', number),
    ...colorVariables('number', number),
    ...colorVariables('text', text),
  }
}

function opacityVariables(slot: 'indicator' | 'number', { style = {}, props = {} }: Painted = {}) {
  // `??` moves on only from a missing value, so a hover opacity of 0 stays 0. An indicator with
  // nothing set gets 46 here, which then serves as the pressed fallback too; disabled falls back
  // to 20 whatever the normal opacity is.
  const hover = readNumeric(props.hoverOpacity) ?? readNumeric(style.opacity) ?? DEFAULT_OPACITY_PERCENT[slot]
  return {
    [`--choice-${slot}-hover-opacity`]: resolveVisualUIOpacity({ opacity: hover }),
    [`--choice-${slot}-pressed-opacity`]: resolveVisualUIOpacity({ opacity: props.pressedOpacity }, hover),
    [`--choice-${slot}-disabled-opacity`]: resolveVisualUIOpacity({ opacity: props.disabledOpacity }, 20),
  }
}

function colorVariables(slot: 'number' | 'text', template: Painted = {}) {
  // Goes through the same resolver as the text paint, so the variables follow the same fallback
  // chain.
  const colorIn = (state: ChoiceState) => resolveChoiceTextPaintSource(template, state, DEFAULT_TEXT_COLORS[slot]).color
  return {
    [`--choice-${slot}-hover-color`]: colorIn('hover'),
    [`--choice-${slot}-pressed-color`]: colorIn('pressed'),
    [`--choice-${slot}-disabled-color`]: colorIn('disabled'),
  }
}
