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

interface DepthEntry {
  displayObject: Container
  parent: Container
  readonly shown: CharacterDepth
  readonly arriving: CharacterDepth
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
 * Every frame of a moving camera comes here, so the entries of the last projection are written over.
 */
export class CharacterDepthOrder {
  private readonly entries: DepthEntry[] = []
  private count = 0
  /** The order that lasts, while the characters are drawn in another. */
  private readonly lasting: Container[] = []

  begin(): void {
    this.count = 0
  }

  /** To be called in the order of the snapshot. Returns the entry, for the caller to fill in its depths. */
  add(displayObject: Container, poseLayer: number): Pick<DepthEntry, 'shown' | 'arriving'> | undefined {
    const { parent } = displayObject
    if (!parent) return undefined
    const snapshotOrder = this.count++
    const entry = this.entries[snapshotOrder] ?? createEntry(displayObject, parent)
    this.entries[snapshotOrder] = entry
    entry.displayObject = displayObject
    entry.parent = parent
    entry.shown.poseLayer = entry.arriving.poseLayer = poseLayer
    entry.shown.snapshotOrder = entry.arriving.snapshotOrder = snapshotOrder
    return entry
  }

  apply(): void {
    const { entries, lasting } = this
    entries.length = this.count
    entries.sort(byArrivingDepth)
    // Who comes or goes must find the others in the order that lasts. The same ones only exchange their places.
    if (!this.isLastingOrderOfEntries()) this.returnToLastingOrder()
    lasting.length = 0
    if (!this.isInShownOrder()) {
      for (const { displayObject } of entries) lasting.push(displayObject)
      entries.sort(byShownDepth)
    }
    if (!this.isInOrder()) arrangeInOwnPlaces(entries.map((entry) => entry.displayObject))
  }

  /** Leaves the characters in the order that lasts, and lets only the slots follow their depth. */
  applyToSlots(): void {
    this.returnToLastingOrder()
    this.entries.length = this.count
    this.entries.sort(byShownDepth)
  }

  /** Back to front. */
  slots(): CharacterDepthSlot[] {
    return this.entries.map(({ displayObject, parent, shown }) => ({ displayObject, parent, distance: shown.distance }))
  }

  private returnToLastingOrder(): void {
    if (this.lasting.length > 0) arrangeInOwnPlaces(this.lasting)
    this.lasting.length = 0
  }

  private isLastingOrderOfEntries(): boolean {
    const { entries, lasting } = this
    return lasting.length === entries.length && entries.every(({ displayObject }) => lasting.includes(displayObject))
  }

  private isInShownOrder(): boolean {
    let previous: DepthEntry | undefined
    for (const entry of this.entries) {
      if (previous && byShownDepth(previous, entry) > 0) return false
      previous = entry
    }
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

function createEntry(displayObject: Container, parent: Container): DepthEntry {
  const depth = { distance: 1, poseLayer: 0, focusStrength: 0, snapshotOrder: 0 }
  return { displayObject, parent, shown: { ...depth }, arriving: { ...depth } }
}
