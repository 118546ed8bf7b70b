import { isRecord } from '@engine/base/records'
import { presentMembers } from '@engine/content/members'
import { sameValue } from './same-value'
import { byId, elementsOf, isElementList, memberOf, presentKeys } from './values'

/** The new rendering, with the values of the stored page that are still as an earlier one made them. */
export function asShown<Value>(rendering: Value, earlier: unknown, stored: unknown): Value
export function asShown(rendering: unknown, earlier: unknown, stored: unknown): unknown {
  if (isElementList(rendering)) {
    const [earlierById, storedById] = [byId(elementsOf(earlier)), byId(elementsOf(stored))]
    const inRendering = byId(rendering)
    const others = [...storedById.values()].filter(({ id }) => !inRendering.has(id))
    return [
      ...rendering.map((element) => asShown(element, earlierById.get(element.id), storedById.get(element.id))),
      ...others.filter((element) => sameValue(earlierById.get(element.id), element)),
    ]
  }
  if (isRecord(rendering)) {
    const members = presentKeys(rendering, stored).map((key) => [
      key,
      asShown(memberOf(rendering, key), memberOf(earlier, key), memberOf(stored, key)),
    ])
    return presentMembers(Object.fromEntries(members))
  }
  return stored !== undefined && sameValue(earlier, stored) ? stored : rendering
}
