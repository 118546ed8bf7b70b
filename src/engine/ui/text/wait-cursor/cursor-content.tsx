import { isFiniteNumber } from '@engine/base/numbers'
import { ContentUIStatus } from '@engine/types/kinds'
import type { AutoWaitCursorAppearance, WaitCursorAppearance } from '@engine/types/slot-styles'
import { AutoDialogueWaitCursor } from './auto-cursor'
import type { WaitCursorBoxProps } from './cursor-box'
import { LegacyDialogueWaitCursor } from './legacy-cursor'
import { ModernDialogueWaitCursor } from './modern-cursor'

export interface WaitCursorContentProps extends Omit<WaitCursorBoxProps, 'shown'> {
  appearance?: WaitCursorAppearance
  autoAppearance?: AutoWaitCursorAppearance
  status: ContentUIStatus
  /** The box is hidden, or the player's input is locked. */
  hidden?: boolean
  autoMode?: boolean
  /** Typing has stopped at a wait that only the player ends. */
  waitsInline?: boolean
}

/** The auto indicator shows for the whole of auto mode, the wait cursor only while the player is waited for. */
export function isWaitCursorShown(props: WaitCursorContentProps): boolean {
  const isDue = props.autoMode || props.waitsInline || props.status === ContentUIStatus.WaitingForInput
  return isEnabled(props) && isDue && !props.hidden
}

export function DialogueWaitCursorContent(props: WaitCursorContentProps) {
  const { appearance, autoAppearance } = props
  if (!isEnabled(props)) return null
  const box = { ...props, shown: isWaitCursorShown(props) }

  if (props.autoMode) {
    if (!autoAppearance) return <LegacyDialogueWaitCursor {...box} inline={false} auto />
    return <AutoDialogueWaitCursor {...box} inline={false} appearance={autoAppearance} />
  }
  // An anchored cursor stays to fade out; the place of one in the text is gone with the wait.
  if (props.inline && !box.shown) return null
  if (!appearance || suitsLegacyCursor(appearance, props)) return <LegacyDialogueWaitCursor {...box} />
  return <ModernDialogueWaitCursor {...box} appearance={appearance} />
}

function isEnabled({ autoMode, autoAppearance, layout }: WaitCursorContentProps): boolean {
  return autoMode && autoAppearance ? autoAppearance.visible !== false : layout.visible
}

/** The legacy cursor has one size and one place, so a style that sets either needs the modern box. */
function suitsLegacyCursor(appearance: WaitCursorAppearance, { inline, layout, layerRect }: WaitCursorContentProps) {
  const stylesTextEnd = inline && (isFiniteNumber(appearance.text_end_size) || Array.isArray(layout.text_end_offset))
  return (appearance.source || 'legacy') === 'legacy' && !layerRect && !stylesTextEnd
}
