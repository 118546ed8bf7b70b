/*
 * Gives extensions the current line of dialogue, the box around it and the skip and auto modes.
 * Plain reads ask the engine at the time of the call, and each hook for a changing value pairs
 * such a read with the event that announces the change. Lines arrive by two ways, from the
 * dialogue controller and from the parameters of a style hook, and both leave in the same shape.
 */
import { listenTo } from '@engine/base/event-emitter'
import { getEngineActiveStyleTextSpeed } from '@engine/components/dialogue-box/style/injection'
import { addDialogueStyleHook, addDialogueTextAppearanceHook } from '@engine/components/dialogue-box/style/style-hooks'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import type { DialogueBoxSlotParams } from '@engine/types/slots'
import type { DialogueAPI, SDKDialogueLine } from '../../../sdk/api/dialogue'
import { bindDialogueSpeakerPortraitHook } from '../screens/dialogue-hooks'
import { type CharacterProvider, findCharacter } from './character'
import type { ContextEvents } from './events'
import { isPerformanceSegmentRunning } from './performance'
import { useReading } from './use-reading'

export function createDialogueAPI(
  engine: QEVEngine,
  events: ContextEvents,
  characters: CharacterProvider,
): DialogueAPI {
  const dialogue = engine.getSubSystem(QEVEngineSubSystem.DialogueSystem)
  const scripting = engine.getSubSystem(QEVEngineSubSystem.ScriptingSystem)

  function line(): SDKDialogueLine | null {
    const shown = dialogue.controller.getDialogueLine()
    if (!shown) return null
    const { characterId, speakerName } = shown
    // A speaker named "Guard" gets the id of the matching character, or "Guard" itself when none
    // matches. Without a name the result is null.
    const speakerId = () => (speakerName ? (findCharacter(characters, speakerName)?.id ?? speakerName) : null)
    return { ...shown, characterId: characterId || speakerId() }
  }

  return {
    line,
    useLine: () => useReading(events.source('dialogue:changed'), line),
    choice: () => null,
    useChoice: () => null,
    // During a performance segment the request is dropped, yet the promise resolves as usual.
    async hideBox() {
      if (!isPerformanceSegmentRunning(scripting)) await dialogue.hideDialogueIfNeeded()
    },
    showBox: () => dialogue.showDialogueIfNeeded(),
    getDefaultTextInterval: () => getEngineActiveStyleTextSpeed(engine),
    useStyle: (hook) => addDialogueStyleHook(engine, (params, style) => hook(toLine(params), style)),
    useTextAppearance: (hook) =>
      addDialogueTextAppearanceHook(engine, (params, appearance) => hook(toLine(params), appearance)),
    // The mode is read at the call, so a toggle also reverses a change made elsewhere.
    toggleSkipMode: () => scripting.setSkipMode(!scripting.isInSkipMode()),
    toggleAutoMode: () => scripting.setAutoMode(!scripting.isInAutoMode()),
    setSkipMode: (on) => scripting.setSkipMode(on),
    setAutoMode: (on) => scripting.setAutoMode(on),
    useSkipMode: () =>
      useReading(
        (listener) => listenTo(scripting, 'skipMode', listener),
        () => scripting.isInSkipMode(),
      ),
    useAutoMode: () =>
      useReading(
        (listener) => listenTo(scripting, 'autoMode', listener),
        () => scripting.isInAutoMode(),
      ),
    useSpeakerPortrait: bindDialogueSpeakerPortraitHook(dialogue),
  }
}

/**
 * Unlike `line`, this does not look up a missing id by name: it stays null even when a speaker is
 * named.
 */
function toLine({ characterId, name, text }: DialogueBoxSlotParams): SDKDialogueLine {
  return { characterId: characterId || null, speakerName: name ?? '', text: text ?? '' }
}
