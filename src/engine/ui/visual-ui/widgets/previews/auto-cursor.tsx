import type { WaitCursorLayout } from '@engine/types/slot-styles'
import { AutoDialogueWaitCursor } from '../../../text/wait-cursor/auto-cursor'
import { autoWaitCursorAppearanceOverride } from '../../style-projection/wait-cursors'
import type { ControlProps } from '../widget'
import './previews.css'

const PLACE = { boxPosition: { x: 0, y: 0 }, boxSize: { width: 0, height: 0 } }
const LAYOUT: WaitCursorLayout = { visible: true, placement: 'anchored', position: 'center', offset: ['0px', '0px'] }

interface Props {
  /** As authored. */
  cursor: unknown
  /** The box in which it is centred. */
  size: { width: number; height: number }
  services: ControlProps['services']
}

/** The sign of auto mode as the game draws it, but at rest. */
export function AutoCursorPreview({ cursor, size, services }: Props) {
  return (
    <div className="vui-resting-cursor">
      <AutoDialogueWaitCursor
        {...PLACE}
        shown
        layout={LAYOUT}
        layerRect={{ x: 0, y: 0, ...size }}
        appearance={autoWaitCursorAppearanceOverride(cursor, 1) ?? {}}
        resolveAssetUrl={services.resolveAssetUrl}
      />
    </div>
  )
}
