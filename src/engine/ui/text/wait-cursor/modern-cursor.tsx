import { rectStyle } from '@engine/base/css-text'
import { finiteOr } from '@engine/base/numbers'
import { readStrictNumber } from '@engine/content/read'
import type { WaitCursorAppearance } from '@engine/types/slot-styles'
import { px } from '../paint/css-values'
import { resolveOffsetPair } from '../paint/layer-geometry'
import { anchoredCursorRect, cursorBoxAttributes, type WaitCursorBoxProps } from './cursor-box'
import { MAX_CURSOR_SIZE, MIN_CURSOR_SIZE, useWaitCursorLook, WAIT_CURSOR_DEFAULTS, waitCursorVariables } from './look'
import { DialogueWaitCursorVisual } from './visual'

export function ModernDialogueWaitCursor({
  appearance,
  ...props
}: WaitCursorBoxProps & { appearance: WaitCursorAppearance }) {
  const look = useWaitCursorLook(appearance, WAIT_CURSOR_DEFAULTS, props.resolveAssetUrl)
  const size = props.inline
    ? readStrictNumber(finiteOr(appearance.text_end_size, appearance.size), WAIT_CURSOR_DEFAULTS.size, 1)
    : readStrictNumber(appearance.size, WAIT_CURSOR_DEFAULTS.size, MIN_CURSOR_SIZE, MAX_CURSOR_SIZE)
  const box = cursorBoxAttributes(
    'dialogue-wait-cursor',
    props,
    rectStyle(props.layerRect ?? anchoredCursorRect(props, size)),
  )
  const attributes = {
    ...box,
    style: { ...box.style, ...waitCursorVariables(size, look) },
    'aria-hidden': true,
    'data-animation': look.animation,
    'data-shape': look.shape,
    'data-source': look.source,
  }
  const visual = <DialogueWaitCursorVisual {...look} paused={!props.shown} />
  if (!props.inline) return <div {...attributes}>{visual}</div>

  const { x, y } = resolveOffsetPair(props.layout.text_end_offset, props.boxSize)
  return (
    <span {...attributes}>
      <span
        className="dialogue-wait-cursor__inline-visual"
        style={{ width: size, height: size, left: `calc(0.25em + ${px(x)})`, bottom: `calc(-0.12em - ${px(y)})` }}
      >
        {visual}
      </span>
    </span>
  )
}
