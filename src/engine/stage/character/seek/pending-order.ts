import { type CharacterDepth, compareCharacterDepth } from '../../direction/projection/depth-order'
import type { CharacterOrder } from '../character-stage'

/**
 * Follows the order in which play would draw the characters. That order has a history which the end state does not
 * tell: sorted by depth under one camera, the characters stay so when the camera lets go of them or one is unbound.
 */
export class PendingOrder {
  private drawn: string[]
  private entered: string[]
  private isPoseLayered: boolean

  constructor(found: CharacterOrder) {
    this.drawn = found.drawn
    this.entered = found.entered
    this.isPoseLayered = found.isPoseLayered
  }

  get reached(): CharacterOrder {
    return { drawn: this.drawn, entered: this.entered, isPoseLayered: this.isPoseLayered }
  }

  enter(id: string): void {
    this.drawn.push(id)
    this.entered.push(id)
  }

  leave(id: string): void {
    this.drawn = this.drawn.filter((other) => other !== id)
    this.entered = this.entered.filter((other) => other !== id)
  }

  /** The counterpart of `applyCharacterPoseLayerOrder`. */
  sortByPoseLayer(layerOf: (id: string) => number): void {
    const wasLayered = this.isPoseLayered
    this.isPoseLayered = this.entered.some((id) => layerOf(id) !== 0)
    if (this.isPoseLayered || wasLayered) this.drawn = [...this.entered].sort((a, b) => layerOf(a) - layerOf(b))
  }

  /** The counterpart of `CharacterDepthOrder`: those that have a depth exchange the places they hold. */
  sortByDepth(depthOf: (id: string) => CharacterDepth | undefined): void {
    const bound = this.drawn.flatMap((id) => {
      const depth = depthOf(id)
      return depth ? { id, depth } : []
    })
    const sorted = [...bound].sort((a, b) => compareCharacterDepth(a.depth, b.depth))
    const successors = new Map(bound.map(({ id }, place) => [id, sorted[place]?.id]))
    this.drawn = this.drawn.map((id) => successors.get(id) ?? id)
  }
}
