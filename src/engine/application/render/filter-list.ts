import type { Container, Filter } from 'pixi.js'
import { requestRenderInvalidation, requiresContinuousRender } from './render-invalidation'

const NO_FILTERS: readonly Filter[] = []

export function filtersOf(object: Container): readonly Filter[] {
  return (object.destroyed ? undefined : object.filters) ?? NO_FILTERS
}

export function hasContinuousFilter(object: Container): boolean {
  return filtersOf(object).some(requiresContinuousRender)
}

/**
 * The one way to change a filter list: lists are frozen, several owners share one, and a destroyed object throws.
 * Takes `previous` off and puts `next` behind the filters of others. Answers whether the list changed.
 */
export function replaceFilters(object: Container, previous: Iterable<Filter>, next: readonly Filter[]): boolean {
  if (object.destroyed) return false
  const own = new Set([...previous, ...next])
  const current = filtersOf(object)
  const filters = [...current.filter((filter) => !own.has(filter)), ...next]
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
