/*
 * Builds an element's event handlers from its action, its sound props and the click subscriptions
 * that the controller knows of. An element with sound targets sounds part by part through the
 * capture handlers and is kept out of the whole-element sounds, so that one click is not heard
 * twice. Whether a handler exists is settled when it is asked for, so a later subscription counts
 * only once the handlers are asked for again.
 */
import { createLogger } from '@engine/base/log'
import { isRecord } from '@engine/base/records'
import { readTrimmed } from '@engine/content/read'
import type { VisualUIAction, VisualUIElement } from '@engine/types/visual-ui'
import type { VisualUIRuntimeServices } from '@engine/types/visual-ui-runtime'
import type { PointerEvent } from 'react'
import { isVisualUILocalStateAction } from '../document/value-actions'
import { isToolbarButtonComponent } from '../elements/toolbar-composition'
import { interactionOf } from '../widgets/interaction'
import { findVisualUIInternalSoundTarget } from '../widgets/sound-targets'
import type { ElementHandlers } from '../widgets/widget'
import type { VisualUIRuntimeController } from './controller'

const log = createLogger('[visual-ui]')

const SOUND_LABELS = { hover: '悬停', toggle: '切换', click: '点击' } as const
/**
 * Each kind is also the start of a prop name: soundOf reads hoverSound, toggleSound or clickSound.
 */
type SoundKind = keyof typeof SOUND_LABELS

const nothing = () => undefined

/** For a preview, and for a page that plays its exit. */
export const NO_HANDLERS: ElementHandlers = {
  clickHandlerFor: nothing,
  hoverHandlerFor: nothing,
  soundHandlersFor: nothing,
}

export function createElementHandlers(
  services: VisualUIRuntimeServices,
  controller: VisualUIRuntimeController | undefined,
): ElementHandlers {
  const isSubscribed = (el: VisualUIElement) => controller?.hasClickHandler(el.refId) ?? false
  const basicSound = (el: VisualUIElement, kind: SoundKind) =>
    supportsVisualUIBasicPointerSounds(el, isSubscribed(el)) ? soundOf(el, kind) : ''
  const play = (el: VisualUIElement, kind: SoundKind) =>
    void playVisualUICompoundSound(services, el, kind, soundOf(el, kind))

  return {
    clickHandlerFor(el) {
      const action = clickAction(el)
      const sound = basicSound(el, 'click')
      // Returning undefined matters to the frame, which marks itself as taking presses only if it
      // has a click handler.
      if (!action && !sound && !isSubscribed(el)) return undefined
      const act = () => {
        // Without a controller a local state action does nothing, while other actions are still
        // dispatched.
        if (action && isVisualUILocalStateAction(action)) controller?.runStateAction(action)
        else if (action) services.dispatch(action)
      }
      return () => {
        if (sound) play(el, 'click')
        // The action is handed over, not run here, so the controller decides whether and when it
        // happens.
        if (controller) controller.emitClick(el.refId, act)
        else act()
      }
    },

    hoverHandlerFor(el) {
      if (!basicSound(el, 'hover')) return undefined
      return (event) => {
        if (isHovering(event)) play(el, 'hover')
      }
    },

    soundHandlersFor(el) {
      if (!hasSoundTargets(el)) return undefined
      // A toolbar button may have sound targets without naming a part sound, and then uses its
      // click sound.
      const activation = interactionOf(el.type).partSounds ?? 'click'
      if (!soundOf(el, 'hover') && !soundOf(el, activation)) return undefined
      return {
        onPointerOverCapture(event) {
          if (!soundOf(el, 'hover') || !isHovering(event)) return
          const { target, currentTarget, relatedTarget } = event
          const part = findVisualUIInternalSoundTarget(target, currentTarget, 'hover')
          // This event fires again for each child the pointer crosses. Moving from an icon to a
          // label within one part has a related target inside that part and stays silent; coming
          // from outside the part plays the sound.
          if (part && !(relatedTarget instanceof Node && part.contains(relatedTarget))) play(el, 'hover')
        },
        onClickCapture({ target, currentTarget }) {
          // The handler may exist for the sake of the hover sound alone.
          if (!soundOf(el, activation)) return
          if (findVisualUIInternalSoundTarget(target, currentTarget, 'activation')) play(el, activation)
        },
      }
    },
  }
}

/** Never fails. A repeated sound of one element and kind keeps its id, so that it restarts and does not pile up. */
export async function playVisualUICompoundSound(
  services: VisualUIRuntimeServices,
  el: VisualUIElement,
  kind: SoundKind,
  sound: string,
): Promise<void> {
  try {
    // Awaited inside the try, so that a rejected promise is logged too; callers drop the returned
    // promise.
    await services.playSound(sound, `visual-ui-${el.type}-${kind}:${el.id}:${sound}`)
  } catch (error) {
    log.warn(`${el.type} ${SOUND_LABELS[kind]}音效 "${sound}" 播放失败`, error)
  }
}

/** Whether the element sounds as a whole: a button, or anything else that a click does something with. */
function supportsVisualUIBasicPointerSounds(el: VisualUIElement, isSubscribed: boolean): boolean {
  // A choice list plays the same two props for its options.
  if (hasSoundTargets(el) || el.type === 'choice-list') return false
  return el.type === 'button' || isSubscribed || clickAction(el) !== undefined
}

function hasSoundTargets(el: VisualUIElement): boolean {
  return interactionOf(el.type).partSounds !== undefined || isToolbarButtonComponent(el)
}

function soundOf(el: VisualUIElement, kind: SoundKind): string {
  return readTrimmed(el.props?.[`${kind}Sound`])
}

function clickAction(el: VisualUIElement): VisualUIAction | undefined {
  const action = el.events?.onClick
  // Anything but a record counts as no action.
  return isRecord(action) ? action : undefined
}

/** A finger has no hover, and a drag that passes over an element is none. */
export function isHovering({ pointerType, buttons }: PointerEvent): boolean {
  return pointerType !== 'touch' && !buttons
}
