import { focusEngineElement } from '@engine/application/input/focus'
import { type InputVerdict, validateInputNumber, validateInputText } from '@engine/content/input-validation'
import { type InputValue, steppedInputNumber } from '@engine/content/input-value'
import type { VisualUIRuntimeServices } from '@engine/types/visual-ui-runtime'
import { type ChangeEvent, type CompositionEvent, type InputEvent, useId, useRef, useState } from 'react'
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
  /** What the running edit inserts, before the field's own cap shortens it. */
  const inserted = useRef('')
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
    onBeforeInput({ data }: InputEvent<HTMLInputElement>) {
      inserted.current = data
    },
    onChange({ target }: ChangeEvent<HTMLInputElement>) {
      edit(withoutCutCharacter(target, inserted.current))
      inserted.current = ''
    },
    onCompositionEnd: ({ currentTarget, data }: CompositionEvent<HTMLInputElement>) =>
      edit(withoutCutCharacter(currentTarget, data)),
  }

  return { isRuntime, text, answer, error, field, choose, close, submitInputDialog, stepInputNumber }
}

/**
 * The field's text after an edit. Its cap counts 16-bit units and may end an insertion in the middle of a joined emoji,
 * of which nothing is kept then.
 */
function withoutCutCharacter({ value, selectionEnd }: HTMLInputElement, inserted: string): string {
  const caret = selectionEnd ?? value.length
  const before = value.slice(0, caret)
  let kept = inserted.slice(0, caret)
  while (!before.endsWith(kept)) kept = kept.slice(0, -1)
  if (kept === inserted) return value

  let wholeLength = 0
  for (const { length } of segmentGraphemes(inserted)) {
    if (wholeLength + length > kept.length) break
    wholeLength += length
  }
  return before.slice(0, caret - kept.length + wholeLength) + value.slice(caret)
}
