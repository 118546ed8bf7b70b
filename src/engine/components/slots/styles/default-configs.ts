import { pairV2ToString } from '@engine/base/coordinates'
import { deepFreeze, deepMerge } from '@engine/base/records'
import type { ChoiceConfig, DialogueBoxConfig, InputBoxConfig } from '@engine/types/slot-styles'
import {
  DEFAULT_CHOICE_V2_CONFIG,
  DEFAULT_DIALOGUE_BOX_V2_CONFIG,
  DEFAULT_INPUT_BOX_V2_CONFIG,
} from '@engine/ui/built-in/default-styles'
import { shadowsToCssString } from '@engine/ui/text/text-shadow'
import { v2BackgroundToV1Bg } from './backgrounds'
import { dialogueV2ToV1 } from './dialogue-style'

// The default styles in the flat form that slots, presets and character styles are merged over.

/** The conversion writes "inherit", which would come back as the id of a font. */
const INHERITED_FONT = { text_styles: { fontFamily: '' } }

export const DEFAULT_DIALOGUE_BOX_CONFIG: DialogueBoxConfig = deepFreeze(
  deepMerge(dialogueV2ToV1(DEFAULT_DIALOGUE_BOX_V2_CONFIG), {
    styles: { dialogue: INHERITED_FONT, name_card: INHERITED_FONT },
  }),
)

export const DEFAULT_CHOICE_CONFIG: ChoiceConfig = deepFreeze(defaultChoiceConfig())

export const DEFAULT_INPUT_BOX_CONFIG: InputBoxConfig = deepFreeze(defaultInputBoxConfig())

/** Without `invalid_choice_background`, so that disabled options follow a game's own background. */
function defaultChoiceConfig(): ChoiceConfig {
  const { container, arrangement, item } = DEFAULT_CHOICE_V2_CONFIG.layout
  const { text, background } = DEFAULT_CHOICE_V2_CONFIG.appearance.states.default
  return {
    container_size: pairV2ToString(container.size),
    container_position: pairV2ToString(container.position),
    choice_centering: arrangement.centering,
    chioce_size: pairV2ToString(item.size),
    choice_spacing: item.spacing,
    chioce_text_size: text.font_size,
    choice_text_color: text.color,
    chioce_text_shadow: shadowsToCssString(text.shadows),
    choice_background: v2BackgroundToV1Bg(background),
  }
}

function defaultInputBoxConfig(): InputBoxConfig {
  const { container } = DEFAULT_INPUT_BOX_V2_CONFIG.layout
  const { title, description, input, button } = DEFAULT_INPUT_BOX_V2_CONFIG.appearance
  const config: InputBoxConfig = {
    container_size: pairV2ToString(container.size),
    container_position: pairV2ToString(container.position),
    input_background: v2BackgroundToV1Bg(input.states.default.background),
    button_background: v2BackgroundToV1Bg(button.states.default.background),
  }
  for (const [part, { text }] of [
    ['title', title],
    ['description', description],
    ['input', input.states.default],
    ['button', button.states.default],
  ] as const) {
    config[`${part}_text_size`] = text.font_size
    config[`${part}_text_color`] = text.color
    config[`${part}_text_shadow`] = shadowsToCssString(text.shadows)
  }
  return config
}
