/*
 * Projects the portrait element of a dialogue document into an override with its rectangle,
 * transform, appearance and opacity, or null when no portrait is found. Rectangle, border width
 * and radius share one scale, so the frame stays in proportion to the picture.
 */
import { readRecord, readStrictNumber, readText } from '@engine/content/read'
import type { DialoguePortraitOverride } from '@engine/types/dialogue-style'
import type { VisualUIDocument } from '@engine/types/visual-ui'
import { DEFAULT_SPEAKER_PORTRAIT_APPEARANCE as DEFAULTS } from '../../built-in/default-styles'
import { findPortraitElement } from '../document/dialogue-layers'
import { layerRect, layerTransform, stackingIndex, visualUIScale } from './geometry'
import { opacityFraction } from './values'

export function parsedDialoguePortraitVisualUIToOverride(document: VisualUIDocument): DialoguePortraitOverride | null {
  const element = findPortraitElement(document)
  if (!element) return null
  const scale = visualUIScale(document)
  const style = readRecord(element.style)
  // Missing colours come from the built-in portrait style, but a missing border width or radius is
  // 0. An opacity of 50 becomes 0.5, and an unusable one leaves the portrait opaque.
  return {
    layerRect: layerRect(element, document, scale),
    transform: layerTransform(element),
    appearance: {
      objectFit: element.props?.objectFit === 'contain' ? 'contain' : 'cover',
      backgroundColor: readText(style.fill, DEFAULTS.background_color),
      borderWidth: readStrictNumber(style.borderWidth, 0, 0) * scale,
      borderColor: readText(style.borderColor, DEFAULTS.border_color),
      borderRadius: readStrictNumber(style.radius, 0, 0) * scale,
    },
    opacity: opacityFraction(style.opacity) ?? 1,
    zIndex: stackingIndex(document, element),
  }
}
