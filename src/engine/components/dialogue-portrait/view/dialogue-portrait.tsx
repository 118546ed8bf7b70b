import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import { resolveDialogueLayerRect } from '@engine/ui/text/paint/layer-geometry'
import { type RefCallback, useCallback, useSyncExternalStore } from 'react'
import type { QEVDialogueBoxController } from '../../dialogue-box/dialogue-box-controller'
import { useDialoguePresentationRuntime } from '../../dialogue-box/motion/dialogue-motion-runtime'
import {
  getDialoguePortraitVisualUIOverride,
  subscribeDialoguePortraitVisualUIOverride,
} from '../../dialogue-box/style/binding'
import { hasDialoguePortraitStaticFallback } from '../speaker-portrait'
import { portraitFrameStyle } from './portrait-style'
import { DialogueSpeakerPortraitImage } from './speaker-portrait-image'
import { useDialogueSpeakerPortraitRuntime } from './use-speaker-portrait'
import './dialogue-portrait.css'

const MOTION_TARGET = 'dialogue-portrait'

interface Props {
  application: QEVEngine
  controller: QEVDialogueBoxController
}

/** The speaker in a frame beside the text. Only a style document with a portrait element has one. */
export function UIDialoguePortrait({ application, controller }: Props) {
  const { portrait, preparedSurface, hidden } = useDialogueSpeakerPortraitRuntime(controller)
  const override = usePortraitOverride(application)
  const isMotionControlled = useDialoguePresentationRuntime(controller) !== null
  const motionRef = useFrameMotionRef(controller)

  const rect = resolveDialogueLayerRect(override?.layerRect, application.getUIViewport())
  if (!portrait || !override || !rect || rect.width <= 0 || rect.height <= 0) return null

  return (
    <div
      ref={isMotionControlled ? motionRef : undefined}
      className="dialogue-portrait-frame"
      data-testid="dialogue-portrait-smart-component"
      data-visual-ui-smart-component="dialogue-portrait"
      data-visible={isMotionControlled || !hidden}
      data-dialogue-motion-controlled={isMotionControlled ? '' : undefined}
      data-expression={portrait.expression || undefined}
      aria-hidden="true"
      style={portraitFrameStyle(override, rect)}
    >
      {hasDialoguePortraitStaticFallback(portrait) && (
        <DialogueSpeakerPortraitImage
          portrait={portrait}
          url={application.getSubSystem(QEVEngineSubSystem.AssetsServerSystem).getURL(portrait.uri)}
          appearance={override.appearance}
          preparedSurface={preparedSurface}
        />
      )}
    </div>
  )
}

function usePortraitOverride(engine: QEVEngine) {
  const subscribe = useCallback(
    (changed: () => void) => subscribeDialoguePortraitVisualUIOverride(engine, changed),
    [engine],
  )
  return useSyncExternalStore(subscribe, () => getDialoguePortraitVisualUIOverride(engine))
}

/** A frame that appears when the box has already entered, as for a speaker after narration, enters on its own. */
function useFrameMotionRef(controller: QEVDialogueBoxController): RefCallback<HTMLElement> {
  return useCallback(
    (frame) => {
      if (!frame) return
      const detach = controller.attachDialogueMotionElement(MOTION_TARGET, frame)
      if (controller.getDialoguePresentationSnapshot()?.phase === 'visible') {
        void controller.enterDialogueMotionTarget(MOTION_TARGET, frame)
      }
      return detach
    },
    [controller],
  )
}
