import type { Container } from 'pixi.js'

export function copyDisplayState(from: Container, to: Container): void {
  to.position.copyFrom(from.position)
  to.scale.copyFrom(from.scale)
  to.skew.copyFrom(from.skew)
  to.rotation = from.rotation
  to.alpha = from.alpha
  to.visible = from.visible
}

/** Puts `next` exactly where `previous` stands, in the drawing order too. A failure leaves `previous` standing. */
export function replaceDisplayObject(previous: Container, next: Container): void {
  copyDisplayState(previous, next)
  const { parent } = previous
  if (!parent) return
  const index = parent.getChildIndex(previous)
  parent.removeChild(previous)
  try {
    parent.addChildAt(next, Math.min(index, parent.children.length))
  } catch (error) {
    if (next.parent === parent) parent.removeChild(next)
    if (previous.parent !== parent) parent.addChildAt(previous, Math.min(index, parent.children.length))
    throw error
  }
}

export function resetDisplayState(object: Container): void {
  object.position.set(0)
  object.scale.set(1)
  object.skew.set(0)
  object.pivot.set(0)
  object.rotation = 0
  object.alpha = 1
  object.visible = true
}
