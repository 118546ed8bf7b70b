import type { DeepPartial } from '@engine/base/records'
import type {
  DialogueTextAppearance,
  DialogueTextAppearanceUpdate,
} from '@engine/components/dialogue-box/style/text-appearance'
import type { DialogueLine, DialogueSpeakerPortrait } from '@engine/types/dialogue'
import type { SlotData } from '@engine/types/slots'

export type { DialogueTextAppearance, DialogueTextAppearanceUpdate }
export type SDKDialogueLine = DialogueLine
export type DialogueStyle = SlotData<'DialogueBox'>
/** The members of a line's style that a hook changes. */
export type DialogueStylePatch = DeepPartial<DialogueStyle>

/** The dialogue box and the modes that advance it. */
export interface DialogueAPI {
  /** Returns the line in the box, or null while there is none or the box is hidden. */
  line(): SDKDialogueLine | null
  /** A React hook over `line`. */
  useLine(): SDKDialogueLine | null
  /** Always returns null. A screen bound to the Choice slot gets the options as its data. */
  choice(): null
  /** Always returns null. */
  useChoice(): null
  /** Hides the box until the next press. Does nothing during a performance segment. */
  hideBox(): Promise<void>
  /** Shows a hidden box again. */
  showBox(): Promise<void>
  /** Returns the milliseconds between two glyphs that the active dialogue style asks for. */
  getDefaultTextInterval(): number
  /** No React hook: registers a function that returns what to change in each line's style. Returns the remover. */
  useStyle(hook: (line: SDKDialogueLine, style: DialogueStyle) => DialogueStylePatch | null | undefined): () => void
  /** No React hook: like `useStyle`, for the colour, fill, stroke and shadows of the text and the name. */
  useTextAppearance(
    hook: (
      line: SDKDialogueLine,
      appearance: DialogueTextAppearance,
    ) => DialogueTextAppearanceUpdate | null | undefined,
  ): () => void
  /** Switches skip mode on or off. */
  toggleSkipMode(): void
  /** Switches auto mode on or off. */
  toggleAutoMode(): void
  /** Sets skip mode. The story may refuse it, as it does at a choice. */
  setSkipMode(on: boolean): void
  /** Sets auto mode. */
  setAutoMode(on: boolean): void
  /** A React hook: whether skip mode is on. */
  useSkipMode(): boolean
  /** A React hook: whether auto mode is on. */
  useAutoMode(): boolean
  /** A React hook: the speaker's portrait, and whether the box is hidden. */
  useSpeakerPortrait(): { portrait: DialogueSpeakerPortrait | null; hidden: boolean }
}
