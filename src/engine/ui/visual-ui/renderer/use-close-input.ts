import { isTouch } from '@engine/base/gestures'
import { createLogger } from '@engine/base/log'
import type { VisualUIRuntimeServices } from '@engine/types/visual-ui-runtime'
import { type KeyboardEvent, type MouseEvent, use, useState } from 'react'
import { isComposingKey } from '../../composition'
import { EscapeStack, EscapeStackContext } from '../../use-escape-handler'

const log = createLogger('[visual-ui]')

interface Options {
  services: VisualUIRuntimeServices
  /** False for a layer over the running story, whose Escape and context menu belong to the game. */
  ownsInput: boolean
  closes: boolean
}

/** The root's handlers for Escape and the context menu, and the stack that is asked about Escape before the page. */
export function useCloseInput({ services, ownsInput, closes }: Options) {
  const [ownStack] = useState(() => new EscapeStack())
  const escapeStack = use(EscapeStackContext) ?? ownStack

  function closeByEscape(): boolean {
    if (!ownsInput || !closes) return false
    services.closeSelf().catch((error) => log.warn('关闭界面失败:', error))
    return true
  }

  function onKeyDownCapture(event: KeyboardEvent): void {
    const isEscape = event.key === 'Escape' || event.key === 'Esc' || event.code === 'Escape'
    if (!isEscape || event.repeat || isComposingKey(event.nativeEvent)) return
    if (!escapeStack.handle() && !closeByEscape()) return
    event.preventDefault()
    event.stopPropagation()
  }

  function onContextMenu(event: MouseEvent): void {
    if (!ownsInput) return
    event.preventDefault()
    // Android raises it when a finger rests, which is not meant to leave.
    if (closes && !isTouch(event.nativeEvent)) services.dispatch({ type: 'ui.close' })
  }

  return { escapeStack, handlers: { onKeyDownCapture, onContextMenu } }
}
