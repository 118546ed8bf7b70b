import type { Rect } from '@engine/base/coordinates'
import { speakerPortraitCrop } from '@engine/content/portrait/speaker-portrait'
import type { DialogueSpeakerPortrait } from '@engine/types/dialogue'
import type { DialoguePortraitOverride } from '@engine/types/dialogue-style'
import type { CSSProperties } from 'react'
import { formatNumber } from '../../text/paint/css-values'
import { dialogueLayerRectStyle, dialogueLayerTransformStyle } from '../../text/paint/layer-geometry'

export type PortraitImageAppearance = Pick<DialoguePortraitOverride['appearance'], 'objectFit'>

export const FILL_FRAME: CSSProperties = {
  position: 'absolute',
  inset: 0,
  display: 'block',
  width: '100%',
  height: '100%',
}

/** Near the top, where a standing figure has its face. */
const FACE_POSITION = '50% 18%'

const percent = (fraction: number) => `${formatNumber(fraction * 100)}%`

/** A crop fills the frame exactly, and is stretched where their proportions differ. */
export function buildPortraitImageStyle(
  portrait: DialogueSpeakerPortrait,
  { objectFit }: PortraitImageAppearance,
): CSSProperties {
  const crop = speakerPortraitCrop(portrait)
  if (!crop) return { ...FILL_FRAME, objectFit, objectPosition: FACE_POSITION }
  return {
    position: 'absolute',
    width: percent(1 / crop.w),
    height: percent(1 / crop.h),
    maxWidth: 'none',
    maxHeight: 'none',
    left: percent(-crop.x / crop.w),
    top: percent(-crop.y / crop.h),
  }
}

/** The author's opacity is a filter, which leaves `opacity` to the fades and the box's motion. */
export function portraitFrameStyle(override: DialoguePortraitOverride, rect: Rect): CSSProperties {
  const { backgroundColor, borderWidth, borderColor, borderRadius } = override.appearance
  return {
    ...dialogueLayerTransformStyle(override.transform),
    ...dialogueLayerRectStyle(rect),
    backgroundColor,
    borderStyle: borderWidth > 0 ? 'solid' : 'none',
    borderWidth,
    borderColor,
    borderRadius,
    filter: override.opacity < 1 ? `opacity(${override.opacity})` : undefined,
    zIndex: override.zIndex,
  }
}
