import { useWaitCursorLook, WAIT_CURSOR_DEFAULTS } from '../../../text/wait-cursor/look'
import { DialogueWaitCursorVisual } from '../../../text/wait-cursor/visual'
import { normalizeWaitCursor } from '../../document/legacy/dialogue-records'
import type { ControlProps } from '../widget'
import './dialogue-layers.css'

type CursorLook = Pick<
  ReturnType<typeof normalizeWaitCursor>,
  'source' | 'imageAsset' | 'shape' | 'animation' | 'durationMs' | 'color' | 'accentColor'
>

/** The cursor's picture, which fills its box. It stands still while an author looks at it. */
export function WaitCursorPicture({ cursor, services }: { cursor: CursorLook; services: ControlProps['services'] }) {
  const look = useWaitCursorLook(
    {
      source: cursor.source,
      icon_asset_id: cursor.imageAsset,
      shape: cursor.shape,
      animation: cursor.animation,
      duration_ms: cursor.durationMs,
      primary_color: cursor.color,
      accent_color: cursor.accentColor,
    },
    WAIT_CURSOR_DEFAULTS,
    services.resolveAssetUrl,
  )
  return <DialogueWaitCursorVisual {...look} paused={services.mode === 'editor'} />
}

/** Only the dialogue box itself has a last glyph that a cursor could follow. */
export function DialogueWaitCursorLayer({ el, services }: ControlProps) {
  const cursor = normalizeWaitCursor({ ...el.props, color: el.style?.color })
  if (cursor.placement === 'text-end') return null
  return (
    <div className="vui-dialogue-layer" data-visual-ui-dialogue-layer="wait-cursor">
      <WaitCursorPicture cursor={cursor} services={services} />
    </div>
  )
}
