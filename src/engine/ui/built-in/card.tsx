import { type FocusReason, focusEngineElement } from '@engine/application/input/focus'
import { KEEPS_INPUT_ATTRIBUTE } from '@engine/types/input'
import { type ComponentProps, type CSSProperties, type ReactNode, useEffect, useId, useRef } from 'react'
import { isComposingKey } from '../composition'
import './card.css'

/** The game's own words, which a translation of the interface leaves alone. */
export const USER_CONTENT = { 'data-studio-user-content': '' }

interface CardProps extends Omit<ComponentProps<'div'>, 'title'> {
  title: string
  titleStyle?: CSSProperties
}

/** The frame that the built-in prompts share. */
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

/** Dims the stage and centres a card on it. */
export function Backdrop({ children }: { children: ReactNode }) {
  return <div className="built-in-backdrop">{children}</div>
}

interface FieldProps extends Omit<ComponentProps<'input'>, 'onChange' | 'onSubmit'> {
  refusal: string
  focusReason?: FocusReason
  onEdit(text: string): void
  onSubmit(): void
  /** Called with 1 and -1 for the up and down arrow keys. */
  onStep?(direction: number): void
}

/** Takes the keyboard when it appears. */
export function CardField({ refusal, focusReason, onEdit, onSubmit, onStep, ...input }: FieldProps) {
  const ref = useRef<HTMLInputElement>(null)
  const refusalId = useId()
  useEffect(() => {
    if (focusEngineElement(ref.current, ref.current, focusReason)) ref.current?.select()
  }, [focusReason])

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
          if (isComposingKey(event.nativeEvent)) return
          if (event.key === 'Enter' && !event.repeat) onSubmit()
          else if (onStep && event.key === 'ArrowUp') onStep(1)
          else if (onStep && event.key === 'ArrowDown') onStep(-1)
          else return
          event.preventDefault()
        }}
      />
      <p id={refusalId} className="built-in-card-refusal" role="alert">
        {refusal}
      </p>
    </div>
  )
}

export function CardButton({ quiet = false, ...button }: ComponentProps<'button'> & { quiet?: boolean }) {
  return <button type="button" className="built-in-card-button" data-quiet={quiet || undefined} {...button} />
}
