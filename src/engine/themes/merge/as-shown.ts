import { isRecord } from '@engine/base/records'
import { mapValues } from '@engine/content/members'
import { sameValue } from './same-value'
import { byId, isElementList, isIdentified, listOf, memberOf } from './values'

/** The new rendering, with the values of the stored page that are still as an earlier one made them. */
export function asShown<Value>(rendering: Value, earlier: unknown, stored: unknown): Value
export function asShown(rendering: unknown, earlier: unknown, stored: unknown): unknown {
  if (isElementList(rendering)) {
    const [earlierById, storedById] = [byId(elementsOf(earlier)), byId(elementsOf(stored))]
    return rendering.map((element) => asShown(element, earlierById.get(element.id), storedById.get(element.id)))
  }
  if (isRecord(rendering)) {
    return mapValues(rendering, (member, key) => asShown(member, memberOf(earlier, key), memberOf(stored, key)))
  }
  return stored !== undefined && sameValue(earlier, stored) ? stored : rendering
}

function elementsOf(value: unknown) {
  return listOf(value).filter(isIdentified)
}
