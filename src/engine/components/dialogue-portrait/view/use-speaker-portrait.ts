import { useStore } from '@engine/base/reactive-store'
import type { SpeakerPortraitRenderSnapshot } from '@engine/types/dialogue'
import { useCallback, useSyncExternalStore } from 'react'
import type { QEVDialogueBoxController } from '../../dialogue-box/dialogue-box-controller'

/** The speaker's portrait as the box has it, for the box's own frame and for screens that draw it themselves. */
export function useDialogueSpeakerPortraitRuntime(
  controller: QEVDialogueBoxController,
): SpeakerPortraitRenderSnapshot & { hidden: boolean } {
  const subscribe = useCallback((changed: () => void) => controller.listen('speakerPortrait', changed), [controller])
  const snapshot = useSyncExternalStore(subscribe, () => controller.getSpeakerPortraitRenderSnapshot())
  return { ...snapshot, hidden: useStore(controller.store, (state) => state.hidden) }
}
