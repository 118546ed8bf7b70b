/*
 * Puts the display objects of characters into drawing order within their parent, back to front. A
 * pass runs begin, then add for the characters, then apply, and slots gives a sorted result only
 * after that. The entry records outlive a pass and are filled again, with count telling how many
 * of them belong to the current one.
 */
import { arrangeInOwnPlaces } from '@engine/application/render/stage-order'
import type { CharacterDepthSlot, StageCharacter } from '@engine/types/stage'
import type { Container } from 'pixi.js'

const TOLERANCE = 0.0001

export interface CharacterDepth {
  distance: number
  poseLayer: number
  focusStrength: number
  snapshotOrder: number
}

interface DepthEntry extends CharacterDepth, CharacterDepthSlot {}

/** The earlier entry is drawn further back. */
export function compareCharacterDepth(a: CharacterDepth, b: CharacterDepth): number {
  if (a.poseLayer !== b.poseLayer) return a.poseLayer - b.poseLayer
  // The larger distance comes first: 2 against 1 gives 1 - 2 = -1. Gaps up to 0.0001 count as
  // equal and leave the choice to the focus.
  if (Math.abs(a.distance - b.distance) > TOLERANCE) return b.distance - a.distance
  if (Math.abs(a.focusStrength - b.focusStrength) > TOLERANCE) return a.focusStrength - b.focusStrength
  return a.snapshotOrder - b.snapshotOrder
}

/** Sorts the characters of one projection by depth. The entries of the last projection are written over. */
export class CharacterDepthOrder {
  private readonly entries: DepthEntry[] = []
  private count = 0

  begin(): void {
    this.count = 0
  }

  /** To be called in the order of the snapshot. */
  add(character: StageCharacter, displayObject: Container, distance: number, poseLayer: number): void {
    const { parent } = displayObject
    if (!parent) return
    const focusStrength = character.focus?.centerStrength ?? 0
    // Counted only after the parent check, so a skipped character leaves no hole in the entries.
    const snapshotOrder = this.count++
    const entry = this.entries[snapshotOrder]
    if (!entry) {
      this.entries.push({ displayObject, parent, distance, poseLayer, focusStrength, snapshotOrder })
      return
    }
    entry.displayObject = displayObject
    entry.parent = parent
    entry.distance = distance
    entry.poseLayer = poseLayer
    entry.focusStrength = focusStrength
    entry.snapshotOrder = snapshotOrder
  }

  apply(): void {
    // Drops the records left from a larger pass before they can be sorted in.
    this.entries.length = this.count
    this.entries.sort(compareCharacterDepth)
    if (!this.isInOrder()) arrangeInOwnPlaces(this.entries.map((entry) => entry.displayObject))
  }

  /** Back to front. */
  slots(): CharacterDepthSlot[] {
    return this.entries.map(({ displayObject, parent, distance }) => ({ displayObject, parent, distance }))
  }

  /** The usual case, told without building any list. */
  private isInOrder(): boolean {
    let lastIndex = -1
    for (const { displayObject, parent } of this.entries) {
      const index = parent.children.indexOf(displayObject)
      // A child missing from its parent has index -1 and fails here too.
      if (index <= lastIndex || parent !== this.entries[0]?.parent) return false
      lastIndex = index
    }
    return true
  }
}
