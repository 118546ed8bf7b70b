import { pairV2ToString } from '@engine/base/coordinates'
import { finiteOr, nonNegativeNumberOr, positiveOr } from '@engine/base/numbers'
import { isRecord } from '@engine/base/records'
import { readBoolean, readOneOf, readRecord, readText } from '@engine/content/read'
import {
  type DialogueWaitCursorV1,
  type SpeakerPortraitAppearance,
  type SpeakerPortraitLayout,
  WAIT_CURSOR_ANIMATIONS,
  WAIT_CURSOR_SHAPES,
  type WaitCursorAppearance,
  type WaitCursorLayout,
} from '@engine/types/slot-styles'
import { DIALOGUE_ANCHORS } from '@engine/types/visual-ui'
import {
  DEFAULT_CUSTOM_DIALOGUE_WAIT_CURSOR as CUSTOM_CURSOR,
  DEFAULT_DIALOGUE_BOX_V2_CONFIG,
  DEFAULT_SPEAKER_PORTRAIT_APPEARANCE,
  DEFAULT_SPEAKER_PORTRAIT_LAYOUT,
} from '@engine/ui/built-in/default-styles'
import { v1PairToV2 } from './pairs'

interface WaitCursorV2 extends Pick<WaitCursorLayout, 'position' | 'offset'> {
  appearance: WaitCursorAppearance
}

/** A style without a cursor record of its own gets the legacy cursor. */
export function waitCursorV1ToV2(cursor: unknown): WaitCursorV2 {
  const { layout, appearance } = DEFAULT_DIALOGUE_BOX_V2_CONFIG
  const { position, offset } = layout.wait_cursor
  if (!isRecord(cursor)) {
    return { position, offset: [...offset], appearance: { ...appearance.wait_cursor, source: 'legacy' } }
  }
  const icon = readText(readRecord(cursor.icon).uri, CUSTOM_CURSOR.icon.uri).trim()
  return {
    position: readOneOf(cursor.position, DIALOGUE_ANCHORS, CUSTOM_CURSOR.position),
    offset: v1PairToV2(cursor.offset, v1PairToV2(CUSTOM_CURSOR.offset, offset)),
    appearance: {
      source: icon ? 'image' : 'builtin',
      icon_asset_id: icon,
      shape: readOneOf(cursor.shape, WAIT_CURSOR_SHAPES, CUSTOM_CURSOR.shape),
      size: finiteOr(cursor.size, CUSTOM_CURSOR.size),
      animation: readOneOf(cursor.animation, WAIT_CURSOR_ANIMATIONS, CUSTOM_CURSOR.animation),
      duration_ms: finiteOr(cursor.duration_ms, CUSTOM_CURSOR.duration_ms),
      primary_color: readText(cursor.primary_color, CUSTOM_CURSOR.primary_color),
      accent_color: readText(cursor.accent_color, CUSTOM_CURSOR.accent_color),
    },
  }
}

export function waitCursorV2ToV1(layout: WaitCursorLayout, appearance: WaitCursorAppearance): DialogueWaitCursorV1 {
  const { source, icon_asset_id, shape, size, animation, duration_ms, primary_color, accent_color } = appearance
  return {
    icon: { uri: source === 'image' ? readText(icon_asset_id) : '' },
    shape: readOneOf(shape, WAIT_CURSOR_SHAPES, CUSTOM_CURSOR.shape),
    size,
    position: layout.position,
    offset: pairV2ToString(layout.offset),
    animation,
    duration_ms,
    primary_color,
    accent_color,
  }
}

/** Both forms name the portrait's fields alike, so this and the next reader serve either direction. */
export function readSpeakerPortraitLayout(value: unknown): SpeakerPortraitLayout {
  const portrait = readRecord(value)
  const defaults = DEFAULT_SPEAKER_PORTRAIT_LAYOUT
  return {
    visible: readBoolean(portrait.visible, defaults.visible),
    placement: readOneOf(portrait.placement, ['left', 'right'], defaults.placement),
    size: positiveOr(portrait.size, defaults.size),
    edge_offset: finiteOr(portrait.edge_offset, defaults.edge_offset),
    bottom_offset: finiteOr(portrait.bottom_offset, defaults.bottom_offset),
    text_gap: nonNegativeNumberOr(portrait.text_gap, defaults.text_gap),
  }
}

export function readSpeakerPortraitAppearance(value: unknown): SpeakerPortraitAppearance {
  const portrait = readRecord(value)
  const defaults = DEFAULT_SPEAKER_PORTRAIT_APPEARANCE
  return {
    object_fit: readOneOf(portrait.object_fit, ['cover', 'contain'], defaults.object_fit),
    background_color: readText(portrait.background_color) || defaults.background_color,
    border_width: nonNegativeNumberOr(portrait.border_width, defaults.border_width),
    border_color: readText(portrait.border_color) || defaults.border_color,
    border_radius: nonNegativeNumberOr(portrait.border_radius, defaults.border_radius),
  }
}
