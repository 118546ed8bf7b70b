import { focusEngineElement } from '@engine/application/input/focus'
import type { MouseEvent } from 'react'
import type { QEVDialogueBoxController } from '../dialogue-box-controller'
import { hyperlinkLog, runDialogueHyperlinkAction } from './hyperlink-action'

const STILL_TYPING = '[data-typewriter-active]:not([data-typewriter-complete])'

function findDialogueHyperlinkButton(target: EventTarget | null): HTMLElement | null {
  return target instanceof Element ? target.closest<HTMLElement>('[data-dialogue-hyperlink]') : null
}

/** The style sheet keeps the pointer off a link that cannot be read yet; this is for the keyboard. */
function isDialogueHyperlinkReady(link: HTMLElement, controller: QEVDialogueBoxController): boolean {
  return !link.closest(STILL_TYPING) && controller.isDialogueMotionInteractive()
}

export function handleHyperlinkClick(controller: QEVDialogueBoxController, event: MouseEvent<HTMLElement>): void {
  const link = findDialogueHyperlinkButton(event.target)
  if (!link || !event.currentTarget.contains(link)) return
  event.preventDefault()
  event.stopPropagation()
  releaseHyperlinkFocus(controller, event.currentTarget)
  if (!isDialogueHyperlinkReady(link, controller)) return
  runDialogueHyperlinkAction(controller.application, link.dataset.dialogueHyperlink ?? '').catch((error: unknown) =>
    hyperlinkLog.warn('Action failed', error),
  )
}

/** A link with the focus takes Enter and Space from the story, and all keys when it leaves the page with its line. */
export function releaseHyperlinkFocus({ application }: QEVDialogueBoxController, text: HTMLElement | null): void {
  if (text?.contains(document.activeElement)) focusEngineElement(application.findRootContainerElement())
}
