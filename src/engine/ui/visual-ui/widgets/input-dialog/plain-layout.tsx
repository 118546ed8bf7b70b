/*
 * Draws the questions that have no template of their own, as a column of title, description,
 * input, note and buttons. The input is a pair of answer buttons for a yes or no, and a native
 * field otherwise, with step buttons for a number. No answer is kept here: text, answer and error
 * live in the form that is passed in, and events call back into it. The one local state is whether
 * the field has the focus, which decides how its text is painted.
 */
import { focusEngineElement } from '@engine/application/input/focus'
import { readNumeric } from '@engine/content/read'
import { type KeyboardEvent, useRef, useState } from 'react'
import type { InlineStyle } from '../../../text/paint/css-values'
import { needsVisualUITextPaintLayer } from '../../../text/paint/layer-styles'
import { isClippedToText } from '../../../text/paint/paint-properties'
import { VisualUITextPaintLayer } from '../../../text/paint/text-paint-layer'
import { TEXT_PAINT_CONTENT_PROPS } from '../../styles/text-style'
import { useInitialFocus } from '../use-initial-focus'
import type { InputLayoutProps } from './layout'
import { counterText } from './read-question'

/** A number, a yes or no, or a text without a template. It follows the arrangement of the default template. */
export function PlainLayout(props: InputLayoutProps) {
  const { el, question, form, closeLabel } = props
  // The field's corners follow the dialog's at 0.55 of its radius, but not below 8. The default of
  // 18 gives 9.9px, while 10 would give 5.5 and is raised to 8px.
  const style: InlineStyle = {
    '--vui-dialog-field-radius': `${Math.max(8, 0.55 * (readNumeric(el.style?.radius) ?? 18))}px`,
    letterSpacing: readNumeric(el.style?.letterSpacing) ?? '.02em',
  }
  // Shared by the buttons below. The confirm button names its own type after the spread, so it
  // alone submits the form. All of them are disabled in the preview.
  const button = { type: 'button', disabled: !form.isRuntime } as const
  // The note under the input holds either the error or the counter, and the error goes first. The
  // counter appears for texts only.
  return (
    <div className="vui-fill vui-plain-dialog" style={style}>
      <div className="vui-plain-dialog-title">{question.title}</div>
      <div className="vui-plain-dialog-description">{question.description}</div>
      {question.valueType === 'bool' ? <Answers {...props} /> : <FieldBox {...props} />}
      <div className="vui-plain-dialog-note">
        {form.error && <span role="alert">{form.error}</span>}
        {!form.error && question.valueType === 'string' && counterText(form.text, question.rules.maxLength)}
      </div>
      <div className="vui-plain-dialog-buttons">
        {question.dismissible && (
          <button {...button} className="vui-dialog-button" onClick={form.close}>
            {question.cancelText}
          </button>
        )}
        <button {...button} type="submit" className="vui-dialog-button">
          {question.confirmText}
        </button>
      </div>
      {question.dismissible && (
        <button
          {...button}
          className="vui-dialog-button vui-plain-dialog-close"
          aria-label={closeLabel}
          onClick={form.close}
        >
          ×
        </button>
      )}
    </div>
  )
}

function FieldBox(props: InputLayoutProps) {
  const { question, form } = props
  // The explicit type matters, since a button inside a form submits it by default, and a step
  // would then confirm the dialog.
  const stepButton = (direction: -1 | 1, label: string, sign: string) => (
    <button
      type="button"
      className="vui-plain-dialog-step"
      aria-label={label}
      disabled={!form.isRuntime}
      onClick={() => form.stepInputNumber(direction)}
    >
      {sign}
    </button>
  )
  return (
    <div className="vui-plain-dialog-box" data-invalid={form.error ? '' : undefined}>
      {question.showLabel && (
        <label className="vui-plain-dialog-label" htmlFor={form.field.id}>
          {question.label}
        </label>
      )}
      <PaintedField {...props} />
      {question.valueType === 'number' && stepButton(-1, '减少', '−')}
      {question.valueType === 'number' && stepButton(1, '增加', '+')}
    </div>
  )
}

/** A native field cannot draw paint layers. They lie over it until the focus comes, when the caret needs plain text. */
function PaintedField({ question, form, panel, look }: InputLayoutProps) {
  // Starts as false and follows focus and blur alone, so the painted text also shows in a preview
  // that nobody can type into.
  const [isEditing, setEditing] = useState(false)
  const plainPaint = { color: panel.textColor }
  // The paint follows what is visible: the value if there is any text, else the placeholder, which
  // falls back to the plain colour of the panel.
  const paint = form.text ? look.valuePaint : (look.placeholderPaint ?? plainPaint)
  const needsLayers = needsVisualUITextPaintLayer(paint) || isClippedToText(paint)
  // Empty while the field is edited, when the paint needs no layers, or when there is neither text
  // nor placeholder. The rest of the method takes an empty string to mean that there is no
  // overlay.
  const overlayText = needsLayers && !isEditing ? form.text || question.placeholder : ''
  // There are three cases. Under an overlay the native text is transparent, so that a
  // gradient-filled 7 is not seen twice. While editing, or with nothing to lay over, it has the
  // paint's single colour. Paint that a native field can draw by itself is passed on whole.
  const nativePaint = needsLayers || isEditing ? { color: overlayText ? 'transparent' : paint.color } : paint
  // The caret has its own colour, because it would otherwise take that of the text, which may be
  // transparent.
  const style: InlineStyle = {
    ...nativePaint,
    caretColor: look.valuePaint.color,
    '--visual-ui-placeholder-edit-color': paint.color,
  }
  // Some keypads for decimals have no minus sign.
  const takesKeypad = question.valueType === 'number' && (question.rules.minValue ?? -1) >= 0
  // A missing minimum was read as -1, so a number without a lower bound keeps the ordinary
  // keyboard, and a minimum of 0 or more gets the keypad.
  return (
    <div className="vui-plain-dialog-field">
      <input
        {...form.field}
        className="vui-fill vui-dialog-field"
        inputMode={takesKeypad ? 'decimal' : undefined}
        placeholder={overlayText ? '' : question.placeholder}
        style={style}
        onFocus={() => setEditing(true)}
        onBlur={() => setEditing(false)}
      />
      {overlayText && (
        <div className="vui-plain-dialog-overlay" data-visual-ui-input-dialog-text-overlay="" aria-hidden>
          <VisualUITextPaintLayer
            paintStyle={paint}
            contentProps={{ 'data-visual-ui-text-role': form.text ? 'value-overlay' : 'placeholder-overlay' }}
            style={{ whiteSpace: 'pre' }}
          >
            {overlayText}
          </VisualUITextPaintLayer>
        </div>
      )}
    </div>
  )
}

/**
 * Two buttons that act as one radio group. A click or an arrow key only changes the answer held by
 * the form, and the variable is written on confirm.
 */
function Answers({ question, form, look }: InputLayoutProps) {
  // The first focus goes to the yes button, whichever answer is chosen at the time, and is not
  // taken in the preview.
  const yesRef = useInitialFocus<HTMLButtonElement>({ enabled: form.isRuntime })
  const noRef = useRef<HTMLButtonElement>(null)
  // Each entry carries the ref of the other one, so the key handler can move the focus without
  // searching the page.
  const answers = [
    { value: true, label: question.trueText, ref: yesRef, otherRef: noRef },
    { value: false, label: question.falseText, ref: noRef, otherRef: yesRef },
  ]

  /** As in any radio group, an arrow key moves to the other answer and chooses it. */
  function onKeyDown(event: KeyboardEvent, { value, otherRef }: (typeof answers)[number]): void {
    // With two answers, forward and backward lead to the same place, so all four arrow keys are
    // treated alike. Other keys pass through, and Enter or Space still click the button.
    if (!event.key.startsWith('Arrow')) return
    // Keeps the arrow key from scrolling the surroundings as well.
    event.preventDefault()
    // The new answer comes from the button that got the key and not from the form, so it matches
    // the button that is focused next.
    form.choose(!value)
    focusEngineElement(otherRef.current)
  }

  // The checked state and the paint come from the same comparison with the form's answer, so what
  // is announced and what is seen agree.
  return (
    <div className="vui-plain-dialog-answers" role="radiogroup" aria-label={form.field['aria-label']}>
      {question.showLabel && <span className="vui-plain-dialog-label">{question.label}</span>}
      {answers.map((answer) => (
        // biome-ignore lint/a11y/useSemanticElements: a native radio button cannot hold painted text.
        <button
          key={String(answer.value)}
          ref={answer.ref}
          type="button"
          role="radio"
          className="vui-dialog-button"
          aria-checked={answer.value === form.answer}
          disabled={!form.isRuntime}
          onClick={() => form.choose(answer.value)}
          onKeyDown={(event) => onKeyDown(event, answer)}
        >
          <VisualUITextPaintLayer
            paintStyle={answer.value === form.answer ? look.chosenAnswerPaint : look.answerPaint}
            contentProps={{ ...TEXT_PAINT_CONTENT_PROPS, 'data-visual-ui-text-role': 'booleanChoice' }}
          >
            {answer.label}
          </VisualUITextPaintLayer>
        </button>
      ))}
    </div>
  )
}
