/*
 * Draws an alert or a confirmation from a template and turns its buttons and the Escape key into a
 * single yes-or-no answer. The props first lose texts that belong to the page, then become a typed
 * message whose parts fill the template's tokens; each element of the result finds its action by
 * its role. One ref in the result hook guards buttons and Escape alike, so whichever comes first
 * counts. Outside runtime mode the same box is drawn, but its answers are disabled.
 */
import { readOneOf, readRecord, readText, readTrimmed } from '@engine/content/read'
import { KEEPS_INPUT_ATTRIBUTE } from '@engine/types/input'
import type { MessageMode, MessageTone } from '@engine/types/system-slots'
import type { VisualUIElement, VisualUIProps, VisualUIStylePreset } from '@engine/types/visual-ui'
import type { VisualUIRuntimeServices } from '@engine/types/visual-ui-runtime'
import { useRef } from 'react'
import { useEscapeHandler } from '../../../use-escape-handler'
import { usePageLook } from '../../contexts'
import { SPRING_BOOK_QUESTION } from '../../document/message-variants'
import { DEFAULT_VISUAL_UI_MESSAGE_BOX_DYNAMIC_TEXT } from '../../elements/dynamic-text'
import type { VisualUITemplateActionBinding } from '../../projection/action-button'
import { log } from '../../runtime/log'
import { resolvePresetVisualUISubTemplateContainer } from '../../style-preset/containers'
import { materializeVisualUISubTemplate } from '../../templates/materialize'
import { DialogTemplate, dialogButtonFeedback, findTemplateRole, rolesWhere } from '../dialog-panel/dialog-template'
import { dialogProps, readDialogPanel } from '../dialog-panel/read-panel'
import { useInitialFocus } from '../use-initial-focus'
import { useVisualUIInterfaceTranslator } from '../use-interface-translator'
import type { WidgetProps } from '../widget'

/**
 * Odd values fall to the mild side: a mode other than "confirm" is an alert, an unlisted tone is
 * "info", and nothing but a literal false makes the box undismissible. An empty button text counts
 * as none, so `confirmText: ""` shows "确认" in a confirmation and "知道了" in an alert.
 */
function readMessage(props: VisualUIProps) {
  const mode: MessageMode = props.mode === 'confirm' ? 'confirm' : 'alert'
  const tone: MessageTone = readOneOf(props.tone, ['success', 'warning', 'danger'], 'info')
  // The tone picks the prop as well as its default: "warning" reads `warningEyebrowText` from
  // both.
  const eyebrowProp = `${tone}EyebrowText` as const
  return {
    mode,
    tone,
    toneColor: readTrimmed(readRecord(props.toneColors)[tone]),
    eyebrow: readText(props[eyebrowProp], DEFAULT_VISUAL_UI_MESSAGE_BOX_DYNAMIC_TEXT[eyebrowProp]),
    title: readText(props.title, '提示'),
    message: readText(props.message),
    description: readText(props.description),
    confirmText: readText(props.confirmText) || (mode === 'confirm' ? '确认' : '知道了'),
    cancelText: readText(props.cancelText) || '取消',
    dismissible: props.dismissible !== false,
  }
}

const TEXTS_OF_PAGE: readonly unknown[] = Object.values(SPRING_BOOK_QUESTION)

/** In the message of a caller who says nothing of the kind, these would be wrong. Other texts are the author's defaults. */
function messageProps(el: VisualUIElement, services: VisualUIRuntimeServices): VisualUIProps {
  const props = dialogProps(el, services)
  // An editor keeps the page's texts, and so does a call that brings no `message` of its own.
  if (services.mode !== 'runtime' || services.invocationProps.message === undefined) return props
  // A page text survives if the caller passed that very text under the same name. A dropped
  // `title` is then missing in `readMessage`, which falls back to "提示".
  const isMeant = ([name, text]: [string, unknown]) =>
    text === services.invocationProps[name] || !TEXTS_OF_PAGE.includes(text)
  return Object.fromEntries(Object.entries(props).filter(isMeant))
}

/** An alert or a confirmation. It answers once, through the invocation's `onResolve`, and closes its screen. */
export function VisualUIMessageBox({ el, services, renderTemplateElement, clickHandlerFor }: WidgetProps) {
  const isRuntime = services.mode === 'runtime'
  const look = usePageLook()
  const translate = useVisualUIInterfaceTranslator(services)
  const props = messageProps(el, services)
  const box = readMessage(props)
  const panel = readDialogPanel({ el, services }, { props, look, accent: box.toneColor })
  // Text elements fill in variables by themselves; buttons and accessible names do not.
  const title = services.useResolvedText(box.title)
  const message = services.useResolvedText(box.message)
  const confirmText = services.useResolvedText(box.confirmText)
  const cancelText = services.useResolvedText(box.cancelText)

  // An empty description leaves its place free, so the message may grow towards the answers, as
  // far as `roomForMessage` allows.
  const hasRoomBelow = box.description.trim() === ''
  const container = messageContainer(el, look.id, box.mode)
  const elements = materializeVisualUISubTemplate(container.children ?? [], {
    tokens: {
      'message.background': panel.backgroundImage,
      'message.accent': panel.accent,
      'message.eyebrow': translate(box.eyebrow),
      'message.title': box.title,
      'message.message': box.message,
      'message.description': box.description,
      'message.cancel': cancelText,
      'message.confirm': confirmText,
    },
    hiddenRoles: rolesWhere({
      'message-cancel': box.mode === 'alert',
      'message-close': !box.dismissible,
      'message-description': hasRoomBelow,
      'message-background': !panel.backgroundImage && !hasOwnPicture(container),
    }),
  })

  // A hasty Enter must not confirm what the box warns of.
  const isWarning = box.tone === 'warning' || box.tone === 'danger'
  const cancel = findTemplateRole(elements, 'message-cancel')
  // A danger confirmation starts on cancel. A danger alert hides cancel, so the focus goes to
  // confirm, as it does when the template has no cancel button at all.
  const focusedRole = isWarning && cancel && !cancel.hidden ? 'message-cancel' : 'message-confirm'
  const focusRef = useInitialFocus<HTMLButtonElement>({ enabled: isRuntime, revision: focusedRole })
  const resolveMessageBox = useMessageResult(services, box.mode)
  // Escape means false, like the close button. For a box that is not dismissible the key resolves
  // nothing, yet the handler still returns true.
  useEscapeHandler(() => {
    if (box.dismissible) resolveMessageBox(false)
    return true
  }, isRuntime)

  // Cancel and close both answer false, so `onResolve` cannot tell them apart.
  const answers = new Map([
    ['message-confirm', { label: confirmText, result: true }],
    ['message-cancel', { label: cancelText, result: false }],
    ['message-close', { label: translate('关闭'), result: false }],
  ])

  // An element without a role keeps its own click handler, if it has one. Among the roles, those
  // in `answers` become buttons, and the rest get no action.
  function actionForElement(element: VisualUIElement, role: string | null): VisualUITemplateActionBinding | undefined {
    if (role === null) {
      const onClick = clickHandlerFor(element)
      return onClick && { ...dialogButtonFeedback(element, look), onClick }
    }
    const answer = answers.get(role)
    if (!answer) return undefined
    // The focus ref goes to one button at most, the one whose role was chosen above.
    return {
      ...dialogButtonFeedback(element, look),
      label: answer.label,
      dataAttributes: { 'data-visual-ui-template-role': role },
      disabled: !isRuntime,
      buttonRef: role === focusedRole ? focusRef : undefined,
      onClick: () => resolveMessageBox(answer.result),
    }
  }

  return (
    <div
      className={`vui-fill vui-dialog ${hasRoomBelow ? 'vui-message-growing' : ''}`}
      role="alertdialog"
      aria-modal={isRuntime || undefined}
      aria-label={title}
      aria-description={message}
      data-visual-ui-smart="message-box"
      data-visual-ui-dialog-preset={look.id}
      data-visual-ui-message-mode={box.mode}
      data-visual-ui-message-tone={box.tone}
      data-visual-ui-message-focus={focusedRole}
      {...{ [KEEPS_INPUT_ATTRIBUTE]: '' }}
      style={{
        ...panel.style,
        ...(!findTemplateRole(elements, 'message-background') && panel.pictureStyle),
        ...(hasRoomBelow && { '--vui-message-room': roomForMessage(elements) }),
      }}
    >
      <DialogTemplate {...{ container, elements, renderTemplateElement, actionForElement }} rect={el.rect} />
    </div>
  )
}

/** In heights of the message's own box. */
const GAP_ABOVE_ANSWERS = 0.25

/** How high a long message may become before it covers the answers, in heights of its own box. */
function roomForMessage(elements: readonly VisualUIElement[]): number {
  // With the message at y 0.3 and 0.1 high, and the nearest answer at y 0.7, the room is 0.4 / 0.1
  // - 0.25 = 3.75 heights.
  const message = findTemplateRole(elements, 'message-message')?.rect
  if (!message) return 1
  const answers = ['message-cancel', 'message-confirm'].flatMap((role) => findTemplateRole(elements, role) ?? [])
  // A hidden answer takes no room, and one that starts level with the message or above it cannot
  // be covered by growth downwards.
  const tops = answers.filter(({ hidden, rect }) => !hidden && rect.y > message.y).map(({ rect }) => rect.y)
  // Never below 1: an answer at y 0.42 would give 0.95 in the example above, less than the height
  // the message already has.
  return Math.max(1, (Math.min(...tops) - message.y) / message.h - GAP_ABOVE_ANSWERS)
}

/** A template's picture is the box's own, unless a picture is named there. */
function hasOwnPicture({ children }: VisualUIElement): boolean {
  const asset = readTrimmed(findTemplateRole(children, 'message-background')?.props?.asset)
  return asset !== '' && asset !== '{{message.background}}'
}

/** An emptied template would leave the player with nothing to press, so the default takes its place. */
function messageContainer(el: VisualUIElement, preset: VisualUIStylePreset, messageMode: MessageMode) {
  const containerOf = (owner: VisualUIElement) =>
    resolvePresetVisualUISubTemplateContainer(owner, 'message-box', 'message-content', preset, { messageMode })
  const container = containerOf(el)
  // The copy drops the children so that the resolver does not come upon the same emptied template
  // again.
  return container.children?.length ? container : containerOf({ ...el, children: [] })
}

function useMessageResult(services: VisualUIRuntimeServices, mode: MessageMode): (result: boolean) => void {
  // A ref changes at once, so a second click before the next render is already ignored. Nothing
  // resets it.
  const isAnswered = useRef(false)

  async function report(result: boolean): Promise<void> {
    const { onResolve } = services.invocationProps
    if (typeof onResolve === 'function') await onResolve(result)
    else log.warn('确认消息框缺少 invocationProps.onResolve，仅关闭界面')
  }

  // The async wrapper turns an error thrown by `closeSelf` itself into a rejection, which the
  // `catch` below logs.
  const close = async () => services.closeSelf()

  return (result) => {
    if (services.mode !== 'runtime' || isAnswered.current) return
    // Set before `report`, because `onResolve` starts running inside that call and could lead back
    // here.
    isAnswered.current = true
    // Not awaited: a message that `onResolve` opens waits for this one to close.
    if (mode === 'confirm') report(result).catch((error) => log.error('消息框提交结果失败', error))
    // An alert gets here without reporting anything. A failed `onResolve` does not keep the box
    // open either.
    close().catch((error) => log.error('消息框关闭失败', error))
  }
}
