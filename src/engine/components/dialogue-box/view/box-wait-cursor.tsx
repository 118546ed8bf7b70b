/*
 * Draws the wait cursor of a dialogue box from the controller's store and two scripting flags, so
 * a change in any of them redraws it. It is rendered once with inline and once without, and for a
 * given style and mode exactly one of the two returns a cursor.
 */
import { useStore } from '@engine/base/reactive-store'
import { dialogueLayerTransformStyle } from '@engine/ui/text/paint/layer-geometry'
import { DialogueWaitCursor } from '@engine/ui/text/wait-cursor/dialogue-wait-cursor'
import { type BoxPartProps, layerRect, useAssetUrlResolver, useScriptingFlag } from './use-box-state'

/** The box offers its cursor two places, and this draws only in the one that the style and the mode call for. */
export function BoxWaitCursor({ controller, style, inline = false }: BoxPartProps & { inline?: boolean }) {
  const { application, store } = controller
  const { layout, appearance } = style
  // All hooks are called before the early return below, because they must run in the same order on
  // every render, even when nothing is drawn.
  const status = useStore(store, (state) => state.status)
  const hidden = useStore(store, (state) => state.hidden)
  const pos = useStore(store, (state) => state.pos)
  const size = useStore(store, (state) => state.size)
  const isAuto = useScriptingFlag(application, 'autoMode', (scripting) => scripting.isInAutoMode())
  const isLocked = useScriptingFlag(application, 'performance-input-lock', (scripting) =>
    scripting.isPerformanceInputLocked(),
  )
  const resolveAssetUrl = useAssetUrlResolver(application)

  // Auto mode overrides the placement: a cursor set to 'text-end' moves from the text to the box's
  // own place while auto mode is on, and back afterwards.
  const followsText = layout.wait_cursor.placement === 'text-end' && !isAuto
  if (inline !== followsText) return null
  return (
    <DialogueWaitCursor
      controller={controller}
      layout={layout.wait_cursor}
      appearance={appearance.wait_cursor}
      autoAppearance={appearance.auto_wait_cursor}
      status={status}
      hidden={hidden || isLocked}
      autoMode={isAuto}
      inline={inline}
      boxPosition={pos}
      boxSize={size}
      zIndex={appearance.box.layer_order?.wait_cursor}
      layerRect={inline ? undefined : layerRect({ controller, style }, 'wait_cursor')}
      layerTransformStyle={inline ? undefined : dialogueLayerTransformStyle(layout.layer_transforms?.wait_cursor)}
      resolveAssetUrl={resolveAssetUrl}
    />
  )
}
