import { unlessFailing } from '@engine/base/errors'
import { listenTo } from '@engine/base/event-emitter'
import { importChecked } from '@engine/base/late-code'
import { getRuntimeGameLanguages, getRuntimeVoiceLanguages } from '@engine/i18n/runtime-languages'
import { logFailure } from '@engine/scripting/operations/failures'
import { type QEVEngine, QEVEngineAdapters, QEVEngineSubSystem } from '@engine/types/engine'
import { EXTENSION_BLOCK_HOST_KEY, type UIExtensionHostApi } from '@engine/types/extension'
import { QEVSoundType } from '@engine/types/kinds'
import type { SoundSystemApi } from '@engine/types/sound'
import type { SystemSlotBinding } from '@engine/types/system-slots'
import { I18N_VARIABLE_NAME, I18N_VOICE_VARIABLE_NAME } from '@engine/types/variables'
import type { VisualUIProps } from '@engine/types/visual-ui'
import type { VisualUIGridMode, VisualUIHost, VisualUIRuntimeServices } from '@engine/types/visual-ui-runtime'
import { makeVisualUIBinding } from '@engine/ui/visual-ui/document/names'
import { log } from '@engine/ui/visual-ui/runtime/log'
import { createRuntimeVisualUIServices } from '@engine/ui/visual-ui/runtime/services'
import { type SharedSDKContext, scopeExtensionContext } from '../context/scope'
import { useReading } from '../context/use-reading'
import { EXTENSION_ASSET_PREFIX, resolveVisualUIAssetReference } from '../services/asset-reference'
import {
  bindDialogueLineHook,
  bindDialogueSpeakerPortraitHook,
  resolveDialogueSource,
  useEmptyDialogueSpeakerPortrait,
} from './dialogue-hooks'
import { useGalleryOrder } from './gallery-order'
import { replayGalleryFragment } from './gallery-replay'
import type { UIExtensionHostOptions } from './host-options'

/** Faster than ordinary skipping, because the player only waits for the choice. */
const SKIP_TO_CHOICE_INTERVAL_MS = 20

type Screens = Pick<UIExtensionHostApi, 'open'>

/** What sets one document's services apart from another's. */
interface ScreenSetting {
  /** Absent for what is no screen of its own. */
  binding?: SystemSlotBinding
  props?: VisualUIProps
  gridMode?: VisualUIGridMode
  modal?: boolean
  /** Aborts when the document starts to close. */
  lifetime?: AbortSignal
  close(): Promise<void>
}

export function createVisualUIServices(
  screens: Screens,
  options: UIExtensionHostOptions,
  screen: ScreenSetting,
): VisualUIRuntimeServices {
  const host = createVisualUIHost(screens, options, screen)
  return createRuntimeVisualUIServices(host, screen.gridMode ?? 'load', screen.props)
}

/** For the elements that a dialogue or paragraph style draws beside the text. Closing hides what they are part of. */
export function createEmbeddedVisualUIServices(
  screens: Screens,
  options: UIExtensionHostOptions,
  kind: 'dialogue' | 'paragraph',
): VisualUIRuntimeServices {
  const close =
    kind === 'dialogue' ? () => options.contextProvider().dialogue.hideBox() : () => hideParagraph(options.engine)
  return createVisualUIServices(screens, options, { close })
}

async function hideParagraph(engine: QEVEngine): Promise<void> {
  try {
    if (engine.getSubSystem(QEVEngineSubSystem.ScriptingSystem).isPerformanceInputLocked()) return
    await engine.getSubSystem(QEVEngineSubSystem.ParagraphSystem).hideParagraphIfNeeded()
  } catch (error) {
    log.warn('当前运行环境无法隐藏段落附加层', error)
  }
}

function createVisualUIHost(screens: Screens, options: UIExtensionHostOptions, screen: ScreenSetting): VisualUIHost {
  const { engine, fragmentFlowHost } = options
  const context = options.contextProvider()
  const assets = engine.getSubSystem(QEVEngineSubSystem.AssetsServerSystem)
  const collection = (extensionId: string, alias: string) =>
    scopeExtensionContext(context, extensionId).database.collection(alias)
  return {
    closeSelf: screen.close,
    returnToTitle: () => engine.getSubSystem(QEVEngineSubSystem.ScriptingSystem).restart(true),
    isSystemSlotOpened: (slot) => engine.getInternalSystemSlotHost().isOpened(slot),
    ownSystemSlot: () => screen.binding && engine.getInternalSystemSlotHost().slotOfOpened(screen.binding),
    openVisualUI: (name) => screens.open(makeVisualUIBinding(name), {}, {}, screen.modal),
    invokeSlot: (slot, payload, invokeOptions) => context.system.invoke(slot, payload, invokeOptions),
    // The adapter lets only web addresses out.
    openExternalUrl: async (url) => engine.getAdapter(QEVEngineAdapters.ExternalUrl)?.openExternal(url),
    exit: () => context.game.exit(),
    async callExtensionMethod(target, params) {
      const methods = engine.getExtension(EXTENSION_BLOCK_HOST_KEY)
      if (!methods) return log.warn(`extension-block-host 未注册,无法调用扩展方法 "${target}"`)
      await methods.run(target, params, 'run')
    },
    resetConfig: () => context.config.reset(),
    useEngineConfigValue: (key) => context.config.useValue(key),
    useFullscreen: () => context.game.window.useFullscreen(),
    canFullscreen: () => context.game.window.canFullscreen(),
    archive: context.archive,
    useArchiveSlots: () => context.archive.useSlots(),
    readDatabaseList: async (extensionId, alias) => collection(extensionId, alias).find(),
    // A table that cannot be had is reported by the read. Throwing here too would take the whole screen down.
    subscribeDatabaseList: (extensionId, alias, listener) =>
      unlessFailing(() => collection(extensionId, alias).watch(listener)) ?? (() => {}),
    dialogue: dialogueMembers(engine, context),
    history: {
      useEntries: () => context.history.useSnapshot().entries,
      replayVoice: (voiceUri) => context.history.replayVoice(voiceUri),
    },
    ...variableMembers(engine, context),
    ...soundMembers(engine, context),

    useGalleryOrder,
    async loadCustomTemplateKinds(themeIds) {
      const { loadCustomTemplateKinds } = await importChecked(() => import('@engine/themes/apply/custom-templates'))
      return loadCustomTemplateKinds(themeIds)
    },
    mountGalleryScene: (container, layers, sceneOptions) => context.sceneRender.mount(container, layers, sceneOptions),
    replayFragment: (fragmentId, chapterId) =>
      replayGalleryFragment(engine, fragmentFlowHost, { fragmentId, chapterId, signal: screen.lifetime }),
    resolveAssetUrl: (reference) => resolveVisualUIAssetUrl(options, context, reference),
    isForeignAddress: (text) => assets.isForeignAddress(text),
    resolveGalleryThumbnailUrl: (reference) =>
      reference.startsWith(EXTENSION_ASSET_PREFIX)
        ? undefined
        : unlessFailing(() => assets.getGalleryThumbnailURL(reference)),
  }
}

function variableMembers(engine: QEVEngine, context: SharedSDKContext) {
  const variables = engine.getSubSystem(QEVEngineSubSystem.VariableSystem)
  return {
    getVariable: (name) => context.variables.get(name),
    setVariable: (name, value) => context.variables.set(name, value),
    // The context's event does not say which variable changed.
    subscribeVariables: (listener) => variables.onChange(({ key }) => listener(key)),
    setGameLanguage(locale) {
      variables.setSystemValue(I18N_VARIABLE_NAME, locale)
      engine
        .getSubSystem(QEVEngineSubSystem.DialogueSystem)
        .controller.refreshVisibleVariableProjection([I18N_VARIABLE_NAME])
    },
    setVoiceLanguage: (locale) => variables.setSystemValue(I18N_VOICE_VARIABLE_NAME, locale),
    getGameLanguages: () => getRuntimeGameLanguages(engine),
    getVoiceLanguages: () => getRuntimeVoiceLanguages(engine),
  } satisfies Partial<VisualUIHost>
}

function soundMembers(engine: QEVEngine, context: SharedSDKContext) {
  const sound = engine.getSubSystem(QEVEngineSubSystem.SoundSystem)
  return {
    useMuted: () => useMuted(sound),
    toggleMute: () => sound.muteAll(!sound.isMuted()),
    playSound: (url, id) =>
      logFailure('[visual-ui] playSound 失败:', () => context.sound.play(url, { id, loop: false })),
    pauseSound: (id) => logFailure('[visual-ui] pauseSound 失败:', () => context.sound.pause(id)),
    resumeSound: (id) => logFailure('[visual-ui] resumeSound 失败:', () => context.sound.resume(id)),
    stopSound: (id) => logFailure('[visual-ui] stopSound 失败:', () => context.sound.stop(id)),
    suspendBackgroundMusic: () => sound.suspendSoundType(QEVSoundType.BGM),
  } satisfies Partial<VisualUIHost>
}

function useMuted(sound: SoundSystemApi): boolean {
  return useReading(
    (listener) => listenTo(sound, 'global-mute-changed', listener),
    () => sound.isMuted(),
  )
}

function dialogueMembers(engine: QEVEngine, { dialogue }: SharedSDKContext): VisualUIHost['dialogue'] {
  const source = resolveDialogueSource(engine)
  const { useSkipMode, useAutoMode, toggleSkipMode, toggleAutoMode, setSkipMode, setAutoMode } = dialogue
  return {
    useSkipMode,
    useAutoMode,
    toggleSkipMode,
    toggleAutoMode,
    setSkipMode,
    setAutoMode,
    skipToNextChoice: () =>
      engine.getSubSystem(QEVEngineSubSystem.ScriptingSystem).setSkipMode(true, SKIP_TO_CHOICE_INTERVAL_MS),
    hideBox: () => void logFailure('[visual-ui] hideBox 失败:', () => dialogue.hideBox()),
    useLine: source ? bindDialogueLineHook(source) : dialogue.useLine,
    useSpeakerPortrait: source ? bindDialogueSpeakerPortraitHook(source) : useEmptyDialogueSpeakerPortrait,
  }
}

/** Never throws: an unusable extension asset gives "", and any other reference stands for itself. */
export function resolveVisualUIAssetUrl(
  { engine, resolveRecord, forceLoad }: UIExtensionHostOptions,
  context: SharedSDKContext,
  reference: string,
): string {
  function extensionAssetUrl(extensionId: string, resourcePath: string): string {
    const record = resolveRecord(extensionId)
    if (!record || !(record.enabled || forceLoad)) return ''
    const encodedPath = resourcePath.split('/').map(encodeURIComponent).join('/')
    return scopeExtensionContext(context, extensionId).extensionResource.url(encodedPath)
  }
  return resolveVisualUIAssetReference(
    reference,
    (path) => unlessFailing(() => engine.getSubSystem(QEVEngineSubSystem.AssetsServerSystem).getURL(path)) || path,
    (extensionId, resourcePath) => unlessFailing(() => extensionAssetUrl(extensionId, resourcePath)) ?? '',
  )
}
