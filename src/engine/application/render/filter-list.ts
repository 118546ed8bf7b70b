import type { Container, Filter } from 'pixi.js'
import { requestRenderInvalidation, requiresContinuousRender } from './render-invalidation'

const NO_FILTERS: readonly Filter[] = []

const OWN_RANK = -1
const MASK_RANK = Number.MAX_SAFE_INTEGER
const lensRanks = new WeakMap<Filter, number>()

/** Makes the filter a lens, with its place in the chain of lenses from 0 on. To be called before it is attached. */
export function markAsLens(filter: Filter, chainPlace: number): void {
  lensRanks.set(filter, chainPlace)
}

function rankOf(filter: Filter): number {
  if ('isStageMaskFilter' in filter && filter.isStageMaskFilter === true) return MASK_RANK
  return lensRanks.get(filter) ?? OWN_RANK
}

export function filtersOf(object: Container): readonly Filter[] {
  return (object.destroyed ? undefined : object.filters) ?? NO_FILTERS
}

export function hasContinuousFilter(object: Container): boolean {
  return filtersOf(object).some(requiresContinuousRender)
}

/**
 * The one way to change a filter list: lists are frozen, several owners share one, and a destroyed object throws.
 * Every list has one order: the object's own filters, the lenses in chain order, the stage masks (filters whose
 * `isStageMaskFilter` is true). Takes `previous` off and puts `next` behind the others of their kind. Returns whether
 * the list changed.
 */
export function replaceFilters(object: Container, previous: Iterable<Filter>, next: readonly Filter[]): boolean {
  if (object.destroyed) return false
  const own = new Set([...previous, ...next])
  const current = filtersOf(object)
  const filters = [...current.filter((filter) => !own.has(filter)), ...next]
  filters.sort((first, second) => rankOf(first) - rankOf(second))
  if (filters.length === current.length && filters.every((filter, index) => filter === current[index])) return false
  object.filters = filters.length > 0 ? filters : null
  requestRenderInvalidation(object)
  return true
}

/** A filter that is already there keeps its place. */
export function attachFilter(object: Container, filter: Filter): void {
  if (!filtersOf(object).includes(filter)) replaceFilters(object, NO_FILTERS, [filter])
}

export function detachFilter(object: Container, filter: Filter): void {
  replaceFilters(object, [filter], NO_FILTERS)
}
