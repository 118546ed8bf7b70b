import { focusEngineElement } from '@engine/application/input/focus'
import type { HTMLAttributes } from 'react'

/** Makes an element's styled box a button for the keyboard. Its frame still runs the click. */
export const KEYBOARD_BUTTON_PROPS: Readonly<HTMLAttributes<HTMLElement>> = {
  role: 'button',
  tabIndex: 0,

  // In the capture phase, because the game view would hear the key first and advance the story.
  onKeyDownCapture(event) {
    if (event.key !== 'Enter' && event.key !== ' ') return
    event.preventDefault()
    event.stopPropagation()
    if (!event.repeat) event.currentTarget.click()
  },

  // A pointer leaves the focus with the container, or the next Space would press the button again.
  onMouseDown(event) {
    event.preventDefault()
    focusEngineElement(event.currentTarget.parentElement?.closest<HTMLElement>('[tabindex]'))
  },
}
