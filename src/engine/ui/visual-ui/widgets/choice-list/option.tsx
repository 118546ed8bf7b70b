/*
 * Draws one option as a button and turns pointer, focus and key events into its visual state and
 * into calls to the menu. Hover, focus and press are kept here, while the menu decides what is
 * active or confirmed. The state is worked out twice: the data attribute counts focus like a
 * hover, but the content drawn by the look reacts to the pointer alone.
 */
import type { VisualUIRuntimeServices } from '@engine/types/visual-ui-runtime'
import { type KeyboardEvent, type PointerEvent, type ReactNode, type Ref, useState } from 'react'
import { useChoiceRichText } from '../../../components/choice-rich-text'
import { isHovering } from '../../renderer/element-handlers'
import type { ChoiceListEntry, ChoiceState } from './entries'
import type { ChoiceLook } from './look'

interface Props {
  ref?: Ref<HTMLButtonElement>
  entry: ChoiceListEntry
  index: number
  look: ChoiceLook
  images: ReactNode
  services: VisualUIRuntimeServices
  /** The option that stands for the list in the tab order. */
  isActive: boolean
  isConfirmed: boolean
  onHover(): void
  onFocus(): void
  onSelect(): void
  /** Any key that does not pick the option. */
  onOtherKey(event: KeyboardEvent): void
}

/**
 * The same test serves key down and key up, so the key that presses an option is also one that
 * releases it.
 */
const isPickKey = ({ key }: KeyboardEvent) => key === 'Enter' || key === ' '

/** One option. It keeps its own pointer and focus state, so that a hover draws no other option again. */
export function ChoiceOption(props: Props) {
  const { entry, index, look, images, services, isActive } = props
  const isRuntime = services.mode === 'runtime'
  // The button is labeled with the plain text, so its accessible name does not depend on the
  // number, the images or the markup of the rich text.
  const { content, plainText } = useChoiceRichText(services.useResolvedText(entry.text))
  const [isHovered, setHovered] = useState(false)
  const [isFocused, setFocused] = useState(false)
  const [isPressed, setPressed] = useState(false)
  const release = () => setPressed(false)

  function stateOf(isPointedAt: boolean): ChoiceState {
    // The order sets the priority: a disabled option never shows a press, and a press outranks a
    // hover.
    if (!entry.enabled) return 'disabled'
    if (isPressed) return 'pressed'
    return isPointedAt ? 'hover' : 'normal'
  }

  function onPointerEnter(event: PointerEvent): void {
    // A disabled option takes no hover, and since `onHover` is skipped it makes no hover sound
    // either.
    if (!entry.enabled || !isHovering(event)) return
    setHovered(true)
    props.onHover()
  }

  function onKeyDown(event: KeyboardEvent): void {
    if (!isPickKey(event)) {
      props.onOtherKey(event)
      return
    }
    // A button answers Enter and Space with a click of its own, which would call `onSelect` a
    // second time. This comes before the test for repeats so that a held key causes no click
    // either.
    event.preventDefault()
    if (event.repeat) return
    setPressed(true)
    props.onSelect()
  }

  return (
    <button
      ref={props.ref}
      type="button"
      role="menuitem"
      className={`vui-choice-option ${look.optionClass}`}
      style={look.optionStyle}
      aria-label={plainText}
      aria-disabled={!entry.enabled || undefined}
      disabled={isRuntime && !entry.enabled}
      tabIndex={isRuntime && isActive ? 0 : -1}
      data-choice-index={index}
      data-choice-disabled={!entry.enabled}
      data-choice-active={isActive}
      data-choice-confirmed={props.isConfirmed}
      data-visual-ui-choice-state={stateOf(isHovered || isFocused)}
      onClick={props.onSelect}
      onKeyDown={onKeyDown}
      onKeyUp={(event) => isPickKey(event) && release()}
      onPointerEnter={onPointerEnter}
      onPointerLeave={() => {
        // A pointer released outside the button sends it no pointer up, so leaving must end the
        // press as well.
        setHovered(false)
        release()
      }}
      onPointerDown={() => setPressed(true)}
      onPointerUp={release}
      onPointerCancel={release}
      onFocus={() => {
        setFocused(true)
        props.onFocus()
      }}
      onBlur={() => {
        // Once the focus is gone the key up goes to another element, and without this release the
        // option would stay pressed.
        setFocused(false)
        release()
      }}
    >
      {/* The focus leaves an option its fill, on which the text of a hover may not be readable. */}
      {look.renderOption({ index, state: stateOf(isHovered), text: content, images })}
    </button>
  )
}
