/*
 * Draws the extra elements of a dialogue style and ties their visibility to the box. The
 * projection, the services and the identity are read from outside React through one subscription.
 * Movement then takes one of two ways: if the style has a presentation of its own, each element is
 * driven separately through the controller; if not, the whole host fades with the box.
 */
import { useStore } from '@engine/base/reactive-store'
import type { VisualUIExternalMotion } from '@engine/types/visual-ui-runtime'
import { useCallback, useMemo, useState, useSyncExternalStore } from 'react'
import { SupplementalDocument, useSupplementalController } from '../../supplemental/supplemental-document'
import type { QEVDialogueBoxController } from '../dialogue-box-controller'
import { useDialoguePresentationRuntime } from '../motion/dialogue-motion-runtime'
import type { DialoguePresentationSnapshot } from '../motion/presentation-controller'
import {
  getDialogueSupplementalVisualUIProjection,
  getDialogueSupplementalVisualUIServices,
  getDialogueVisualUIRuntimeIdentity,
  subscribeDialoguePortraitVisualUIOverride,
} from '../style/binding'

/** What the dialogue style draws beside the line. It enters, hides and leaves with the box. */
export function UIDialogueVisualUISupplemental({ controller }: { controller: QEVDialogueBoxController }) {
  const { application, store } = controller
  // Has to stay the same function between renders, as useSyncExternalStore subscribes again
  // whenever it gets a new one.
  const subscribe = useCallback(
    (changed: () => void) => subscribeDialoguePortraitVisualUIOverride(application, changed),
    [application],
  )
  // The getters must return the same value until a change is announced. React compares snapshots
  // by identity and would otherwise keep rendering.
  const projection = useSyncExternalStore(subscribe, () => getDialogueSupplementalVisualUIProjection(application))
  const services = useSyncExternalStore(subscribe, () => getDialogueSupplementalVisualUIServices(application))
  const identity = useSyncExternalStore(subscribe, () => getDialogueVisualUIRuntimeIdentity(application))
  const elements = useSupplementalController(projection, identity)
  const isHidden = useStore(store, (state) => state.hidden)
  const presentation = useDialoguePresentationRuntime(controller)
  const motion = useElementMotion(controller, presentation)
  const hostRef = useBoxFade(controller, presentation !== null)
  // Stands after the last hook, since hooks must run in the same order on each render.
  if (!projection || !services) return null
  // Without a presentation, interactive is undefined and not false, so only hiding makes the
  // elements inert.
  return (
    <SupplementalDocument
      ref={hostRef}
      projection={projection}
      services={services}
      controller={elements}
      externalMotion={motion}
      data-dialogue-visual-ui-supplemental=""
      aria-hidden={isHidden}
      inert={isHidden || presentation?.interactive === false}
    />
  )
}

/** Under a style with a motion of its own, each element moves as that style says. */
function useElementMotion(
  controller: QEVDialogueBoxController,
  presentation: DialoguePresentationSnapshot | null,
): VisualUIExternalMotion | undefined {
  // Made once and kept, so the memo below changes only with hasMotion or the exit phase.
  const [driver] = useState(() => ({
    registerTarget: (id: string, layer: HTMLElement, isWanted: () => boolean, scale: number) =>
      controller.attachDialogueMotionElement(id, layer, isWanted, scale, layer.parentElement ?? undefined),
    requestTargetVisibility: (id: string, layer: HTMLElement, wanted: boolean) =>
      wanted ? controller.enterDialogueMotionTarget(id, layer) : controller.exitDialogueMotionTarget(id, layer),
  }))
  const hasMotion = presentation !== null
  const freezeVisibility = presentation?.phase === 'exiting'
  // Undefined means no external motion, which leaves the host to the fade in useBoxFade.
  return useMemo(() => (hasMotion ? { ...driver, freezeVisibility } : undefined), [driver, hasMotion, freezeVisibility])
}

/** Else all of them fade with the box. What has faded out must not take a click either. */
function useBoxFade(controller: QEVDialogueBoxController, hasMotion: boolean) {
  // A new value of hasMotion makes a new ref callback, so React runs the old one's cleanup and
  // then attaches the host again in the other way.
  return useCallback(
    (host: HTMLElement | null) => {
      if (!host) return undefined
      if (hasMotion) {
        // An earlier fade may have left the host at opacity 0, which would hide elements that now
        // move by themselves.
        host.style.opacity = '1'
        host.style.visibility = 'visible'
        return undefined
      }
      const detach = controller.attachSupplementalAnimationElement(host)
      const followOpacity = () => {
        // Only a full "0" hides: at "0.4" the host is still visible and can be clicked.
        const visibility = host.style.opacity === '0' ? 'hidden' : 'visible'
        // The write changes the observed attribute and wakes the observer again. Comparing first
        // ends that after one extra round.
        if (host.style.visibility !== visibility) host.style.visibility = visibility
      }
      // The observer reports later changes only, so the present opacity is handled here.
      followOpacity()
      const observer = new MutationObserver(followOpacity)
      observer.observe(host, { attributeFilter: ['style'] })
      return () => {
        // Disconnected first, so that style changes made while detaching are not followed.
        observer.disconnect()
        detach()
      }
    },
    [controller, hasMotion],
  )
}
