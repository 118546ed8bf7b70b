import { readOneOf, readStrictNumber } from '@engine/content/read'
import {
  type AutoWaitCursorAppearance,
  WAIT_CURSOR_ANIMATIONS,
  WAIT_CURSOR_SHAPES,
  type WaitCursorAnimation,
  type WaitCursorShape,
  type WaitCursorSource,
} from '@engine/types/slot-styles'
import { useState } from 'react'
import {
  type AssetUrlResolver,
  type InlineStyle,
  px,
  resolveSafeAssetUrl,
  safeVisualUIColor,
} from '../paint/css-values'

export const MIN_CURSOR_SIZE = 8
export const MAX_CURSOR_SIZE = 256
const MIN_CYCLE_MS = 100

export const WAIT_CURSOR_DEFAULTS = { size: 20, durationMs: 1000, accentColor: '#7fd4c8' }
export const AUTO_CURSOR_DEFAULTS = { size: 30, durationMs: 2500, accentColor: 'lightseagreen' }

export interface WaitCursorLook {
  source: WaitCursorSource
  imageUrl?: string
  shape: WaitCursorShape
  animation: WaitCursorAnimation
  durationMs: number
  primaryColor: string
  accentColor: string
  onImageError?: () => void
}

export function cycleDuration(value: unknown, fallback = WAIT_CURSOR_DEFAULTS.durationMs): number {
  return readStrictNumber(value, fallback, MIN_CYCLE_MS)
}

/** An image that fails gives way to the built-in shape, until the style names another image or source. */
export function useWaitCursorLook(
  appearance: AutoWaitCursorAppearance,
  defaults: typeof WAIT_CURSOR_DEFAULTS,
  resolveAssetUrl: AssetUrlResolver | undefined,
): WaitCursorLook {
  const source = appearance.source || 'legacy'
  const imageUrl = source === 'image' ? resolveSafeAssetUrl(appearance.icon_asset_id, resolveAssetUrl) : undefined
  const [failedUrl, setFailedUrl] = useState<string>()
  if (failedUrl !== undefined && failedUrl !== imageUrl) setFailedUrl(undefined)
  const showsImage = imageUrl !== undefined && imageUrl !== failedUrl

  return {
    source: source === 'legacy' || showsImage ? source : 'builtin',
    imageUrl,
    shape: readOneOf(appearance.shape, WAIT_CURSOR_SHAPES, 'diamond'),
    animation: readOneOf(appearance.animation, WAIT_CURSOR_ANIMATIONS, 'pulse'),
    durationMs: cycleDuration(appearance.duration_ms, defaults.durationMs),
    primaryColor: safeVisualUIColor(appearance.primary_color) ?? '#ffffff',
    accentColor: safeVisualUIColor(appearance.accent_color) ?? defaults.accentColor,
    onImageError: () => setFailedUrl(imageUrl),
  }
}

/** Authors' CSS may read these too. */
export function waitCursorVariables(size: number, look: WaitCursorLook): InlineStyle {
  return {
    '--dialogue-wait-cursor-size': px(size),
    '--dialogue-wait-cursor-duration': `${look.durationMs}ms`,
    '--dialogue-wait-cursor-primary': look.primaryColor,
    '--dialogue-wait-cursor-accent': look.accentColor,
  }
}
