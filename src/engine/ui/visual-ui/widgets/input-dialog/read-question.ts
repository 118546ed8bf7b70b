import {
  defaultInputLabel,
  normalizeInputLengthBounds,
  normalizeInputNumberBounds,
  normalizeInputStep,
  resolveInputValueType,
} from '@engine/content/input-value'
import { readText, readTrimmed } from '@engine/content/read'
import type { VisualUIProps } from '@engine/types/visual-ui'
import type { VisualUIRuntimeServices } from '@engine/types/visual-ui-runtime'

export type InputQuestion = ReturnType<typeof useInputQuestion>

/** What an input dialog asks, with the current values of variables in its texts. */
export function useInputQuestion(props: VisualUIProps, services: VisualUIRuntimeServices) {
  const variable = readTrimmed(props.variable)
  const current = variable ? services.getVariable(variable) : undefined
  const valueType = resolveInputValueType(props.valueType, current)
  // A declared text variable starts as "", which must not hide the authored default.
  const source = (current === '' ? undefined : current) ?? props.defaultValue
  const sourceText =
    valueType === 'number'
      ? readText(typeof source === 'number' ? String(source) : source)
      : readText(source, readText(props.defaultValue))
  const label = services.useResolvedText(readText(props.label, defaultInputLabel(valueType)))

  return {
    variable,
    valueType,
    initialText: services.useResolvedText(sourceText),
    initialAnswer: source === true,

    title: services.useResolvedText(readText(props.title, '请输入')),
    description: services.useResolvedText(readText(props.description)),
    label,
    // An empty label of a text question still keeps its place in the template.
    showLabel: props.showLabel !== false && (valueType === 'string' || label.trim() !== ''),
    placeholder: services.useResolvedText(readText(props.placeholder, '请输入…')),
    confirmText: services.useResolvedText(readText(props.confirmText) || '确认'),
    cancelText: services.useResolvedText(readText(props.cancelText) || '取消'),
    trueText: services.useResolvedText(readText(props.trueText) || '是'),
    falseText: services.useResolvedText(readText(props.falseText) || '否'),
    dismissible: props.dismissible === true,

    enforceMaxLength: props.enforceMaxLength !== false,
    step: normalizeInputStep(props.step),
    rules: {
      ...normalizeInputLengthBounds(props.minLength, props.maxLength),
      ...normalizeInputNumberBounds(props.minValue, props.maxValue),
      required: props.required !== false,
      requiredText: services.useResolvedText(readText(props.requiredText)),
      lengthErrorText: services.useResolvedText(readText(props.lengthErrorText)),
    },
  }
}

/** Counts characters, while the length rules count 16-bit units as the field's own cap does. */
export function counterText(text: string, maxLength: number | undefined): string {
  const count = [...text].length
  return maxLength === undefined ? `${count} 个字符` : `${count} / ${maxLength} 个字符`
}
