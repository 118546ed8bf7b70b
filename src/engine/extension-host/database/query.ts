/*
 * Selects, sorts and pages documents held in memory. `matchesFilter` turns a filter into a list of
 * tests that must all pass, calling itself for `$and` and `$or`, while `applyFindOptions` works on
 * whatever list it is given. Both reach nested fields by splitting a dotted path into names
 * beforehand, so the splitting is not repeated for each document.
 */
import { isRecord } from '@engine/base/records'
import type { DatabaseFieldOperators, DatabaseFilter, DatabaseFindOptions } from '../../../sdk/api/database'
import { equalAsJson } from './documents'
import { getField } from './field-path'

type DocumentTest = (document: unknown) => boolean

/** Reads the filter once, for a test that then runs over a whole table. */
export function matchesFilter({ $and, $or, ...fields }: DatabaseFilter): DocumentTest {
  const tests = $and?.map(matchesFilter) ?? []
  const alternatives = $or?.map(matchesFilter)
  // An empty `$or` has no alternative that could pass, so it selects nothing, whereas an empty
  // `$and` adds no test and selects everything.
  if (alternatives) tests.push((document) => alternatives.some((test) => test(document)))
  for (const [path, wanted] of Object.entries(fields)) {
    if (wanted === undefined) continue
    const names = path.split('.')
    // A plain value is shorthand for `$eq`, which leaves one form to evaluate.
    const operators = isOperatorRecord(wanted) ? wanted : { $eq: wanted }
    tests.push((document) => matchesOperators(getField(document, names), operators))
  }
  return (document) => tests.every((test) => test(document))
}

/** Sorts stably and takes the page. The documents themselves are not copied. */
export function applyFindOptions<Document>(
  documents: readonly Document[],
  { sort, skip = 0, limit }: DatabaseFindOptions,
): Document[] {
  const start = wholeCount(skip)
  const sorted = sort ? sortDocuments(documents, sort) : documents
  // The limit counts from the start of the page: skip 1 and limit 2 give `slice(1, 3)`.
  return sorted.slice(start, limit === undefined ? undefined : start + wholeCount(limit))
}

function isOperatorRecord(value: unknown): value is DatabaseFieldOperators {
  // One key with a `$` is enough. A record with only unknown operators therefore sets no condition
  // and is not compared as a value.
  return isRecord(value) && Object.keys(value).some((key) => key.startsWith('$'))
}

function matchesOperators(field: unknown, operators: DatabaseFieldOperators): boolean {
  const { $exists, $eq, $ne, $in, $contains, $gt, $gte, $lt, $lte } = operators
  // Only undefined switches an operator off, so `$eq: null` is a real condition. An empty `$in`
  // list matches nothing.
  return (
    ($exists === undefined || $exists === (field !== undefined)) &&
    ($eq === undefined || equalAsJson(field, $eq)) &&
    ($ne === undefined || !equalAsJson(field, $ne)) &&
    (!$in || $in.some((option) => equalAsJson(field, option))) &&
    ($contains === undefined || contains(field, $contains)) &&
    ($gt === undefined || orderAgainst(field, $gt) > 0) &&
    ($gte === undefined || orderAgainst(field, $gte) >= 0) &&
    ($lt === undefined || orderAgainst(field, $lt) < 0) &&
    ($lte === undefined || orderAgainst(field, $lte) <= 0)
  )
}

function contains(field: unknown, wanted: unknown): boolean {
  if (Array.isArray(field)) return field.some((element) => equalAsJson(element, wanted))
  return typeof field === 'string' && typeof wanted === 'string' && field.includes(wanted)
}

/**
 * NaN, which fails every comparison, for a pair that has no order. Texts compare by the device's language here, and by
 * code units in a sort.
 */
function orderAgainst(field: unknown, bound: unknown): number {
  if (typeof field === 'number' && typeof bound === 'number') return field - bound
  return typeof field === 'string' && typeof bound === 'string' ? field.localeCompare(bound) : Number.NaN
}

function sortDocuments<Document>(documents: readonly Document[], sort: Record<string, number>): Document[] {
  const keys = Object.entries(sort).map(([path, direction]) => ({ names: path.split('.'), direction }))
  // Sorting happens in place, so it works on a copy. A later key counts only where the earlier
  // ones give 0.
  return [...documents].sort((a, b) => {
    for (const { names, direction } of keys) {
      const order = compareValues(getField(a, names), getField(b, names)) * direction
      if (order) return order
    }
    return 0
  })
}

/** For ascending order, in which a missing value comes last. */
function compareValues(a: unknown, b: unknown): number {
  if (a === b) return 0
  if (a === undefined || b === undefined) return a === undefined ? 1 : -1
  if (typeof a === 'number' && typeof b === 'number') return a - b
  if (typeof a === 'string' && typeof b === 'string') return a < b ? -1 : 1
  // Mixed kinds and objects are ordered by their JSON text, so the number 5 is compared as `5`
  // with the text `"5"`, quotes included.
  return JSON.stringify(a).localeCompare(JSON.stringify(b), 'zh-CN')
}

function wholeCount(count: number): number {
  // `|| 0` turns NaN into 0, and `Math.max` raises negative counts to 0.
  return Math.max(0, Math.trunc(count) || 0)
}
