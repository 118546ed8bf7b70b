/*
 * Gives extension screens React hooks that follow the dialogue box. resolveDialogueSource first
 * checks that the engine has a usable dialogue sub-system; the bind functions then turn that
 * source into hooks. Both hooks listen to the same events and, through useReading, ask the
 * controller for its present state instead of using the event's payload.
 */
import { type EventSource, listenTo } from '@engine/base/event-emitter'
import type { DialogueControllerApi, DialogueEvents, DialogueLine } from '@engine/types/dialogue'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import type { VisualUISpeakerPortraitState } from '@engine/types/visual-ui-runtime'
import { useReading } from '../context/use-reading'

/** What the hooks need of the dialogue sub-system: its events say when to ask its controller again. */
interface DialogueSource extends EventSource<DialogueEvents> {
  readonly controller: Pick<DialogueControllerApi, 'getPresentedDialogueLine' | 'getSpeakerPortraitRenderSnapshot'>
  isDialogueHidden(): boolean
}

/**
 * One frozen object for all screens, so that each render gets the same reference and no screen can
 * change it for another.
 */
const EMPTY_DIALOGUE_SPEAKER_PORTRAIT_STATE: Readonly<VisualUISpeakerPortraitState> = Object.freeze({
  portrait: null,
  hidden: true,
  preparedSurface: null,
})

const PRESENTATION_EVENTS = ['line', 'hidden', 'speakerPortrait', 'presentation'] as const

/** Returns undefined for an engine without a working dialogue box. Screens then show the empty state. */
export function resolveDialogueSource(engine: Pick<QEVEngine, 'getSubSystem'>): DialogueSource | undefined {
  // Covers both an engine that throws when asked for the sub-system and one whose controller is
  // missing, since destructuring undefined throws.
  try {
    const dialogue = engine.getSubSystem(QEVEngineSubSystem.DialogueSystem)
    const { getPresentedDialogueLine, getSpeakerPortraitRenderSnapshot } = dialogue.controller
    const isUsable =
      typeof getPresentedDialogueLine === 'function' && typeof getSpeakerPortraitRenderSnapshot === 'function'
    return isUsable ? dialogue : undefined
  } catch {
    return undefined
  }
}

export function useEmptyDialogueSpeakerPortrait(): VisualUISpeakerPortraitState {
  return EMPTY_DIALOGUE_SPEAKER_PORTRAIT_STATE
}

export function bindDialogueLineHook(dialogue: DialogueSource): () => DialogueLine | null {
  const { controller } = dialogue
  return bindHook(dialogue, () => controller.getPresentedDialogueLine())
}

export function bindDialogueSpeakerPortraitHook(dialogue: DialogueSource): () => VisualUISpeakerPortraitState {
  // hidden comes after the spread, so the state of the box wins over a field of that name in the
  // snapshot.
  return bindHook(dialogue, () => ({
    ...dialogue.controller.getSpeakerPortraitRenderSnapshot(),
    hidden: dialogue.isDialogueHidden(),
  }))
}

function bindHook<Value>(dialogue: DialogueSource, read: () => Value): () => Value {
  function changes(listener: () => void): () => void {
    // Each event gets its own subscription, and the returned function removes them all together,
    // as useReading needs a single remover.
    const removers = PRESENTATION_EVENTS.map((event) => listenTo(dialogue, event, listener))
    return () => {
      for (const remove of removers) remove()
    }
  }
  // changes and read are created once per binding, not per render, so they keep their identity
  // from one render to the next.
  return () => useReading(changes, read)
}
