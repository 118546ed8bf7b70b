import { hasDialoguePortraitStaticFallback } from '@engine/content/portrait/speaker-portrait'
import { readOneOf } from '@engine/content/read'
import type { SpeakerPortraitRenderSnapshot } from '@engine/types/dialogue'
import type { ReactNode } from 'react'
import { DialogueSpeakerPortraitImage } from '../../../components/speaker-portrait/speaker-portrait-image'
import { textSurfaceStyle } from '../dialogue-layers/surface'
import type { ControlProps } from '../widget'
import './dialogue-portrait.css'

/** The speaker's face as the dialogue box has it. It fades with the box, and a new one fades in over the last. */
export function VisualUIDialoguePortrait({ el, services }: ControlProps) {
  const { hidden, ...speaker } = services.useDialogueSpeakerPortrait()
  if (!speaker.portrait) return null
  return (
    <PortraitFrame el={el} visible={!hidden}>
      <PortraitPicture el={el} services={services} {...speaker} />
    </PortraitFrame>
  )
}

export function PortraitFrame({
  el,
  visible,
  children,
}: Pick<ControlProps, 'el'> & { visible: boolean; children: ReactNode }) {
  return (
    <div
      className="dialogue-portrait-frame vui-dialogue-portrait"
      data-visual-ui-smart-component="dialogue-portrait"
      data-visual-ui-dialogue-portrait=""
      data-visible={visible}
      aria-hidden
      style={textSurfaceStyle(el.style)}
    >
      {children}
    </div>
  )
}

/** Draws nothing for a model or a layered figure: `uri` then names no picture of the whole face. */
export function PortraitPicture({
  el,
  services,
  portrait,
  preparedSurface,
}: ControlProps & SpeakerPortraitRenderSnapshot) {
  if (!portrait || !hasDialoguePortraitStaticFallback(portrait)) return null
  return (
    <DialogueSpeakerPortraitImage
      portrait={portrait}
      url={services.resolveAssetUrl(portrait.uri)}
      appearance={{ objectFit: readOneOf(el.props?.objectFit, ['contain'], 'cover') }}
      preparedSurface={preparedSurface}
    />
  )
}
