import { isFiniteNumber } from '@engine/base/numbers'
import { isRecord, keysOf } from '@engine/base/records'
import { optionalNonNegative } from '@engine/content/optional-fields'
import { readOneOf } from '@engine/content/read'
import {
  DEFAULT_DIALOGUE_REVEAL_EFFECT,
  DEFAULT_DIALOGUE_REVEAL_PARAMETERS,
  DIALOGUE_REVEAL_EFFECTS,
  DIALOGUE_REVEAL_PARAMETER_RANGES,
  type DialogueRevealParameters,
} from '@engine/types/text-reveal'
import type { VisualUIDialogueBehavior, VisualUIDocument } from '@engine/types/visual-ui'
import { normalizeDialogueRevealParameters } from '../../text/reveal-options'
import { nonEmptyFields, optionalField, skipped } from './fields'

/** For whatever neither the document nor the active dialogue style says. */
export const DEFAULT_VISUAL_UI_DIALOGUE_BEHAVIOR = {
  text_speed: 30,
  char_fade_in_duration: 100,
  wait_for_icon_delay: 0,
  text_reveal_effect: DEFAULT_DIALOGUE_REVEAL_EFFECT,
  text_reveal_parameters: DEFAULT_DIALOGUE_REVEAL_PARAMETERS,
} as const satisfies Required<VisualUIDialogueBehavior>

/** Each field from the document, else from the fallback, else the default. */
export function resolveVisualUIDialogueBehavior(
  { dialogueBehavior: own }: Pick<VisualUIDocument, 'dialogueBehavior'>,
  fallback?: VisualUIDialogueBehavior,
) {
  const defaults = DEFAULT_VISUAL_UI_DIALOGUE_BEHAVIOR
  const field = <Key extends keyof typeof defaults>(key: Key) => own?.[key] ?? fallback?.[key] ?? defaults[key]
  return {
    text_speed: field('text_speed'),
    char_fade_in_duration: field('char_fade_in_duration'),
    wait_for_icon_delay: field('wait_for_icon_delay'),
    text_reveal_effect: field('text_reveal_effect'),
    text_reveal_parameters: normalizeDialogueRevealParameters(
      { ...fallback?.text_reveal_parameters, ...own?.text_reveal_parameters },
      defaults.text_reveal_parameters,
    ),
  } satisfies Required<VisualUIDialogueBehavior>
}

export function parseDialogueBehavior(value: unknown, warnings: string[]): VisualUIDialogueBehavior | undefined {
  if (value === undefined) return undefined
  if (!isRecord(value)) return skipped(warnings, 'dialogueBehavior 不是对象，已忽略')

  const milliseconds = (key: string) => {
    const time = optionalField(
      value[key],
      optionalNonNegative,
      `dialogueBehavior.${key} 不是非负数字，已忽略`,
      warnings,
    )
    return time === undefined ? undefined : Math.round(time)
  }
  return nonEmptyFields({
    text_speed: milliseconds('text_speed'),
    char_fade_in_duration: milliseconds('char_fade_in_duration'),
    wait_for_icon_delay: milliseconds('wait_for_icon_delay'),
    text_reveal_effect: optionalField(
      value.text_reveal_effect,
      (effect) => readOneOf(effect, DIALOGUE_REVEAL_EFFECTS, undefined),
      'dialogueBehavior.text_reveal_effect 不是支持的文字出现效果，已忽略',
      warnings,
    ),
    text_reveal_parameters: parseRevealParameters(value.text_reveal_parameters, warnings),
  })
}

function parseRevealParameters(value: unknown, warnings: string[]): Partial<DialogueRevealParameters> | undefined {
  const label = 'dialogueBehavior.text_reveal_parameters'
  if (value === undefined) return undefined
  if (!isRecord(value)) return skipped(warnings, `${label} 不是对象，已忽略`)

  const parameters: Partial<DialogueRevealParameters> = {}
  for (const key of keysOf(DIALOGUE_REVEAL_PARAMETER_RANGES)) {
    const number = value[key]
    const { min, max } = DIALOGUE_REVEAL_PARAMETER_RANGES[key]
    if (number === undefined) continue
    if (!isFiniteNumber(number)) warnings.push(`${label}.${key} 不是数字，已忽略`)
    else if (number < min || number > max) warnings.push(`${label}.${key} 超出安全范围，已忽略`)
    else parameters[key] = number
  }
  return nonEmptyFields(parameters)
}
