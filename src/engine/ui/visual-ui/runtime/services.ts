import { presentMembers } from '@engine/content/members'
import type { VisualUIAction, VisualUIProps } from '@engine/types/visual-ui'
import type { VisualUIGridMode, VisualUIHost, VisualUIRuntimeServices } from '@engine/types/visual-ui-runtime'
import { useCallback } from 'react'
import { runVisualUIAction } from './actions'
import {
  LOAD_FAILED,
  loadFromSlotWithConfirmation,
  noticingFailure,
  saveToSlotWithConfirmation,
} from './archive-operations'
import { confirmVisualUIAction } from './confirmation'
import { log } from './log'
import { runVisualUIToolbarAction } from './toolbar-actions'
import { useDataList } from './use-data-list'
import { useLanguageBinding } from './use-language-binding'
import { useResolvedText } from './use-resolved-text'

/**
 * The services of one screen. They hold no state, and every member may be called without its object.
 * Where a widget offers a control only if the host can serve it, the member is absent when the host cannot.
 */
export function createRuntimeVisualUIServices(
  host: VisualUIHost,
  gridMode: VisualUIGridMode,
  invocationProps: VisualUIProps = {},
): VisualUIRuntimeServices {
  const { archive, dialogue, history } = host
  const useMuted = host.useMuted?.bind(host) ?? (() => false)

  async function dispatchAsync(action: VisualUIAction | undefined): Promise<void> {
    if (action) await runVisualUIAction(action, host)
  }

  return presentMembers<VisualUIRuntimeServices>({
    mode: 'runtime',
    invocationProps,
    gridMode,

    useArchiveSlots: () => host.useArchiveSlots(),
    useGalleryOrder: host.useGalleryOrder?.bind(host),
    useConfigValue: (key) => (key === 'fullscreen' ? useFullscreenValue(host) : host.useEngineConfigValue(key)),
    useLanguageBinding: (bindKey) => useLanguageBinding(host, bindKey),
    useResolvedText: (text) => useResolvedText(host, text),
    useDataList: (source) => useDataList(host, source),
    useHistoryEntries: () => history.useEntries(),
    useDialogueLine: () => dialogue.useLine(),
    useDialogueSpeakerPortrait: () => dialogue.useSpeakerPortrait(),
    useToolbarModes: () => ({ skip: dialogue.useSkipMode(), auto: dialogue.useAutoMode(), muted: useMuted() }),

    getVariable: (name) => host.getVariable(name),
    setVariable: (name, value) => host.setVariable?.(name, value),
    subscribeVariables: (listener) => host.subscribeVariables(listener),
    closeSelf: () => host.closeSelf(),
    resolveAssetUrl: (reference) => host.resolveAssetUrl(reference),
    resolveGalleryThumbnailUrl: host.resolveGalleryThumbnailUrl?.bind(host),
    loadCustomTemplateKinds: host.loadCustomTemplateKinds?.bind(host),
    canFullscreen: host.canFullscreen?.bind(host),
    mountGalleryScene: host.mountGalleryScene?.bind(host),
    replayFragment: async (fragmentId, chapterId) => host.replayFragment?.(fragmentId, chapterId),

    replayHistoryVoice: (voiceUri) => history.replayVoice(voiceUri),
    playSound: (url, id) => host.playSound?.(url, id),
    pauseSound: (id) => host.pauseSound?.(id),
    resumeSound: (id) => host.resumeSound?.(id),
    stopSound: (id) => host.stopSound?.(id),
    suspendBackgroundMusic: () => host.suspendBackgroundMusic?.() ?? (() => {}),

    dispatchAsync,
    dispatch(action) {
      dispatchAsync(action).catch((error) => log.error(`动作执行失败 type=${String(action?.type)}`, error))
    },
    confirm: (request) => confirmVisualUIAction(host, request),
    triggerToolbarAction: (action) => runVisualUIToolbarAction(action, host),

    saveToSlot: (slot, confirmOverwrite) => saveToSlotWithConfirmation(host, slot, confirmOverwrite),
    // The screen that asked may have closed by then.
    loadFromSlot: (slot) =>
      noticingFailure(LOAD_FAILED, () =>
        loadFromSlotWithConfirmation(host, slot, invocationProps.source === 'title' ? 'title' : 'game'),
      ),
    deleteSlot: archive.delete?.bind(archive),
    clearSlots: archive.clear?.bind(archive),
    moveSlot: archive.move?.bind(archive),
  })
}

function useFullscreenValue(host: VisualUIHost): [unknown, (value: unknown) => void] {
  const [isFullscreen, setFullscreen] = host.useFullscreen()
  return [isFullscreen, useCallback((value) => setFullscreen(Boolean(value)), [setFullscreen])]
}
