/*
 * Builds an engine in which the systems around a line of text are small fakes, while the history
 * is real. The fakes write to the maps, sets and lists of `stage` and to `box`, and the test reads
 * the same objects or fills them beforehand. File access goes through `load`, so a file's name
 * decides whether an operation succeeds, fails or waits.
 */
import { QEVHistorySystem } from '@engine/application/history/history-system'
import { createDeferred } from '@engine/base/deferred'
import type { CharacterSystemApi } from '@engine/types/character'
import type { DialogueControllerApi, DialogueSpeakerPortrait, DialogueSystemApi } from '@engine/types/dialogue'
import { QEVEngineSubSystem } from '@engine/types/engine'
import type { ParagraphShowData } from '@engine/types/paragraph'
import { DEFAULT_PLAYER_SETTINGS, type PlayerSettings } from '@engine/types/settings'
import type { SoundPlayCallback } from '@engine/types/sound'
import { fake } from '../fakes/fake'
import { createTestEngine } from '../test-engine'

/**
 * Stand-ins for all that a line of text acts on, which keep the state that a player would see. Files fail by their
 * names: "broken…" is rejected, "blank…" does not decode, and "slow…" waits for `finishLoading`.
 */
export function createLineStage() {
  // One promise serves all slow files. After `finishLoading` has been called, later "slow" files
  // no longer wait.
  const { promise: slowFiles, resolve: finishLoading } = createDeferred()
  async function load(uri = '') {
    if (uri.startsWith('slow')) await slowFiles
    if (uri.startsWith('broken')) throw new Error(`cannot load ${uri}`)
  }

  const stage = {
    settings: { ...DEFAULT_PLAYER_SETTINGS } satisfies PlayerSettings,
    variables: new Map<string, unknown>(),
    readBefore: new Set<string>(),
    readNow: new Set<string>(),
    visible: new Map<string | undefined, boolean>(),
    faces: new Map<string, string | undefined>(),
    /** Expressions that were prepared, and neither committed nor discarded. */
    held: new Set<object>(),
    lines: [] as Parameters<DialogueSystemApi['dialogue']>[],
    pages: [] as ParagraphShowData[],
    /** By file, for as long as they play. */
    voices: new Map<string | undefined, SoundPlayCallback | undefined>(),
    styles: [] as (string | undefined)[],
    finishLoading,
  }
  // Returned as one object, so a test can assign to its fields and the fakes see it. `deferred` is
  // undefined until a seek defers a portrait; null means that the removal of the portrait was
  // deferred.
  const box: {
    portrait: DialogueSpeakerPortrait | null
    deferred?: DialogueSpeakerPortrait | null
    voiceId: string
    customMotion: boolean
    closing: Promise<void>
  } = { portrait: null, voiceId: '', customMotion: false, closing: Promise.resolve() }
  // Sounds are played and stopped by id, but `voices` is keyed by file. This map leads from one to
  // the other.
  const tracks = new Map<string, string | undefined>()

  const controller = fake<DialogueControllerApi>({
    isCustomDialogueMotionEnabled: () => box.customMotion,
    async prepareSpeakerPortrait(portrait) {
      await load(portrait?.uri)
      // With no portrait the optional chain gives undefined, so `decoded` is true: removing a
      // portrait counts as a success.
      const decoded = !portrait?.uri.startsWith('blank')
      return { generation: 0, portrait, key: null, uri: null, url: null, image: null, surface: null, decoded }
    },
    commitPreparedSpeakerPortrait({ portrait }) {
      box.portrait = portrait
      return true
    },
    setSpeakerPortrait(portrait) {
      box.portrait = portrait
    },
    getSpeakerPortrait: () => box.portrait,
    deferSpeakerPortraitForSeek(portrait) {
      box.deferred = portrait
    },
    getDeferredSpeakerPortrait: () => box.deferred,
  })

  const characters = fake<CharacterSystemApi>({
    async changeCharacterExpression({ id, uri }) {
      // Loading comes first, so a broken file rejects before the face is changed, and a slow one
      // leaves the old face until it has loaded.
      await load(uri)
      stage.faces.set(id, uri)
      return true
    },
    async prepareCharacterExpression(data) {
      await load(data.uri)
      // The set holds this very object, so commit and discard must be given the same object back,
      // not a copy.
      const prepared = { id: data.id, data }
      stage.held.add(prepared)
      return prepared
    },
    commitCharacterExpression(prepared) {
      stage.faces.set(prepared.id, prepared.data.uri)
      // True only if the expression was still held. A second commit, or one after a discard,
      // returns false.
      return stage.held.delete(prepared)
    },
    discardPreparedCharacterExpression: (prepared) => void stage.held.delete(prepared),
    // `Map.set` returns the map, so this stores the value and then gives true, even when the
    // character is being hidden.
    setCharacterVisibility: ({ id, visible }) => stage.visible.set(id, visible).has(id),
    getCharacterVisibility: (id) => stage.visible.get(id),
  })

  const { engine, scripting } = createTestEngine({
    parts: {
      HistorySystem: (owner) => new QEVHistorySystem(owner),
      CharacterSystem: () => characters,
      // Looked up at each call, so a setting changed in the middle of a test takes effect at once.
      ConfigSystem: () => fake({ getOption: (key) => stage.settings[key] }),
      VariableSystem: () => fake({ getValue: (name) => stage.variables.get(name) }),
      ContentReadSystem: () =>
        fake({
          isContentReadBefore: (id) => stage.readBefore.has(id),
          setContentRead: (id) => void stage.readNow.add(id),
        }),
      ParagraphSystem: () => fake({ paragraph: async (page) => void stage.pages.push(page) }),
      DialogueSystem: () =>
        fake({
          controller,
          dialogue: async (...request) => void stage.lines.push(request),
          destroyDialogue: () => box.closing,
          async applyCharacterDialogueStyle(_, characterId) {
            await load(characterId)
            stage.styles.push(characterId)
          },
          getPlayingVoiceId: () => box.voiceId,
          setPlayingVoiceId(id) {
            box.voiceId = id
          },
        }),
      SoundSystem: () =>
        fake({
          // Only notes the file. A broken one fails later, in `play`.
          loadTrack: ({ id, uri }) => void tracks.set(id, uri),
          hasLoaded: (_, id) => tracks.has(id),
          stop: (_, id) => void stage.voices.delete(tracks.get(id)),
          async play(_, id, _fade, report) {
            // Noted before the load, so a voice is listed while its slow file is still pending.
            // The stored callback lets the test report to the line as the sound system would.
            stage.voices.set(tracks.get(id), report)
            await load(tracks.get(id))
          },
        }),
    },
  })
  const history = engine.getSubSystem(QEVEngineSubSystem.HistorySystem).getHistoryData()
  // The spread copies references. Change the returned maps, lists and settings in place: assigning
  // a new object to `settings` would not reach the fakes, which read from `stage`.
  return { ...stage, engine, scripting, box, history }
}
