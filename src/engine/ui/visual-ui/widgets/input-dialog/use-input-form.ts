import { focusEngineElement } from '@engine/application/input/focus'
import { type InputVerdict, validateInputNumber, validateInputText } from '@engine/content/input-validation'
import { type InputValue, steppedInputNumber } from '@engine/content/input-value'
import type { VisualUIRuntimeServices } from '@engine/types/visual-ui-runtime'
import { type ChangeEvent, type InputEvent, useId, useState } from 'react'
import { segmentGraphemes } from '../../../text/graphemes'
import { log } from '../../runtime/log'
import { useDraft } from '../use-draft'
import { useInitialFocus } from '../use-initial-focus'
import type { InputQuestion } from './read-question'

export type InputForm = ReturnType<typeof useInputForm>

/** The player's entry and what can be done with it, whichever layout draws the dialog. */
export function useInputForm(question: InputQuestion, services: VisualUIRuntimeServices) {
  const { variable, valueType, rules } = question
  const isRuntime = services.mode === 'runtime'
  const [text, setText] = useDraft(question.initialText)
  const [answer, setAnswer] = useDraft(question.initialAnswer)
  const [error, setError] = useState('')
  const fieldId = useId()
  const fieldRef = useInitialFocus<HTMLInputElement>({
    enabled: isRuntime && valueType !== 'bool',
    reason: services.invocationProps.variable === variable ? 'player-input' : undefined,
    revision: valueType,
  })

  function edit(next: string): void {
    setText(next)
    setError('')
  }

  function verdict(): InputVerdict<InputValue> {
    if (!variable) return { refusal: '请先为输入对话框选择一个变量' }
    if (valueType === 'bool') return { value: answer }
    return valueType === 'number' ? validateInputNumber(text, rules) : validateInputText(text, rules)
  }

  function close(): void {
    services.closeSelf().catch((failure) => log.warn('关闭界面失败:', failure))
  }

  function submitInputDialog(): void {
    if (!isRuntime) return
    const result = verdict()
    if ('refusal' in result) {
      setError(result.refusal)
      focusEngineElement(fieldRef.current)
      return
    }
    try {
      services.setVariable(variable, result.value)
      close()
    } catch (failure) {
      log.error(`输入对话框写入变量失败: ${variable}`, failure)
      setError('无法写入这个变量，请检查变量配置')
    }
  }

  function stepInputNumber(direction: -1 | 1): void {
    if (!isRuntime) return
    edit(String(steppedInputNumber(text, question.step * direction, rules)))
    focusEngineElement(fieldRef.current)
  }

  function choose(value: boolean): void {
    setAnswer(value)
    setError('')
  }

  const isText = valueType === 'string'
  /** The attributes of the native field. */
  const field = {
    ref: fieldRef,
    id: fieldId,
    type: 'text',
    autoComplete: 'off',
    spellCheck: false,
    value: text,
    readOnly: !isRuntime,
    tabIndex: isRuntime ? 0 : -1,
    minLength: (isText && rules.minLength) || undefined,
    maxLength: isText && question.enforceMaxLength ? rules.maxLength : undefined,
    'aria-label': question.showLabel ? question.label : question.title,
    'aria-invalid': error !== '',
    onBeforeInput: insertWholeCharacters,
    onChange: ({ target }: ChangeEvent<HTMLInputElement>) => edit(target.value),
  }

  return { isRuntime, text, answer, error, field, choose, close, submitInputDialog, stepInputNumber }
}

/** The field's cap counts 16-bit units, so a joined emoji that only half fits would be cut in its middle. */
function insertWholeCharacters(event: InputEvent<HTMLInputElement>): void {
  const { currentTarget: field, data, nativeEvent } = event
  const { value, maxLength, selectionStart, selectionEnd } = field
  const room = maxLength - value.length + ((selectionEnd ?? 0) - (selectionStart ?? 0))
  // A composition has already changed the field.
  if (maxLength < 0 || data.length <= room || nativeEvent.type !== 'textInput') return
  let fitting = ''
  for (const character of segmentGraphemes(data)) {
    if (fitting.length + character.length > room) break
    fitting += character
  }
  if (fitting.length === room) return
  event.preventDefault()
  // Unlike an assignment, this keeps the caret and what can be undone.
  if (fitting) document.execCommand('insertText', false, fitting)
}
