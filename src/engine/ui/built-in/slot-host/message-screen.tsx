/*
 * Shows a message with one button, or two in confirm mode, and reports the choice to the
 * `onResolve` function carried in the record. Buttons and Escape all lead to `answer`, which goes
 * through `finish`, so a late click on a closed screen reports nothing. The callback runs before
 * the screen closes, and its error is logged so that the close can still follow.
 */
import { attempt } from '@engine/base/errors'
import { createLogger } from '@engine/base/log'
import { readText } from '@engine/content/read'
import type { UIRenderResult } from '@engine/types/ui'
import { Backdrop, Card, CardButton, USER_CONTENT } from '../card'
import { SlotScreen } from './slot-screen'

const log = createLogger('[InternalSystemSlotHost]')

export class MessageScreen extends SlotScreen {
  render(): UIRenderResult<{ screen: MessageScreen }> {
    return { component: MessageBox, props: { screen: this } }
  }

  /**
   * Escape counts as a no: the callback gets `false`, just as from the cancel button, even when
   * the box has no such button.
   */
  override requestEscapeClose(): boolean {
    if (this.data.dismissible !== true) return false
    this.answer(false)
    return true
  }

  answer(confirmed: boolean): void {
    const { onResolve } = this.data
    this.finish(() => {
      // The record is untyped, so the callback is checked first. Without one the screen simply
      // closes.
      if (typeof onResolve !== 'function') return
      attempt(
        () => onResolve(confirmed),
        (error) => log.warn('消息框的 onResolve 抛错:', error),
      )
    })
  }
}

function MessageBox({ screen }: { screen: MessageScreen }) {
  const { data } = screen
  const description = readText(data.description)
  return (
    <Backdrop>
      <Card title={readText(data.title)} data-tone={readText(data.tone, 'info')}>
        <p className="built-in-card-message" {...USER_CONTENT}>
          {readText(data.message)}
        </p>
        {description && (
          <p className="built-in-card-description" {...USER_CONTENT}>
            {description}
          </p>
        )}
        <div className="built-in-card-row">
          {data.mode === 'confirm' && (
            <CardButton quiet onClick={() => screen.answer(false)} {...(data.cancelText ? USER_CONTENT : null)}>
              {readText(data.cancelText) || '取消'}
            </CardButton>
          )}
          <CardButton onClick={() => screen.answer(true)} {...(data.confirmText ? USER_CONTENT : null)}>
            {readText(data.confirmText) || '确定'}
          </CardButton>
        </div>
      </Card>
    </Backdrop>
  )
}
