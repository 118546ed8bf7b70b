import { NanoEvent } from '@engine/base/nano-event'
import { type Draft, ReactiveStore, useStore } from '@engine/base/reactive-store'
import { readRecord } from '@engine/content/read'
import { INTERNAL_SYSTEM_SLOT } from '@engine/types/system-slots'
import { I18N_VARIABLE_NAME, I18N_VOICE_VARIABLE_NAME } from '@engine/types/variables'
import type { VisualUIHost, VisualUISpeakerPortraitState } from '@engine/types/visual-ui-runtime'
import { vi } from 'vitest'

interface FakeHostOptions {
  variables?: Record<string, unknown>
  settings?: Record<string, unknown>
  /** What the message box reports to every confirmation. Without it, the box is dismissed. */
  answer?: unknown
}

const NONE: readonly never[] = []
const NO_PORTRAIT: VisualUISpeakerPortraitState = { portrait: null, preparedSurface: null, hidden: false }

/**
 * A host without an engine, to put under `createRuntimeVisualUIServices`. Variables, settings, languages and modes
 * work and notify; every command is a spy. Spread the result to replace a member.
 */
export function createFakeVisualUIHost({ variables = {}, settings = {}, answer }: FakeHostOptions = {}) {
  const values = new Map(Object.entries(variables))
  const events = new NanoEvent<{ variable: [name: string] }>()
  const store = new ReactiveStore({ settings, fullscreen: false, muted: false, skip: false, auto: false })
  const change = (recipe: (state: Draft<typeof store.state>) => unknown) => store.update((state) => void recipe(state))
  const setVariable = (name: string, value: unknown) => {
    values.set(name, value)
    events.emit('variable', name)
  }
  const done = () => vi.fn(async (..._: unknown[]) => {})
  const setFullscreen = (on: boolean) => change((state) => (state.fullscreen = on))

  return {
    closeSelf: done(),
    returnToTitle: done(),
    isSystemSlotOpened: vi.fn<VisualUIHost['isSystemSlotOpened']>(() => false),
    ownSystemSlot: vi.fn<VisualUIHost['ownSystemSlot']>(),
    openVisualUI: done(),
    invokeSlot: vi.fn<VisualUIHost['invokeSlot']>(async (slot, payload) => {
      const { onResolve } = readRecord(payload)
      if (slot === INTERNAL_SYSTEM_SLOT.Message && answer !== undefined && typeof onResolve === 'function')
        onResolve(answer)
    }),
    openExternalUrl: done(),
    exit: vi.fn(),
    callExtensionMethod: done(),
    resetConfig: done(),
    archive: {
      list: vi.fn<VisualUIHost['archive']['list']>(async () => NONE),
      save: vi.fn<VisualUIHost['archive']['save']>(async () => true),
      load: done(),
      delete: done(),
      clear: done(),
      move: vi.fn(async () => true),
      quickSave: done(),
      quickLoad: vi.fn(async () => true),
    },
    useArchiveSlots: () => NONE,
    useEngineConfigValue: (key) => [
      useStore(store, (state) => state.settings[key]),
      (value) => change((state) => (state.settings[key] = value)),
    ],
    useFullscreen: () => [useStore(store, (state) => state.fullscreen), setFullscreen],
    useMuted: () => useStore(store, (state) => state.muted),
    toggleMute: vi.fn(() => change((state) => (state.muted = !state.muted))),

    getVariable: (name) => values.get(name),
    setVariable: vi.fn(setVariable),
    subscribeVariables: vi.fn<VisualUIHost['subscribeVariables']>((listener) => events.on('variable', listener)),
    setGameLanguage: vi.fn((locale: string) => setVariable(I18N_VARIABLE_NAME, locale)),
    setVoiceLanguage: vi.fn((locale: string) => setVariable(I18N_VOICE_VARIABLE_NAME, locale)),
    getGameLanguages: vi.fn<VisualUIHost['getGameLanguages']>(() => NONE),
    getVoiceLanguages: vi.fn<VisualUIHost['getVoiceLanguages']>(() => NONE),
    readDatabaseList: vi.fn<VisualUIHost['readDatabaseList']>(async () => NONE),
    subscribeDatabaseList: vi.fn<VisualUIHost['subscribeDatabaseList']>(() => () => {}),

    resolveAssetUrl: (reference) => reference,
    isForeignAddress: (text) => text.startsWith('https:'),
    async loadCustomTemplateKinds(themeIds) {
      const { loadCustomTemplateKinds } = await import('@engine/themes/apply/custom-templates')
      return loadCustomTemplateKinds(themeIds)
    },
    playSound: done(),
    pauseSound: done(),
    resumeSound: done(),
    stopSound: done(),
    dialogue: {
      useSkipMode: () => useStore(store, (state) => state.skip),
      useAutoMode: () => useStore(store, (state) => state.auto),
      toggleSkipMode: vi.fn(() => change((state) => (state.skip = !state.skip))),
      toggleAutoMode: vi.fn(() => change((state) => (state.auto = !state.auto))),
      setSkipMode: vi.fn((on: boolean) => change((state) => (state.skip = on))),
      setAutoMode: vi.fn((on: boolean) => change((state) => (state.auto = on))),
      skipToNextChoice: vi.fn(),
      hideBox: vi.fn(),
      useLine: () => null,
      useSpeakerPortrait: () => NO_PORTRAIT,
    },
    history: { useEntries: () => NONE, replayVoice: done() },

    /** The player's settings and the modes as they are now. */
    readState: () => store.state,
  } satisfies VisualUIHost & { readState: unknown }
}
