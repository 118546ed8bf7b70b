import { presentMembers } from '@engine/content/members'
import { INTERNAL_SYSTEM_SLOT, type MessageInvocation } from '@engine/types/system-slots'
import type { VisualUIConfirmRequest, VisualUIHost } from '@engine/types/visual-ui-runtime'
import { log } from './log'

/** Asks through the Message slot. A box that is dismissed or cannot be opened counts as a refusal. */
export async function confirmVisualUIAction(host: VisualUIHost, request: VisualUIConfirmRequest): Promise<boolean> {
  let confirmed: boolean | undefined
  const invocation = presentMembers<MessageInvocation>({
    mode: 'confirm',
    title: request.title,
    message: request.message,
    description: request.description,
    copyKey: request.copyKey || undefined,
    copyValues: request.copyValues,
    confirmText: request.confirmText ?? '确认',
    cancelText: request.cancelText ?? '取消',
    tone: request.tone ?? 'warning',
    dismissible: request.dismissible ?? true,
    onResolve(result) {
      confirmed ??= result === true
    },
  })
  try {
    await host.invokeSlot(INTERNAL_SYSTEM_SLOT.Message, invocation, { modal: true })
  } catch (error) {
    log.error('标准确认消息框打开失败，已取消操作', error)
    return false
  }
  return confirmed === true
}
