import type { Rect, Size } from '@engine/base/coordinates'

export type CharacterStageLayer = 'overlay' | 'normal'

/** Where a character stands on screen, in the pixels in which extension screens are laid out. */
export interface CharacterStagePlacement {
  /** The character that was found. */
  characterId: string
  /** The character layer on which it stands. */
  layer: CharacterStageLayer
  /** False while the character is hidden or fully transparent. */
  visible: boolean
  /** From 0 to 1. */
  opacity: number
  /** The size of the whole screen in these pixels. */
  viewport: Size
  /** The box of the character's picture in its own coordinates. */
  localBounds: Rect
  /** Maps a point (x, y) of `localBounds` to the screen: (a·x + c·y + tx, b·x + d·y + ty), as CSS `matrix()` does. */
  transform: { a: number; b: number; c: number; d: number; tx: number; ty: number }
}

/** A reference is a character id, or "overlay:ID" or "normal:ID" to look on one layer only. */
export interface CharacterPlacementAPI {
  /** Returns where the character stands now, or null when it is not on stage. */
  getStagePlacement(reference: string): CharacterStagePlacement | null
  /** A React hook: the same, rendering again whenever the character has visibly moved or faded. */
  useStagePlacement(reference: string): CharacterStagePlacement | null
}
