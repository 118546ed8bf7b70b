import './voice-bars.css'

/** The bars move at least this long after the click, even when the replay request settles sooner. */
export const VOICE_FEEDBACK_MIN_MS = 900
/** The mark of a failed replay stays this long after the bars have stopped. */
export const VOICE_FAILURE_FEEDBACK_MS = 1200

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
