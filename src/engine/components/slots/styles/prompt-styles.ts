import { dropAbsent } from '@engine/base/records'
import { readNumeric, readText } from '@engine/content/read'
import type {
  ChoiceConfig,
  ChoiceV2Config,
  InputBoxConfig,
  InputBoxV2Config,
  SlotButtonStates,
  SlotStateStyle,
  SlotTextStyleV2,
} from '@engine/types/slot-styles'
import { DEFAULT_CHOICE_V2_CONFIG, DEFAULT_INPUT_BOX_V2_CONFIG } from '@engine/ui/built-in/default-styles'
import { parseTextShadow } from '@engine/ui/text/text-shadow'
import { v1BgToV2Background } from './backgrounds'
import { boxV1ToV2, v1PairToV2 } from './pairs'

export function choiceV1ToV2(config: ChoiceConfig): ChoiceV2Config {
  const { layout, appearance, behavior } = DEFAULT_CHOICE_V2_CONFIG
  const look = (background: ChoiceConfig['choice_background']): SlotStateStyle => ({
    text: {
      font_family_asset_id: '',
      font_size: config.chioce_text_size ?? appearance.states.default.text.font_size,
      font_weight: 400,
      font_style: 'normal',
      color: config.choice_text_color ?? appearance.states.default.text.color,
      line_height: 1.5,
      letter_spacing: 0,
      shadows: parseTextShadow(config.chioce_text_shadow),
    },
    background: v1BgToV2Background(background),
  })
  const disabledLook = look(config.invalid_choice_background ?? config.choice_background)
  return {
    layout: {
      container: boxV1ToV2(config.container_size, config.container_position, layout.container),
      arrangement: { centering: config.choice_centering ?? layout.arrangement.centering },
      item: {
        size: v1PairToV2(config.chioce_size, layout.item.size),
        spacing: parseChoiceSpacing(config.choice_spacing, layout.item.spacing),
      },
      text_padding: { ...layout.text_padding },
    },
    // The deep copy gives every state records of its own.
    appearance: dropAbsent({ states: buttonStates(appearance.states, look(config.choice_background), disabledLook) }),
    behavior: { animation: { ...behavior.animation } },
  }
}

export function inputBoxV1ToV2(config: InputBoxConfig): InputBoxV2Config {
  const { layout, appearance, behavior } = DEFAULT_INPUT_BOX_V2_CONFIG
  const text = (part: keyof typeof appearance, { text: defaults }: SlotStateStyle): SlotTextStyleV2 => ({
    ...defaults,
    font_size: config[`${part}_text_size`] ?? defaults.font_size,
    color: config[`${part}_text_color`] ?? defaults.color,
    shadows: parseTextShadow(config[`${part}_text_shadow`]),
  })
  const { input, button } = appearance
  const field = { text: text('input', input.states.default), background: v1BgToV2Background(config.input_background) }
  const buttonLook = {
    text: text('button', button.states.default),
    background: v1BgToV2Background(config.button_background),
  }
  return {
    layout: { container: boxV1ToV2(config.container_size, config.container_position, layout.container) },
    appearance: {
      title: { text: text('title', appearance.title), background: {} },
      description: { text: text('description', appearance.description), background: {} },
      input: {
        states: {
          default: field,
          focused: { ...field },
          disabled: { ...field, extra_css: input.states.disabled.extra_css },
        },
        placeholder: { ...field.text, color: input.placeholder.color },
        caret_color: input.caret_color,
      },
      button: { states: buttonStates(button.states, buttonLook) },
    },
    behavior: { animation: { ...behavior.animation } },
  }
}

/** Pixels as a number; a percentage stays text, for the view to resolve. */
export function parseChoiceSpacing(value: unknown, fallback: number | string): number | string {
  const [, amount, unit] = /^(-?[\d.]+)(px|%)$/i.exec(readText(value).trim()) ?? []
  const number = readNumeric(amount ?? value)
  if (number === undefined) return fallback
  return unit === '%' ? `${number}%` : number
}

function buttonStates(defaults: SlotButtonStates, look: SlotStateStyle, disabledLook = look): SlotButtonStates {
  return {
    default: look,
    highlight: { ...look, extra_css: defaults.highlight.extra_css },
    active: { ...look, extra_css: defaults.active.extra_css },
    disabled: { ...disabledLook, extra_css: defaults.disabled.extra_css },
  }
}
