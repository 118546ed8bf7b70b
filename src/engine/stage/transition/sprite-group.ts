import { requestRenderInvalidation } from '@engine/application/render/render-invalidation'
import { childIndex } from '@engine/application/render/stage-order'
import { Container } from 'pixi.js'
import type { TransitionSprite } from './request'

/** The display objects of those sprites that stand right in the container, each once. */
export function childrenAmong(container: Container, sprites: readonly TransitionSprite[]): Container[] {
  return [...new Set(sprites.map((sprite) => sprite.rawSprite))].filter((object) => object.parent === container)
}

export function insertChild(container: Container, child: Container, index: number): void {
  container.addChildAt(child, Math.min(index, container.children.length))
}

/** Takes the objects out of their places and returns the group that now holds them; it has no place yet. */
export function gather(objects: readonly Container[]): Container {
  const group = new Container({ label: 'scene-transition' })
  for (const object of objects) group.addChild(object)
  return group
}

/**
 * Leaves the group's children where the group stood and destroys it. They need not be those it began with: a sprite
 * may have been removed meanwhile, and an effect anchored to a layer follows it into the group.
 */
export function disband(group: Container): void {
  const { parent } = group
  if (parent) {
    for (const child of [...group.children]) parent.addChildAt(child, childIndex(parent, group))
    requestRenderInvalidation(parent)
  }
  group.destroy()
}
