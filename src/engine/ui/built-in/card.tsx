import { focusEngineElement } from '@engine/application/input/focus'
import { KEEPS_INPUT_ATTRIBUTE } from '@engine/types/input'
import { type ComponentProps, type CSSProperties, useId, useLayoutEffect, useRef } from 'react'
import { isComposingKey } from '../composition'
import { USER_CONTENT } from '../text/user-content'
import './card.css'

interface CardProps extends Omit<ComponentProps<'div'>, 'title'> {
  title: string
  titleStyle?: CSSProperties
}

/** The frame of the built-in input view. */
export function Card({ title, titleStyle, children, ...card }: CardProps) {
  const titleId = useId()
  return (
    <div className="built-in-card" role="dialog" aria-modal="true" aria-labelledby={titleId} {...card}>
      <div className="built-in-card-header">
        <h2 id={titleId} style={titleStyle} {...USER_CONTENT}>
          {title}
        </h2>
      </div>
      <div className="built-in-card-body">{children}</div>
    </div>
  )
}

interface FieldProps extends Omit<ComponentProps<'input'>, 'onChange' | 'onSubmit'> {
  refusal: string
  onEdit(text: string): void
  onSubmit(): void
}

/** Takes the keyboard when it appears. */
export function CardField({ refusal, onEdit, onSubmit, ...input }: FieldProps) {
  const ref = useRef<HTMLInputElement>(null)
  const refusalId = useId()
  useLayoutEffect(() => {
    if (focusEngineElement(ref.current, ref.current)) ref.current?.select()
  }, [])

  return (
    <div className="built-in-card-field">
      <input
        ref={ref}
        type="text"
        autoComplete="off"
        spellCheck={false}
        aria-invalid={refusal !== ''}
        aria-describedby={refusalId}
        {...{ [KEEPS_INPUT_ATTRIBUTE]: '' }}
        {...USER_CONTENT}
        {...input}
        onChange={(event) => onEdit(event.target.value)}
        onKeyDown={(event) => {
          if (event.key !== 'Enter' || event.repeat || isComposingKey(event.nativeEvent)) return
          event.preventDefault()
          onSubmit()
        }}
      />
      <p id={refusalId} className="built-in-card-refusal" role="alert">
        {refusal}
      </p>
    </div>
  )
}

export function CardButton(button: ComponentProps<'button'>) {
  return <button type="button" className="built-in-card-button" {...button} />
}
