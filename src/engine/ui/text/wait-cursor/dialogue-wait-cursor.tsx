import type { EventSource } from '@engine/base/event-emitter'
import type { DialogueEvents } from '@engine/types/dialogue'
import { ContentUIStatus } from '@engine/types/kinds'
import { useCallback, useLayoutEffect, useRef, useState, useSyncExternalStore } from 'react'
import { createPortal } from 'react-dom'
import { DialogueWaitCursorContent, isWaitCursorShown, type WaitCursorContentProps } from './cursor-content'

const MOTION_TARGET = 'dialogue-wait-cursor'
const FOLLOWED_EVENTS = ['presentation', 'inlineWait', 'status'] as const

/** What the cursor asks of the dialogue box's controller. */
interface WaitCursorController extends EventSource<Pick<DialogueEvents, (typeof FOLLOWED_EVENTS)[number]>> {
  /** Null unless the style brings its own enter and exit motion. */
  getDialoguePresentationSnapshot(): { phase: string } | null
  /** During the box's exit, the status it had when the exit began. */
  getPresentedDialogueStatus(): ContentUIStatus
  getInlineWaitSegment(): HTMLElement | null
  /** Returns the function that detaches the element. */
  attachDialogueMotionElement(key: typeof MOTION_TARGET, element: HTMLElement, isVisible: () => boolean): () => void
  enterDialogueMotionTarget(key: typeof MOTION_TARGET, element: HTMLElement): unknown
}

type CursorProps = Omit<WaitCursorContentProps, 'motionRef' | 'waitsInline'>

/** The sign that the game waits for the player or, in auto mode, that it does not. */
export function DialogueWaitCursor({ controller, ...props }: CursorProps & { controller?: WaitCursorController }) {
  if (!controller) return <DialogueWaitCursorContent {...props} />
  return <ControlledDialogueWaitCursor {...props} controller={controller} />
}

function ControlledDialogueWaitCursor({ controller, ...given }: CursorProps & { controller: WaitCursorController }) {
  const phase = useControllerValue(controller, () => controller.getDialoguePresentationSnapshot()?.phase)
  const presentedStatus = useControllerValue(controller, () => controller.getPresentedDialogueStatus())
  const segment = useControllerValue(controller, () => controller.getInlineWaitSegment())

  const status = phase ? presentedStatus : given.status
  const waitingSegment = status === ContentUIStatus.Wait ? segment : null
  // An exiting box already counts as hidden, but the cursor leaves with it.
  const props = { ...given, status, waitsInline: waitingSegment !== null, hidden: given.hidden && phase !== 'exiting' }
  const motionRef = useCursorMotion(controller, phase, isWaitCursorShown(props))

  const cursor = <DialogueWaitCursorContent {...props} motionRef={phase ? motionRef : undefined} />
  return waitingSegment && props.inline && !props.autoMode ? createPortal(cursor, waitingSegment) : cursor
}

function useControllerValue<Value>(controller: WaitCursorController, read: () => Value): Value {
  const subscribe = useCallback(
    (callback: () => void) => {
      for (const event of FOLLOWED_EVENTS) controller.on(event, { callback })
      return () => {
        for (const event of FOLLOWED_EVENTS) controller.off(event, undefined, callback)
      }
    },
    [controller],
  )
  return useSyncExternalStore(subscribe, read)
}

/** Makes the element a target of the box's motion. It appears long after the box has entered, so it enters alone. */
function useCursorMotion(controller: WaitCursorController, phase: string | undefined, isShown: boolean) {
  const [element, setElement] = useState<HTMLElement | null>(null)
  const latest = useRef({ phase, isShown })

  useLayoutEffect(() => {
    latest.current = { phase, isShown }
  })

  useLayoutEffect(() => {
    if (element) return controller.attachDialogueMotionElement(MOTION_TARGET, element, () => latest.current.isShown)
  }, [controller, element])

  useLayoutEffect(() => {
    const isBoxUp = latest.current.phase === 'entering' || latest.current.phase === 'visible'
    if (element && isShown && isBoxUp) void controller.enterDialogueMotionTarget(MOTION_TARGET, element)
  }, [controller, element, isShown])

  return setElement
}
