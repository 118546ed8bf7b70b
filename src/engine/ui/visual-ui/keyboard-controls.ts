import { focusEngineElement } from '@engine/application/input/focus'
import type { HTMLAttributes, KeyboardEvent, MouseEvent } from 'react'

/** A mouse-down handler. The container takes the focus, or the next Space would press the control again. */
export function leaveFocusWithContainer(event: MouseEvent<HTMLElement>): void {
  event.preventDefault()
  focusEngineElement(event.currentTarget.parentElement?.closest<HTMLElement>('[tabindex]'))
}

/** Call it in the capture phase, because the game view would hear the key first and advance the story. */
export function consumeKey(event: KeyboardEvent): void {
  event.preventDefault()
  event.stopPropagation()
}

/** For a native button, which Enter would click over and over while it is held, each time after the last is done. */
export function clickOnceByKey(event: KeyboardEvent): void {
  if (event.key === 'Enter' && event.repeat) event.preventDefault()
}

/** Lets Tab reach an element, and Enter and Space click it. */
export const KEYBOARD_CLICK_PROPS: Readonly<HTMLAttributes<HTMLElement>> = {
  tabIndex: 0,
  onMouseDown: leaveFocusWithContainer,
  onKeyDownCapture(event) {
    if (event.key !== 'Enter' && event.key !== ' ') return
    consumeKey(event)
    if (!event.repeat) event.currentTarget.click()
  },
}

/** Makes an element's styled box a button for the keyboard. Its frame still runs the click. */
export const KEYBOARD_BUTTON_PROPS: Readonly<HTMLAttributes<HTMLElement>> = { role: 'button', ...KEYBOARD_CLICK_PROPS }
