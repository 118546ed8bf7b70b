/*
 * Turns the current dialogue line into a styled speaker's name. `VisualUIDialogueName` reads the
 * line and decides whether there is anything to draw, then `DialogueNameLayer` turns the element's
 * style and props into surface, paint and typography for `DialogueNameSurface`.
 */
import { readBoolean, readOneOf } from '@engine/content/read'
import { normalizeDialogueNameOpacity, pickTextProps } from '../../document/legacy/dialogue-records'
import type { ControlProps } from '../widget'
import { DialogueNameSurface } from './name-surface'
import { layerSurfaceStyle } from './surface'
import { dialogueTextPaintStyle, dialogueTypography } from './text-paint'
import './dialogue-layers.css'

/** Who is speaking. Draws nothing while the dialogue box is hidden. */
export function VisualUIDialogueName({ el, services }: ControlProps) {
  // Both hooks run on each render, even without a line, because React needs the same hooks in the
  // same order. That is why a missing line resolves an empty name instead of returning early.
  const line = services.useDialogueLine()
  const name = services.useResolvedText(line?.speakerName ?? '')
  const isHidden = name.trim() === '' && readBoolean(el.props?.hideBackgroundWhenEmpty, true)
  return line && !isHidden ? <DialogueNameLayer el={el} services={services} name={name} /> : null
}

/**
 * Draws whatever name it is given, even an empty one, so the choice to hide it stays with the
 * caller.
 */
export function DialogueNameLayer({ el, services, name }: ControlProps & { name: string }) {
  const { style, props = {} } = el
  return (
    <div
      className="vui-dialogue-layer"
      data-visual-ui-smart-component="dialogue-name"
      data-visual-ui-dialogue-layer="name"
      style={{ ...dialogueTypography(style), lineHeight: pickTextProps(props).lineHeight }}
    >
      <DialogueNameSurface
        surface={layerSurfaceStyle(el, 'transparent', services.resolveAssetUrl)}
        align={readOneOf(style?.textAlign, ['center', 'right'], 'left')}
        backgroundOpacity={normalizeDialogueNameOpacity(props.backgroundOpacity)}
        textOpacity={normalizeDialogueNameOpacity(props.textOpacity)}
        paint={dialogueTextPaintStyle(style, props, services.resolveAssetUrl)}
      >
        {name}
      </DialogueNameSurface>
    </div>
  )
}
