/*
 * Draws a probe component that hands each list it gets from the hook to a set, so the set's size
 * counts the distinct lists. Changes of host variables then show which of them produce a new list.
 */
import { createFakeVisualUIServices } from '@engine/testing/fakes/fake-visual-ui-services'
import { mount } from '@engine/testing/rigs/mount'
import type { VisualUIRuntimeServices } from '@engine/types/visual-ui-runtime'
import { flushSync } from 'react-dom'
import { expect, test } from 'vitest'
import { useMergedGalleryItems } from './use-gallery-items'

function Entries(props: { services: VisualUIRuntimeServices; onList(list: unknown): void }) {
  props.onList(useMergedGalleryItems(props.services, 'ext:shared', 'ext:slot', 'cg'))
  return null
}

test('the list of entries stays the same object until an entry changes', () => {
  const album = { entryId: 'gate', scenes: [{ sceneId: 'gate' }] }
  const { host, services } = createFakeVisualUIServices({ variables: { shared: [album], slot: [] } })
  const lists = new Set<unknown>()
  const entries = () => <Entries services={services} onList={(list) => lists.add(list)} />
  const { draw } = mount(entries())
  const change = (name: string, value: unknown) => {
    flushSync(() => host.setVariable(name, value))
    draw(entries())
  }
  change('playTime', 1)
  // The clone is equal in content but a different object, so a comparison by identity alone would
  // put a second list into the set.
  change('shared', structuredClone([album]))
  expect(lists.size).toBe(1)
  change('slot', [{ entryId: 'sea' }])
  // A set keeps insertion order, so its last member is the newest list.
  expect([...lists].at(-1)).toEqual([album, { entryId: 'sea' }])
})
