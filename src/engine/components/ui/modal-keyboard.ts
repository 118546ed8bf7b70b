import { enginePreservesExternalFocus, focusEngineElement } from '@engine/application/input/focus'
import type { UIObject } from '@engine/types/ui'
import { isComposingKey } from '@engine/ui/composition'
import type { EscapeStack } from '@engine/ui/use-escape-handler'
import { createContext } from 'react'
import { gameViewAround, trapTab } from './modal-focus'

interface ActiveModal {
  ui: UIObject
  viewport: HTMLElement
  escapeStack: EscapeStack
}

/** While an input method composes, only the code tells which key it was. */
const isEscape = (event: KeyboardEvent) => event.key === 'Escape' || event.code === 'Escape'

/**
 * Hands Escape and Tab to a game view's active modal before anybody else sees them. It outlives the modals, because
 * the press that closes one is released while the next is active.
 */
export class ModalKeyboard {
  private modal: ActiveModal | null = null
  private escapeIsDown = false

  /** Of the modal that is entitled to the keyboard. */
  get viewport(): HTMLElement | undefined {
    return this.modal?.ui.isInteractable() ? this.modal.viewport : undefined
  }

  /** Returns the remover. */
  listen(): () => void {
    window.addEventListener('keydown', this.onKeyDown, true)
    window.addEventListener('keyup', this.onKeyUp, true)
    return () => {
      window.removeEventListener('keydown', this.onKeyDown, true)
      window.removeEventListener('keyup', this.onKeyUp, true)
    }
  }

  activate(modal: ActiveModal): () => void {
    this.modal = modal
    return () => {
      if (this.modal === modal) this.modal = null
    }
  }

  private readonly onKeyDown = (event: KeyboardEvent): void => {
    if (isEscape(event)) this.escapeIsDown = true
    if (!this.modal) return
    const { ui, viewport } = this.modal
    reclaimLostFocus(this.modal)
    if (isEscape(event) && !event.repeat) offerEscape(event, this.modal)
    if (event.key === 'Tab' && !isComposingKey(event) && happensIn(gameViewAround(viewport), event)) {
      trapTab(event, viewport, ui.allowsPointerEventsPassthrough())
    }
  }

  /** Some hosts keep the press of Escape for themselves and let only the release through. */
  private readonly onKeyUp = (event: KeyboardEvent): void => {
    if (!isEscape(event)) return
    if (this.modal && !this.escapeIsDown) offerEscape(event, this.modal)
    this.escapeIsDown = false
  }
}

/** A focused button that is disabled or removed, such as "next page" on the last page, drops the focus to the body. */
function reclaimLostFocus({ ui, viewport }: ActiveModal): void {
  const isLost = document.activeElement === document.body && !enginePreservesExternalFocus(viewport)
  if (isLost && ui.isInteractable()) focusEngineElement(viewport)
}

function happensIn(scope: HTMLElement | null, { target }: Event): boolean {
  if (!scope) return false
  return scope.contains(document.activeElement) || (target instanceof Node && scope.contains(target))
}

function offerEscape(event: KeyboardEvent, { ui, viewport, escapeStack }: ActiveModal): void {
  if (isComposingKey(event) || !ui.isInteractable() || !happensIn(viewport, event)) return
  if (!escapeStack.handle() && !ui.requestEscapeClose()) return
  event.preventDefault()
  event.stopImmediatePropagation()
}

export const ModalKeyboardContext = createContext<ModalKeyboard | null>(null)
