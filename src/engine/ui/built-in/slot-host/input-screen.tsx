/*
 * Draws a modal that edits one engine variable and writes the answer back when the player
 * confirms. The value held at mount, or else the record's default, seeds the draft and helps
 * settle which of three controls appears. Edits stay in local React state until a submit, which
 * judges them first; a refusal keeps the dialog open and shows its reason. An accepted value is
 * written from inside `finish`, so a screen that is no longer active writes nothing.
 */
import { errorMessage } from '@engine/base/errors'
import { type InputVerdict, validateInputNumber, validateInputText } from '@engine/content/input-validation'
import {
  type InputValue,
  normalizeInputLengthBounds,
  normalizeInputNumberBounds,
  normalizeInputStep,
  resolveInputValueType,
  steppedInputNumber,
} from '@engine/content/input-value'
import { readText, readTrimmed } from '@engine/content/read'
import { QEVEngineSubSystem } from '@engine/types/engine'
import type { UIRenderResult } from '@engine/types/ui'
import { useState } from 'react'
import { useEngine } from '../../engine-context'
import { Backdrop, Card, CardButton, CardField, USER_CONTENT } from '../card'
import { SlotScreen } from './slot-screen'

/** Asks for a text, a number or a yes or no, and writes it into the variable. */
export class InputScreen extends SlotScreen {
  render(): UIRenderResult<{ screen: InputScreen }> {
    return { component: InputDialog, props: { screen: this } }
  }

  /**
   * Only a literal `true` in `dismissible` lets Escape close the screen; a missing field or the
   * text "true" does not. No callback goes to `finish` here, so the draft is dropped and the
   * variable is not written.
   */
  override requestEscapeClose(): boolean {
    if (this.data.dismissible !== true) return false
    this.finish()
    return true
  }
}

function InputDialog({ screen }: { screen: InputScreen }) {
  const { data } = screen
  const variables = useEngine().getSubSystem(QEVEngineSubSystem.VariableSystem)
  const variable = readTrimmed(data.variable)
  // The lazy initializer reads the variable once, so a later change to it does not overwrite what
  // the player is typing. With `??` a stored `false`, 0 or empty text still wins over the default.
  const [initial] = useState(() => variables.getValue(variable) ?? data.defaultValue)
  const type = resolveInputValueType(data.valueType, initial)
  // A number is held as text too, so that a half-typed entry such as "-" can stand until it is
  // judged. A stored 5 starts as "5".
  const [text, setText] = useState(type === 'number' && typeof initial === 'number' ? `${initial}` : readText(initial))
  const [answer, setAnswer] = useState(initial === true)
  const [refusal, setRefusal] = useState('')

  const judge = (): InputVerdict<InputValue> => {
    if (type === 'bool') return { value: answer }
    return type === 'number' ? validateInputNumber(text, data) : validateInputText(text, data)
  }
  const submit = () => {
    const verdict = variable ? judge() : { refusal: '请先为输入对话框选择一个变量' }
    if ('refusal' in verdict) return setRefusal(verdict.refusal)
    // `finish` runs the write before it closes, so a throw from `setValue` leaves the dialog open
    // with the error shown, and the player can submit again.
    try {
      screen.finish(() => variables.setValue(variable, verdict.value))
    } catch (error) {
      setRefusal(errorMessage(error))
    }
  }
  const edit = (value: string) => {
    setText(value)
    setRefusal('')
  }
  // `direction` gives the sign: with a normalized step of 5, the minus button asks for a change of
  // -5 from the text now in the field. Going through `edit` also clears an old refusal.
  const step = (direction: number) => {
    const bounds = normalizeInputNumberBounds(data.minValue, data.maxValue)
    edit(String(steppedInputNumber(text, direction * normalizeInputStep(data.step), bounds)))
  }

  const title = readText(data.title) || '请输入'
  const description = readText(data.description)
  // Only a literal `false` hides the label. The field is then named by the title, which is never
  // empty, so it keeps an accessible name.
  const label = data.showLabel === false ? '' : readText(data.label)
  const field = {
    value: text,
    placeholder: readText(data.placeholder),
    'aria-label': label || title,
    focusReason: 'player-input',
    refusal,
    onEdit: edit,
    onSubmit: submit,
  } as const
  return (
    <Backdrop>
      <Card title={title} data-qev-input-dialog="">
        {description && (
          <p className="built-in-card-description" {...USER_CONTENT}>
            {description}
          </p>
        )}
        {label && (
          <p className="built-in-card-label" {...USER_CONTENT}>
            {label}
          </p>
        )}
        {type === 'string' && (
          <CardField {...field} maxLength={normalizeInputLengthBounds(data.minLength, data.maxLength).maxLength} />
        )}
        {type === 'number' && (
          <div className="built-in-card-row">
            <StepButton sign="−" onClick={() => step(-1)} />
            <CardField {...field} inputMode="decimal" onStep={step} />
            <StepButton sign="+" onClick={() => step(1)} />
          </div>
        )}
        {type === 'bool' && (
          <div>
            <div className="built-in-card-row">
              <CardButton quiet aria-pressed={answer} onClick={() => setAnswer(true)} {...USER_CONTENT}>
                {readText(data.trueText) || '是'}
              </CardButton>
              <CardButton quiet aria-pressed={!answer} onClick={() => setAnswer(false)} {...USER_CONTENT}>
                {readText(data.falseText) || '否'}
              </CardButton>
            </div>
            <p className="built-in-card-refusal" role="alert">
              {refusal}
            </p>
          </div>
        )}
        <CardButton onClick={submit} {...(data.confirmText ? USER_CONTENT : null)}>
          {readText(data.confirmText) || '确认'}
        </CardButton>
      </Card>
    </Backdrop>
  )
}

/** For the pointer only: the keyboard steps with the arrow keys and stays in the field. */
function StepButton({ sign, onClick }: { sign: string; onClick(): void }) {
  // Cancelling the mouse press stops the browser from moving focus to the button, while the click
  // still fires.
  return (
    <CardButton quiet tabIndex={-1} onMouseDown={(event) => event.preventDefault()} onClick={onClick}>
      {sign}
    </CardButton>
  )
}
