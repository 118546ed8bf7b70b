import type { OPDialogue_NodeData, VariableLineContentResolver } from '@engine/types/dialogue'
import type { ExpressionChangeHandler, TypewriterCamera } from '@engine/types/text-reveal'

/** What the box takes of a line besides its text and speed. */
type DialogueLineOptions = Pick<
  OPDialogue_NodeData,
  'characterId' | 'name' | 'speakerPortrait' | 'preserveSpeakerPortrait' | 'voiceBlip' | 'textMotion'
>

/** One line on its way into the box. */
export interface LineRequest extends DialogueLineOptions {
  /** Also seeds the voice blips. */
  contentId: string
  text: string
  /** Milliseconds between glyphs, after the player's text speed. */
  interval: number
  animated: boolean
  /** Asked again after every wait; once it fails, nothing more is done for this line. */
  isCurrent(): boolean
  signal?: AbortSignal
  camera?: TypewriterCamera
  onExpressionChange?: ExpressionChangeHandler
  /** Called just before the first glyph, after the enter motion's delay. */
  onContentStart?: () => void
  resolveContent?: VariableLineContentResolver
}
