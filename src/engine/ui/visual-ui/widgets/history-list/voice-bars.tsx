import './voice-bars.css'

/** The mark of a history entry that has a voice, in the current text colour. */
export function VoiceBars({ playing }: { playing: boolean }) {
  return (
    <span className="vui-history-voice-bars" data-playing={playing} aria-hidden="true">
      <span />
      <span />
      <span />
    </span>
  )
}
