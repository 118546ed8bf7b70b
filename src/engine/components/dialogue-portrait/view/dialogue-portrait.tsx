/*
 * Draws the speaker's portrait in the frame that the style document places beside the dialogue
 * text. The portrait and its prepared surface come from the controller, while the rectangle and
 * appearance come from the style override; without a usable rectangle nothing is rendered. Still
 * pictures are drawn directly, and live ones go through a component that is imported on demand.
 * The last live portrait is kept mounted but hidden when the speaker has none. When motion
 * controls the box, the frame registers itself as a motion target of its own.
 */
import { createLogger } from '@engine/base/log'
import { hasDialoguePortraitStaticFallback } from '@engine/content/portrait/speaker-portrait'
import type { DialogueSpeakerPortrait } from '@engine/types/dialogue'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import { fetchedComponent } from '@engine/ui/components/fetched-component'
import { portraitFrameStyle } from '@engine/ui/components/speaker-portrait/portrait-style'
import { DialogueSpeakerPortraitImage } from '@engine/ui/components/speaker-portrait/speaker-portrait-image'
import { resolveDialogueLayerRect } from '@engine/ui/text/paint/layer-geometry'
import { type RefCallback, useCallback, useState, useSyncExternalStore } from 'react'
import type { QEVDialogueBoxController } from '../../dialogue-box/dialogue-box-controller'
import { useDialoguePresentationRuntime } from '../../dialogue-box/motion/dialogue-motion-runtime'
import {
  getDialoguePortraitVisualUIOverride,
  subscribeDialoguePortraitVisualUIOverride,
} from '../../dialogue-box/style/binding'
import type { DynamicSpeakerPortraitProps } from '../live/dialogue-dynamic-speaker-portrait'
import { useDialogueSpeakerPortraitRuntime } from './use-speaker-portrait'
import '@engine/ui/components/speaker-portrait/speaker-portrait.css'

const log = createLogger('[对白头像]')

const MOTION_TARGET = 'dialogue-portrait'

const LivePortrait = fetchedComponent<DynamicSpeakerPortraitProps>(
  async () => (await import('../live/dialogue-dynamic-speaker-portrait')).DialogueDynamicSpeakerPortrait,
  {
    // Draws nothing of its own: a speaker with a still picture gets that, and one without gets an
    // empty frame.
    Component: ({ fallback }) => fallback,
    onFailure: (error) => log.warn('动态模型加载失败，保留已有头像', error),
  },
)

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

  const isLive = !!(portrait?.differential ?? portrait?.spine ?? portrait?.live2d)
  // Like the hooks above, this must stay ahead of the early return below, since React needs the
  // same hooks in the same order on every render.
  const keptLivePortrait = useKeptPortrait(isLive ? portrait : null, controller)

  const rect = resolveDialogueLayerRect(override?.layerRect, application.getUIViewport())
  // A kept live portrait is reason enough to go on during narration: returning null here would
  // unmount it along with its renderer.
  if (!(portrait ?? keptLivePortrait) || !override || !rect || rect.width <= 0 || rect.height <= 0) return null

  const still = portrait && hasDialoguePortraitStaticFallback(portrait) && (
    <DialogueSpeakerPortraitImage
      portrait={portrait}
      url={application.getSubSystem(QEVEngineSubSystem.AssetsServerSystem).getURL(portrait.uri)}
      appearance={override.appearance}
      preparedSurface={preparedSurface}
    />
  )
  // Passed on just for a live portrait. A still one is rendered next to the hidden live layer, and
  // would otherwise be drawn twice.
  const fallback = isLive && still

  // Without a portrait the frame gets `display: none` and loses its ref, but stays mounted. The
  // next speaker therefore attaches the ref anew, which is what lets the frame enter again. While
  // motion controls the frame, `data-visible` disregards `hidden`.
  return (
    <div
      ref={isMotionControlled && portrait ? motionRef : undefined}
      className="dialogue-portrait-frame"
      data-testid="dialogue-portrait-smart-component"
      data-visual-ui-smart-component="dialogue-portrait"
      data-visible={!!portrait && (isMotionControlled || !hidden)}
      data-dialogue-motion-controlled={isMotionControlled ? '' : undefined}
      data-expression={portrait?.expression || undefined}
      aria-hidden="true"
      style={{ ...portraitFrameStyle(override, rect), display: portrait ? undefined : 'none' }}
    >
      {keptLivePortrait && (
        <div style={{ display: isLive ? 'contents' : 'none' }}>
          <LivePortrait
            application={application}
            portrait={keptLivePortrait}
            appearance={override.appearance}
            active={isLive && !hidden}
            fallback={fallback}
          />
        </div>
      )}
      {!isLive && still}
    </div>
  )
}

/** The last live portrait stays mounted behind narration and still pictures, so its renderer is not built again. */
function useKeptPortrait(live: DialogueSpeakerPortrait | null, controller: QEVDialogueBoxController) {
  const [kept, keep] = useState({ live, controller })
  // Setting state during render makes React render again at once, before the children. The
  // comparison by identity ends that loop, so `live` must remain the same object between changes,
  // as the snapshot's portrait does.
  if (live && (live !== kept.live || controller !== kept.controller)) keep({ live, controller })
  // With speakers Ann (live), then narration, then a still picture, this returns Ann's portrait
  // all along. A portrait kept under another controller is not carried over.
  return live ?? (kept.controller === controller ? kept.live : null)
}

function usePortraitOverride(engine: QEVEngine) {
  // Kept stable per engine, because `useSyncExternalStore` subscribes again whenever it receives a
  // new function.
  const subscribe = useCallback(
    (changed: () => void) => subscribeDialoguePortraitVisualUIOverride(engine, changed),
    [engine],
  )
  return useSyncExternalStore(subscribe, () => getDialoguePortraitVisualUIOverride(engine))
}

/** A frame that appears when the box has already entered, as for a speaker after narration, enters on its own. */
function useFrameMotionRef(controller: QEVDialogueBoxController): RefCallback<HTMLElement> {
  // A new callback on every render would make React detach and attach the frame each time, and
  // with the box already visible each attachment would start the entrance again.
  return useCallback(
    (frame) => {
      if (!frame) return
      const detach = controller.attachDialogueMotionElement(MOTION_TARGET, frame)
      // In other phases the frame is just attached, and no entrance of its own is started here.
      if (controller.getDialoguePresentationSnapshot()?.phase === 'visible') {
        void controller.enterDialogueMotionTarget(MOTION_TARGET, frame)
      }
      // React runs this when the ref is detached, so the target is released both on unmount and
      // when the portrait goes away.
      return detach
    },
    [controller],
  )
}
