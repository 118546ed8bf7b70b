/*
 * Turns an open container node into DOM: a normal one as a box at its rectangle, a modal as a
 * viewport with the box inside. From the node, its `ui` and the flag passed in, both work out
 * whether the container is inert and whether it takes the pointer. An active modal also registers
 * its viewport and escape stack with the shared keyboard. `ContainerGuard` goes around either, and
 * closes a screen whose drawing throws.
 */
import { rectStyle } from '@engine/base/css-text'
import { createLogger } from '@engine/base/log'
import {
  ARCHIVE_SNAPSHOT_EXCLUDE_ATTRIBUTE,
  UI_CONTAINER_ID_ATTRIBUTE,
  UI_MODAL_ID_ATTRIBUTE,
  type UIContainerNode,
  type UIObject,
} from '@engine/types/ui'
import { UIExtensionRuntimeErrorBoundary as ErrorBoundary } from '@engine/ui/components/error-boundary'
import { EscapeStack, EscapeStackContext } from '@engine/ui/use-escape-handler'
import { type CSSProperties, memo, type ReactNode, use, useLayoutEffect, useRef, useState } from 'react'
import { containerSortOrder } from './container-order'
import { ModalKeyboardContext } from './modal-keyboard'
import { useModalFocus } from './use-modal-focus'
import './containers.css'

const log = createLogger('❌ [UI系统]')

interface NormalProps {
  node: UIContainerNode
  blockedByModal: boolean
  className: string
}

/**
 * `memo` skips drawing while the props are the same, yet `isInteractable` reads mutable state. To
 * show a change of it, the store has to put a copy of the node in place, as `setInteractable`
 * does.
 */
export const NormalUIContainer = memo(function NormalUIContainer({ node, blockedByModal, className }: NormalProps) {
  const usable = !blockedByModal && node.ui.isInteractable()
  const takesPointer = usable && !node.ui.allowsPointerEventsPassthrough()
  return (
    <div
      className={`${className} normal-ui-container`}
      {...{ [UI_CONTAINER_ID_ATTRIBUTE]: node.id }}
      data-modal-blocked={blockedByModal || undefined}
      {...snapshotExclusion(node)}
      inert={!usable}
      style={{ ...rectStyle(node), ...pointerStyle(takesPointer), zIndex: containerSortOrder(node) }}
    >
      <Content ui={node.ui} />
    </div>
  )
})

interface ModalProps {
  node: UIContainerNode
  active: boolean
}

export const ModalUIContainer = memo(function ModalUIContainer({ node, active }: ModalProps) {
  const { ui } = node
  const viewportRef = useRef<HTMLDivElement>(null)
  const [escapeStack] = useState(() => new EscapeStack())
  const keyboard = use(ModalKeyboardContext)
  useModalFocus(viewportRef, node, active)
  // The cleanup is the remover from `activate`, which clears the entry only while it is still this
  // modal's, so a modal that has taken over keeps the keyboard.
  useLayoutEffect(() => {
    const viewport = viewportRef.current
    return active && viewport ? keyboard?.activate({ ui, viewport, escapeStack }) : undefined
  }, [keyboard, active, ui, escapeStack])

  // Unless it lets the pointer through, an active modal that is not interactable still catches
  // presses with its viewport while its content ignores them, so they do not reach what lies
  // behind.
  const catchesPointer = active && !ui.allowsPointerEventsPassthrough()
  return (
    <div
      ref={viewportRef}
      className="modal-ui-viewport"
      {...{ [UI_MODAL_ID_ATTRIBUTE]: node.id }}
      data-active-modal={active}
      {...snapshotExclusion(node)}
      tabIndex={-1}
      inert={!active}
      style={{ ...pointerStyle(catchesPointer), zIndex: containerSortOrder(node) }}
    >
      <div
        className="modal-ui-content"
        style={{ ...rectStyle(node), ...pointerStyle(catchesPointer && ui.isInteractable()) }}
      >
        <EscapeStackContext value={escapeStack}>
          <Content ui={ui} />
        </EscapeStackContext>
      </div>
    </div>
  )
})

interface GuardProps {
  ui: UIObject
  children: ReactNode
}

/** A screen that cannot be drawn is closed: left open, it would hold the input behind nothing. */
export function ContainerGuard({ ui, children }: GuardProps) {
  const closeBroken = (error: unknown) => {
    log.error(`容器 ${ui.id} 渲染失败，已关闭`, error)
    // A screen already closed can still throw as it leaves; that is logged and goes no further.
    if (!ui.isActive()) return
    ui.onDrawFailed?.(error)
    ui.close()
  }
  return <ErrorBoundary onError={closeBroken}>{children}</ErrorBoundary>
}

function Content({ ui }: { ui: UIObject }) {
  const { component: Component, props } = ui.render()
  return <Component {...props} context={ui} />
}

function pointerStyle(takesPointer: boolean): CSSProperties {
  return { pointerEvents: takesPointer ? 'auto' : 'none' }
}

function snapshotExclusion(node: UIContainerNode) {
  return { [ARCHIVE_SNAPSHOT_EXCLUDE_ATTRIBUTE]: node.archiveSnapshotExclude || undefined }
}
