import type { Container, Filter } from 'pixi.js'

const invalidationCallbacks = new WeakMap<Container, () => void>()
const continuousFilters = new WeakSet<Filter>()

export function registerRenderInvalidation(object: Container, callback: () => void): void {
  invalidationCallbacks.set(object, callback)
}

export function unregisterRenderInvalidation(object: Container): void {
  invalidationCallbacks.delete(object)
}

/** Asks whichever layer the object stands in for a new picture. */
export function requestRenderInvalidation(object: Container | null | undefined): void {
  for (let node = object; node; node = node.parent) {
    const callback = invalidationCallbacks.get(node)
    if (!callback) continue
    callback()
    return
  }
}

/** Marks a filter that changes with time alone: a layer showing it draws every frame. */
export function registerContinuousRender(filter: Filter): void {
  continuousFilters.add(filter)
}

export function unregisterContinuousRender(filter: Filter): void {
  continuousFilters.delete(filter)
}

export function requiresContinuousRender(filter: Filter | null | undefined): boolean {
  return filter ? continuousFilters.has(filter) : false
}
