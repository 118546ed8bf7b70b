import type { VisualUIElement } from '@engine/types/visual-ui'
import type { VisualUITemplateActionBinding } from '../../projection/action-button'
import type { InterfaceTranslator } from '../use-interface-translator'
import type { ControlProps, WidgetProps } from '../widget'
import type { HistoryLine } from './lines'
import { type HistoryList, mix } from './read-history-list'

/** What all rows of one list share. It keeps its identity while the element does. */
export interface HistoryDesign extends ControlProps, Pick<WidgetProps, 'renderTemplateElement'> {
  list: HistoryList
  /** The container of a row's elements. Without one, rows have the built-in look. */
  template?: VisualUIElement
  interactive: boolean
  translate: InterfaceTranslator
  select(index: number): void
  replay(voiceUri: string): Promise<void>
}

export interface RowState extends HistoryLine {
  design: HistoryDesign
  index: number
  /** Stands in for the number in the editor's preview of a template. */
  previewLabel?: string
  selected: boolean
  playing: boolean
  failed: boolean
  /** Some voice shows as replaying. Always false for a row without a voice, which then need not render again. */
  voicesLocked: boolean
}

/** The accent marks a row while its voice replays, and a choice always. Returns undefined for any other row. */
export function rowAccentBorder(accent: string, { playing, isChoice }: Pick<RowState, 'playing' | 'isChoice'>) {
  if (!playing && !isChoice) return undefined
  return mix(accent, playing ? 56 : 40)
}

/** What the voice button is in either look of a row. */
export function voiceButtonOf({ design, voiceUri, playing, failed, voicesLocked }: RowState) {
  return {
    label: design.translate(failed ? '语音重播失败' : playing ? '正在重播语音' : '重播语音'),
    ariaPressed: playing,
    disabled: !voiceUri || !design.interactive || voicesLocked,
    dataAttributes: { 'data-playing': String(playing), 'data-failed': String(failed) },
    style: { '--history-voice-accent': design.list.accent },
    onClick: () => void design.replay(voiceUri),
  } satisfies VisualUITemplateActionBinding
}
