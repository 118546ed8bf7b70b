import { arrangeInOwnPlaces } from '@engine/application/render/stage-order'
import type { CharacterDepthSlot } from '@engine/types/stage'
import type { Container } from 'pixi.js'

const TOLERANCE = 0.0001

export interface CharacterDepth {
  distance: number
  poseLayer: number
  focusStrength: number
  snapshotOrder: number
}

interface DepthEntry extends CharacterDepthSlot {
  shown: CharacterDepth
  arriving: CharacterDepth
}

/** The earlier entry is drawn further back. */
export function compareCharacterDepth(a: CharacterDepth, b: CharacterDepth): number {
  return compareShownDepth(a, b) || a.snapshotOrder - b.snapshotOrder
}

function compareShownDepth(a: CharacterDepth, b: CharacterDepth): number {
  if (a.poseLayer !== b.poseLayer) return a.poseLayer - b.poseLayer
  if (Math.abs(a.distance - b.distance) > TOLERANCE) return b.distance - a.distance
  if (Math.abs(a.focusStrength - b.focusStrength) > TOLERANCE) return a.focusStrength - b.focusStrength
  return 0
}

const byShownDepth = (a: DepthEntry, b: DepthEntry) => compareShownDepth(a.shown, b.shown)
const byArrivingDepth = (a: DepthEntry, b: DepthEntry) => compareCharacterDepth(a.arriving, b.arriving)

/**
 * Sorts the characters of one projection by depth. An order lasts when the cameras let go of the characters, so it is
 * made of where they are going: how far they have come by then is chance. On the way they are drawn as they stand.
 */
export class CharacterDepthOrder {
  private entries: DepthEntry[] = []
  private isPassing = false

  /** Puts those who are on the way back into the order that lasts, also when no camera sorts them any more. */
  begin(): void {
    if (this.isPassing) this.arrange(byArrivingDepth)
    this.isPassing = false
    this.entries = []
  }

  add(displayObject: Container, shown: CharacterDepth, arriving: CharacterDepth): void {
    const { parent } = displayObject
    if (parent) this.entries.push({ displayObject, parent, distance: shown.distance, shown, arriving })
  }

  apply(): void {
    this.arrange(byArrivingDepth)
    this.isPassing = this.arrange(byShownDepth)
  }

  /** Leaves the characters as they are drawn, and lets only the slots follow their depth. */
  applyToSlots(): void {
    this.entries.sort(byShownDepth)
  }

  /** Back to front. */
  slots(): CharacterDepthSlot[] {
    return this.entries.map(({ displayObject, parent, distance }) => ({ displayObject, parent, distance }))
  }

  /** Returns whether anybody had to move. */
  private arrange(compare: (a: DepthEntry, b: DepthEntry) => number): boolean {
    this.entries.sort(compare)
    if (this.isInOrder()) return false
    arrangeInOwnPlaces(this.entries.map((entry) => entry.displayObject))
    return true
  }

  /** The usual case, told without building any list. */
  private isInOrder(): boolean {
    let lastIndex = -1
    for (const { displayObject, parent } of this.entries) {
      const index = parent.children.indexOf(displayObject)
      if (index <= lastIndex || parent !== this.entries[0]?.parent) return false
      lastIndex = index
    }
    return true
  }
}
