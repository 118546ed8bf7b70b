/*
 * Links the React tree to the dialogue box controller both ways: presentation snapshots come out
 * through a store subscription, and mounted elements go in as motion targets through a ref.
 */
import { DIALOGUE_MOTION_ROOT_ID } from '@engine/ui/visual-ui/style-projection/motion-plan'
import { type ReactNode, type RefCallback, useCallback, useLayoutEffect, useRef, useSyncExternalStore } from 'react'
import type { QEVDialogueBoxController } from '../dialogue-box-controller'
import type { DialoguePresentationSnapshot } from './presentation-controller'

/** Null unless the style brings its own enter and exit motion. */
export function useDialoguePresentationRuntime(
  controller: QEVDialogueBoxController,
): DialoguePresentationSnapshot | null {
  const subscribe = useCallback((changed: () => void) => controller.listen('presentation', changed), [controller])
  // React compares snapshots by identity, so the controller must return the same object until
  // something changes, or rendering would loop.
  return useSyncExternalStore(subscribe, () => controller.getDialoguePresentationSnapshot())
}

/** A ref that makes its element a motion target while it is mounted. `visible` may change without registering anew. */
function useDialogueMotionRef(
  controller: QEVDialogueBoxController,
  key: string,
  visible?: () => boolean,
): RefCallback<HTMLElement> {
  const latestVisible = useRef(visible)
  // Runs after each render, so the stable ref callback below reads the newest `visible` without
  // detaching the element.
  useLayoutEffect(() => {
    latestVisible.current = visible
  })
  return useCallback(
    (element) => {
      // The returned function is React's ref cleanup; without `visible` the element counts as
      // shown.
      if (element) return controller.attachDialogueMotionElement(key, element, () => latestVisible.current?.() ?? true)
    },
    [controller, key],
  )
}

export function DialogueMotionRoot(props: { controller: QEVDialogueBoxController; children?: ReactNode }) {
  const snapshot = useDialoguePresentationRuntime(props.controller)
  // Hidden by visibility, not unmounted, so the children stay mounted; a null snapshot leaves
  // visibility unset.
  return (
    <div
      ref={useDialogueMotionRef(props.controller, DIALOGUE_MOTION_ROOT_ID)}
      data-dialogue-motion-root=""
      data-dialogue-motion-phase={snapshot?.phase}
      style={{ position: 'absolute', inset: 0, visibility: snapshot && !snapshot.present ? 'hidden' : undefined }}
    >
      {props.children}
    </div>
  )
}
