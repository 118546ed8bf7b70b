/*
 * Stores several gallery orders in the settings and checks which one `useGalleryOrder` picks for a
 * pair of sources and a kind.
 */
import { mount } from '@engine/testing/rigs/mount'
import { DEFAULT_SHELL_EXTENSION_ID } from '@engine/types/extension'
import { expect, onTestFinished, test } from 'vitest'
import { createScopedSettings } from '../settings/scoped-settings'
import { useGalleryOrder } from './gallery-order'

const shellList = (name: string) => `ext:${DEFAULT_SHELL_EXTENSION_ID}.unlocked${name}`

function Order({ query }: { query: Parameters<typeof useGalleryOrder> }) {
  return useGalleryOrder(...query).map(({ entryId }) => entryId)
}

// Shell lists lead to the order stored for their type. Other pairs are looked up by scope, with
// 'cg' where no kind is given: `ext:town.songs` and an empty slot find `song` as music, but
// `picture` without a kind. A mixed or empty pair gives nothing.
test.each([
  [shellList('MusicShared'), shellList('MusicSlot'), undefined, 'music'],
  [shellList('FragmentsShared'), shellList('FragmentsSlot'), undefined, 'fragment'],
  [shellList('Shared'), shellList('Slot'), undefined, 'cg'],
  ['ext:town.songs', '', 'music', 'song'],
  ['ext:town.songs', '', undefined, 'picture'],
  ['ext:town.songs', shellList('Slot'), 'music', ''],
  ['', '', 'music', ''],
] as const)('the sources %j and %j with the kind %s are ordered as %j', (sharedSource, slotSource, kind, expected) => {
  const settings = createScopedSettings(DEFAULT_SHELL_EXTENSION_ID, 'gallery-screen')
  const stored = {
    cgOrder: [{ entryId: 'cg' }, null],
    musicOrder: [{ entryId: 'music' }],
    fragmentOrder: [{ entryId: 'fragment' }],
    // As projects store them.
    sourceOrders: [
      { scope: 'music:["ext:town.songs",""]', entryId: 'song' },
      { scope: 'cg:["ext:town.songs",""]', entryId: 'picture' },
    ],
  }
  for (const [key, value] of Object.entries(stored)) {
    settings.set(key, value)
    // Clears each key again, so that no order carries over into the next row.
    onTestFinished(() => settings.set(key, undefined))
  }
  expect(mount(<Order query={[sharedSource, slotSource, kind]} />).host.textContent).toBe(expected)
})
