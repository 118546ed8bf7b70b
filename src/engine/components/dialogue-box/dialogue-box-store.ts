/*
 * Keeps the state of the dialogue box that the view draws: status, content, place, size, style and
 * the playing voice. The methods only change state and emit no dialogue events, so a change that
 * listeners must hear of has to go through the controller.
 */
import { castDraft, ReactiveStore } from '@engine/base/reactive-store'
import type { DialogueBoxState, DialogueSpeakerPortrait } from '@engine/types/dialogue'
import { ContentUIStatus } from '@engine/types/kinds'
import type { DialogueBoxV2Config } from '@engine/types/slot-styles'
import { ParseMode } from '@engine/types/text-reveal'
import { dialogueContentParser } from '@engine/ui/text/markup'

/**
 * Just what clearContent wipes; status, visibility, place, size, style and the playing voice
 * outlast it.
 */
const NO_CONTENT = { text: '', characterId: '', name: '', speakerPortrait: null, speed: 0 } as const

const INITIAL_DIALOGUE_BOX_STATE: Readonly<DialogueBoxState> = {
  ...NO_CONTENT,
  status: ContentUIStatus.Destroyed,
  hidden: true,
  pos: { x: 0, y: 0 },
  size: { width: 0, height: 0 },
  playingVoiceId: '',
  slotConfigV2: null,
}

/** What the dialogue box shows. Each engine has its own; read it through `state` or `useStore`. */
export class DialogueBoxStore extends ReactiveStore<DialogueBoxState> {
  constructor() {
    // Cloned so that the nested pos and size are not shared between two stores.
    super(structuredClone(INITIAL_DIALOGUE_BOX_STATE))
  }

  updateDialogueStatus(status: ContentUIStatus): void {
    this.assign({ status })
  }

  setText(text: string, speed: number): void {
    // Text and status change in one update, so no reader finds new text under an older status.
    this.assign({ status: ContentUIStatus.Typing, text, speed })
  }

  /**
   * The stored text keeps its markup, and the default mode leaves only the words: bold tags around
   * 你好 in front of 呀 come back as 你好呀.
   */
  getText(mode: ParseMode = ParseMode.Erase): string {
    return dialogueContentParser.parse(this.state.text, mode)
  }

  replaceVisibleContent(text: string, name: string): void {
    this.assign({ text, name })
  }

  clearContent(): void {
    this.assign(NO_CONTENT)
  }

  setSpeaker(characterId: string, name: string): void {
    this.assign({ characterId, name })
  }

  setSpeakerPortrait(portrait: DialogueSpeakerPortrait | null): void {
    // Portrait and crop are copied, so the caller may go on changing its own objects; null and a
    // missing crop pass through.
    this.assign({ speakerPortrait: portrait && { ...portrait, crop: portrait.crop && { ...portrait.crop } } })
  }

  setPos(x: number, y: number): void {
    this.update(({ pos }) => Object.assign(pos, { x, y }))
  }

  setSize(width: number, height: number): void {
    this.update(({ size }) => Object.assign(size, { width, height }))
  }

  setHidden(hidden: boolean): void {
    this.assign({ hidden })
  }

  setPlayingVoiceId(playingVoiceId: string): void {
    this.assign({ playingVoiceId })
  }

  setSlotConfigV2(config: DialogueBoxV2Config | null): void {
    this.update((draft) => {
      draft.slotConfigV2 = castDraft(config)
    })
  }

  reset(): void {
    this.assign(structuredClone(INITIAL_DIALOGUE_BOX_STATE))
  }

  private assign(changes: Partial<DialogueBoxState>): void {
    this.update((draft) => Object.assign(draft, changes))
  }
}
