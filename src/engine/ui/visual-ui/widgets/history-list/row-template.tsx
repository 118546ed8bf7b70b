/*
 * Draws a history row from the elements of a template. `fillRow` makes a filled copy of them, with
 * the row's texts in place of tokens, some roles hidden and the colours adjusted by `restyle`. The
 * projection then lays that copy out on the container's canvas, and a visible text element lets
 * the row grow with its line. The voice element gets its action and state at render time, apart
 * from the memoised copy, so a failed or locked voice does not fill the template again.
 */
import { parseCssColor } from '@engine/base/css-color'
import { readText } from '@engine/content/read'
import { PAGE_LOOKS } from '@engine/themes/data/page-looks'
import type { VisualUIElement, VisualUIStyle } from '@engine/types/visual-ui'
import { useMemo } from 'react'
import { visualUISubTemplateRole } from '../../document/template-markers'
import { isRoundButton } from '../../projection/action-button'
import { VisualUISmartTemplateProjection } from '../../projection/projection'
import { visualUISmartTemplateContainerCanvas } from '../../style-preset/containers'
import { materializeVisualUISubTemplate } from '../../templates/materialize'
import { type HistoryList, mix } from './read-history-list'
import { growingRowPlacement } from './row-growth'
import { type RowState, rowAccentBorder, voiceButtonOf } from './row-state'

const VOICE_ROLE = 'history-voice'

/** The part of a row's state that its filled elements depend on. */
type RowContent = Pick<RowState, 'number' | 'speaker' | 'text' | 'isChoice' | 'selected' | 'playing'> & {
  /**
   * Stands in for the URI, because the elements depend only on whether there is a voice.
   */
  hasVoice: boolean
}

export function TemplateRowContent({ row, template }: { row: RowState; template: VisualUIElement }) {
  const { design, speaker, text, isChoice, selected, playing } = row
  const { list } = design
  // An empty label falls back to the number too, which `??` would not do.
  const number = row.previewLabel || row.number
  const hasVoice = row.voiceUri !== ''
  // The dependencies are single values because `row` is a new object on each render and would
  // defeat the memo.
  const elements = useMemo(
    () => fillRow(template, list, { number, speaker, text, isChoice, selected, playing, hasVoice }),
    [template, list, number, speaker, text, isChoice, selected, playing, hasVoice],
  )

  const canvas = visualUISmartTemplateContainerCanvas(template)
  // Looked up in the filled copy, not in `template.children`: `growingRowPlacement` recognises the
  // text by identity, so it must be the very object that the projection receives.
  const textElement = elements.find((element) => !element.hidden && visualUISubTemplateRole(element) === 'history-text')
  // Take a text from y 20 to 60 on a canvas of 100 units, with a row height of 100 px. If a long
  // line makes the row 140 px high, an element at y 70 keeps its distance from the bottom and
  // stands at 110 px, while one at y 10 stays at 10 px.
  const place = textElement && growingRowPlacement(textElement, canvas)
  function voiceBinding(element: VisualUIElement) {
    const button = voiceButtonOf(row)
    // The placement is spread last, so it wins over the button's own style. It is absent when the
    // row has no visible text element.
    return {
      ...button,
      className: list.isPaper ? 'vui-history-voice-paper' : 'vui-history-voice',
      style: { ...button.style, ...place?.(element, { isRound: isRoundButton(element) }) },
    }
  }
  const paperVoice = (role: string | null) =>
    role === VOICE_ROLE ? <PaperVoiceLabel text={design.translate('语音重放')} /> : undefined
  return (
    <VisualUISmartTemplateProjection
      canvas={canvas}
      placeElement={place}
      elements={elements}
      itemIndex={row.index}
      renderTemplateElement={design.renderTemplateElement}
      actionForElement={(element, role) => (role === VOICE_ROLE ? voiceBinding(element) : undefined)}
      renderRole={list.isPaper ? paperVoice : undefined}
    />
  )
}

function fillRow(template: VisualUIElement, list: HistoryList, row: RowContent): VisualUIElement[] {
  const hiddenRoles = new Set<string>()
  if (!list.showTimeline) hiddenRoles.add('history-index')
  if (!list.showSpeaker || !row.speaker) hiddenRoles.add('history-speaker')
  // The paper layout keeps the button on rows without a voice, where `voiceButtonOf` disables it
  // because the URI is empty. Other layouts hide it there.
  if (!list.showVoiceButton || !(list.isPaper || row.hasVoice)) hiddenRoles.add(VOICE_ROLE)
  return materializeVisualUISubTemplate(template.children ?? [], {
    tokens: { 'entry.index': row.number, 'entry.speaker': row.speaker, 'entry.text': row.text },
    hiddenRoles,
    roleStyle: (role, style) => restyle(role, style, list, row),
  })
}

/**
 * The cases are tried in order and the first match returns: marked paper parts, then the surface
 * of a playing or chosen row, then elements that follow the accent. Each returns a copy, so the
 * template's own style stays unchanged.
 */
function restyle(role: string | null, style: VisualUIStyle, list: HistoryList, row: RowContent): VisualUIStyle {
  const { accent, isPaper } = list
  const isMarked = isPaper && (row.selected || row.playing)
  if (isMarked && (role === 'history-marker' || role === VOICE_ROLE)) return { ...style, color: accent }

  // Falsy for any role but the surface, in the paper layout, and for a row that neither plays nor
  // is a choice.
  const borderColor = role === 'surface' && !isPaper && rowAccentBorder(accent, row)
  if (borderColor) {
    // A theme may lay its rows on a ground that is much lighter or darker than the preset's.
    const ownFill = readText(style.fill)
    // A fill that does not parse as a colour could not stand inside `color-mix`; the browser would
    // drop the whole declaration. The list's surface takes its place.
    const ground = parseCssColor(ownFill) ? ownFill : list.surface
    return { ...style, borderColor, fill: mix(accent, row.playing ? 12 : 9, ground) }
  }

  // The default template is drawn in the dark accent, which follows the list's own.
  const followsAccent = (role === 'history-speaker' || role === VOICE_ROLE) && style.color === PAGE_LOOKS.dark.accent
  // Compared as strings, so a template colour that differs in any way from the dark accent is kept
  // as authored.
  return followsAccent ? { ...style, color: accent } : style
}

function PaperVoiceLabel({ text }: { text: string }) {
  return (
    <span className="vui-history-voice-label">
      <svg width={28} height={28} viewBox="0 0 24 24" aria-hidden="true">
        <path d="M4 9.5h3.2L12 5.5v13l-4.8-4H4zM15.2 9.2a4 4 0 0 1 0 5.6M17.8 6.6a7.6 7.6 0 0 1 0 10.8" />
      </svg>
      {text}
    </span>
  )
}
