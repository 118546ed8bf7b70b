/*
 * Places a wait cursor's picture at the end of a text. The outer span sits in the text, and the
 * inner one carries size and offsets as inline styles around `WaitCursorPicture`.
 */
import { px } from '../../../text/paint/css-values'
import type { normalizeWaitCursor } from '../../document/legacy/dialogue-records'
import type { ControlProps } from '../widget'
import { WaitCursorPicture } from './wait-cursor'
import '../../../text/wait-cursor/cursor-box.css'

interface Props {
  /** Names the parts for authors' CSS. */
  part: 'wait-cursor' | 'inline-wait-cursor'
  elementId: string
  cursor: ReturnType<typeof normalizeWaitCursor>
  services: ControlProps['services']
}

/** Follows the last glyph, without ever moving or wrapping the text. */
export function TextEndCursor({ part, elementId, cursor, services }: Props) {
  // The box is at least one pixel wide and high, even for a size of zero.
  const size = Math.max(1, cursor.textEndSize)
  // The em parts grow with the font. The Y offset is subtracted from `bottom`, so a larger one
  // puts the cursor lower.
  const left = `calc(0.25em + ${px(cursor.textEndOffsetX)})`
  const bottom = `calc(-0.12em - ${px(cursor.textEndOffsetY)})`
  return (
    <span className="dialogue-wait-cursor--text-end" aria-hidden {...{ [`data-visual-ui-dialogue-${part}`]: '' }}>
      <span
        className="dialogue-wait-cursor__inline-visual"
        {...{ [`data-visual-ui-dialogue-${part}-visual`]: '', 'data-visual-ui-dialogue-wait-cursor-id': elementId }}
        style={{ width: size, height: size, left, bottom }}
      >
        <WaitCursorPicture cursor={cursor} services={services} />
      </span>
    </span>
  )
}
