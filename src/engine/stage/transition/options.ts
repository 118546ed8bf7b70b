/*
 * Turns loosely authored options into a complete set, so that reveals can read any field without
 * checking for it. The direction is checked against the list of the mode, and numbers are read
 * with a fallback and limits. Fields are filled in even when the mode has no use for them.
 */
import { readLooseNumber, readOneOf } from '@engine/content/read'
import type { SceneTransitionDirection, SceneTransitionMode, SceneTransitionOptions } from '@engine/types/scene'

export type ResolvedTransitionOptions = Required<Omit<SceneTransitionOptions, 'rule_uri'>>

/** The first is the default. */
type Directions = readonly [SceneTransitionDirection, ...SceneTransitionDirection[]]

const STRAIGHT: Directions = ['left-to-right', 'right-to-left', 'top-to-bottom', 'bottom-to-top']
const TURNING: Directions = ['clockwise', 'counterclockwise']

/**
 * Modes absent here accept only left-to-right. Blinds and barn-door share two words in opposite
 * order, which gives them different defaults.
 */
const DIRECTIONS: Partial<Record<SceneTransitionMode, Directions>> = {
  wipe: STRAIGHT,
  slide: STRAIGHT,
  rotate: TURNING,
  'radial-wipe': TURNING,
  'page-turn': ['left-to-right', 'right-to-left'],
  'barn-door': ['horizontal', 'vertical'],
  blinds: ['vertical', 'horizontal'],
  'diagonal-wipe': [
    'top-left-to-bottom-right',
    'top-right-to-bottom-left',
    'bottom-left-to-top-right',
    'bottom-right-to-top-left',
  ],
}

export function normalizeSceneTransitionOptions(
  mode: SceneTransitionMode,
  options: SceneTransitionOptions | undefined,
): ResolvedTransitionOptions {
  const directions = DIRECTIONS[mode] ?? ['left-to-right']
  // The fallback is needed twice: for an absent field and for a value that is no usable number.
  // For center_x NaN becomes 0.5, while a center_y of 7 is limited to 1. Counts are rounded after
  // limiting, and since their limits are whole numbers, rounding cannot leave the range.
  const number = (field: keyof SceneTransitionOptions, fallback: number, min: number, max: number) =>
    readLooseNumber(options?.[field] ?? fallback, fallback, min, max)
  return {
    direction: readOneOf(options?.direction, directions, directions[0]),
    strips: Math.round(number('strips', 12, 2, 64)),
    center_x: number('center_x', 0.5, 0, 1),
    center_y: number('center_y', 0.5, 0, 1),
    edge_softness: number('edge_softness', mode === 'rule' ? 0.055 : 0, 0, 0.2),
    zoom_scale: number('zoom_scale', 1.14, 1, 2),
    blur_strength: number('blur_strength', 16, 0, 32),
    mosaic_size: number('mosaic_size', 52, 2, 128),
    glitch_strength: number('glitch_strength', 1, 0, 1),
    glitch_color_shift: number('glitch_color_shift', 0.045, 0, 0.08),
    glitch_scanlines: Math.round(number('glitch_scanlines', 17, 4, 64)),
    page_perspective: number('page_perspective', 0.5, 0, 1),
    page_shadow: number('page_shadow', 0.38, 0, 1),
  }
}
