// A row of a list whose template has no elements.
import type { InlineStyle } from '../../../text/paint/css-values'
import { MONOSPACE_FONT, SPRING_BOOK_FONT_LATIN_SERIF } from '../../styles/font-stacks'
import { RoleText } from '../text/role-text'
import { mix } from './read-history-list'
import { type RowState, rowAccentBorder, voiceButtonOf } from './row-state'
import { VoiceBars } from './voice-bars'

/**
 * Takes effect in lists with small text: at size 16 the number would be 7.68 px and the speaker
 * 8.96 px, and both become 10. At size 24 they are 11.52 and 13.44.
 */
const MIN_FONT_SIZE_PX = 10

/**
 * The border colour is set directly, but the fill goes through a custom property, which leaves it
 * to the style sheet where to apply it.
 */
export function builtInRowStyle(row: RowState): InlineStyle {
  const { accent, surface, radius, isLight } = row.design.list
  const neutralBorder = isLight ? 'rgba(24,48,59,0.1)' : 'rgba(255,255,255,0.07)'
  // Replaying wins over being a choice where both hold: such a row takes the 8% tint here and the
  // stronger 56% border from `rowAccentBorder`.
  const isMarked = row.playing || row.isChoice
  // The corners follow the list's own: a radius of 18 gives 11.16, and a radius of 10 gives 6.2,
  // which is raised to 8.
  return {
    borderRadius: Math.max(8, 0.62 * radius),
    borderColor: rowAccentBorder(accent, row) ?? neutralBorder,
    '--vui-history-row-fill': isMarked ? mix(accent, row.playing ? 8 : 9, surface) : surface,
  }
}

export function BuiltInRowContent({ row }: { row: RowState }) {
  const { design, isChoice } = row
  const { list } = design
  const { accent, fontSize } = list
  const numberStyle = {
    color: isChoice ? accent : list.muted,
    fontFamily: list.isPaper ? SPRING_BOOK_FONT_LATIN_SERIF : MONOSPACE_FONT,
    fontSize: Math.max(MIN_FONT_SIZE_PX, 0.48 * fontSize),
  }
  // Ordinary speakers get the accent pulled 18% towards dark grey on a light look and towards
  // white on a dark one. A choice keeps the pure accent.
  const speakerStyle = {
    color: isChoice ? accent : mix(accent, 82, list.isLight ? '#3f494f' : '#ffffff'),
    fontSize: Math.max(MIN_FONT_SIZE_PX, 0.56 * fontSize),
  }
  // Spread into `RoleText`, so a choice differs from other rows in two ways: it has the accent as
  // its colour, and it carries no `pale` flag.
  const colorOf = (pale: string) => (isChoice ? { color: accent } : { color: pale, pale: true })
  // An empty speaker drops its whole block, so narration leaves no blank line above the text. The
  // text's weight is the list's where one is set, and otherwise 600 for a choice and 400 for a
  // line.
  return (
    <>
      {list.showTimeline && (
        <div className="vui-history-number" aria-hidden style={numberStyle}>
          <RoleText of={design} textRole="timelineNumber" {...colorOf('rgba(232,237,242,0.36)')} text={row.number} />
        </div>
      )}
      <div className="vui-history-content">
        {list.showSpeaker && row.speaker && (
          <div className="vui-history-speaker" style={speakerStyle}>
            <RoleText of={design} textRole="speaker" {...colorOf('rgba(127,212,200,0.82)')} text={row.speaker} />
          </div>
        )}
        <RoleText
          of={design}
          textRole="entryText"
          color={list.color}
          text={row.text}
          style={{ ...list.entryFont, fontWeight: list.fontWeight ?? (isChoice ? 600 : 400) }}
        />
      </div>
      {list.showVoiceButton && row.voiceUri && <VoiceButton row={row} />}
    </>
  )
}

function VoiceButton({ row }: { row: RowState }) {
  const { design, playing, failed } = row
  // The binding has a shape shared with template buttons. The members that are not button
  // attributes by name are taken out here and mapped by hand; the rest, `disabled` and `onClick`,
  // are spread as they are.
  const { label, ariaPressed, dataAttributes, style, ...button } = voiceButtonOf(row)
  // While a voice replays, the buttons of all rows are disabled, the replaying one included. Only
  // the others are dimmed, so the active button still stands out.
  return (
    <button
      {...button}
      {...dataAttributes}
      type="button"
      className="vui-history-voice vui-history-voice-round"
      aria-label={label}
      aria-pressed={ariaPressed}
      title={design.translate(failed ? '语音重播失败' : playing ? '正在重播这句语音' : '重播这句语音')}
      style={{ ...style, opacity: row.voicesLocked && !playing ? 0.38 : 1 } satisfies InlineStyle}
    >
      {failed ? (
        <RoleText of={design} textRole="voiceError" color={design.list.accent} text="!" style={{ fontWeight: 800 }} />
      ) : (
        <VoiceBars playing={playing} />
      )}
    </button>
  )
}
