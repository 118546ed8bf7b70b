import { QEV_SPRITE_ID_WITH_SCENE, type QEVEffect } from '@engine/types/render'
import type { StageSprite } from '@engine/types/sprite'
import type { Container } from 'pixi.js'

function belongsTo(ancestor: Container, object: Container): boolean {
  for (let parent = object.parent; parent; parent = parent.parent) {
    if (parent === ancestor) return true
  }
  return false
}

export function childIndex(parent: Container, child: Container): number {
  return parent.children.indexOf(child)
}

/** Moves the object into the reference's parent, right beneath ("before") or above ("after") the reference. */
export function placeNextTo(object: Container, reference: Container, side: 'before' | 'after'): void {
  const { parent } = reference
  if (!parent) return
  if (parent.children[childIndex(parent, reference) + (side === 'before' ? -1 : 1)] === object) return
  object.removeFromParent()
  parent.addChildAt(object, childIndex(parent, reference) + (side === 'before' ? 0 : 1))
}

export function raiseToTop(container: Container, object: Container): void {
  if (object.parent === container) container.setChildIndex(object, container.children.length - 1)
}

/** Keeps effects beside the scene layers they are anchored to. One whose layer is gone waits on top, hidden. */
export function syncSceneEffectPlacements(
  container: Container,
  effects: readonly QEVEffect[],
  getSprite: (id: string) => StageSprite | undefined,
): void {
  const groups = new Map<Container, Record<'before' | 'after', Container[]>>()
  for (const { scenePlacement, parentSprite } of effects) {
    if (!scenePlacement) continue
    const object = parentSprite.rawSprite
    const anchor = getSprite(QEV_SPRITE_ID_WITH_SCENE(scenePlacement.sceneId, scenePlacement.layerId))?.rawSprite
    if (!anchor || anchor === object || !belongsTo(container, anchor)) {
      object.visible = false
      if (object.parent !== container) container.addChild(object)
      continue
    }
    object.visible = anchor.visible
    object.alpha = anchor.alpha
    const group = groups.get(anchor) ?? { before: [], after: [] }
    group[scenePlacement.side === 'before' ? 'before' : 'after'].push(object)
    groups.set(anchor, group)
  }
  for (const [anchor, { before, after }] of groups) {
    placeInRow(before.reverse(), anchor, 'before')
    placeInRow(after, anchor, 'after')
  }
}

function placeInRow(nearestFirst: readonly Container[], anchor: Container, side: 'before' | 'after'): void {
  let reference = anchor
  for (const object of nearestFirst) {
    placeNextTo(object, reference, side)
    reference = object
  }
}

/**
 * Sorts the sprites by pose layer within the places they already hold; other children stay where they are.
 * Returns whether any has a pose layer. Pass that as `force` next time, so that the plain order comes back once.
 */
export function applyCharacterPoseLayerOrder(sprites: readonly StageSprite[], force = false): boolean {
  const isLayered = sprites.some((sprite) => sprite.getCharacterPoseLayer() !== 0)
  if (!isLayered && !force) return false

  const sorted = [...sprites].sort((a, b) => a.getCharacterPoseLayer() - b.getCharacterPoseLayer())
  arrangeInOwnPlaces(sorted.map((sprite) => sprite.rawSprite))
  return isLayered
}

/** Siblings among these objects exchange the places they hold until they stand in this order; other children stay. */
export function arrangeInOwnPlaces(backToFront: readonly Container[]): void {
  const siblings = new Map<Container, Container[]>()
  for (const object of backToFront) {
    if (object.parent) siblings.set(object.parent, [...(siblings.get(object.parent) ?? []), object])
  }
  for (const [parent, objects] of siblings) {
    const slots = objects.map((object) => childIndex(parent, object)).sort((a, b) => a - b)
    for (const [rank, slot] of slots.entries()) {
      const object = objects[rank]
      const occupant = parent.children[slot]
      if (object && occupant && object !== occupant) parent.swapChildren(object, occupant)
    }
  }
}
