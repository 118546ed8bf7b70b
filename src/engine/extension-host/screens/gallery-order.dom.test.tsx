import { mount } from '@engine/testing/rigs/mount'
import { DEFAULT_SHELL_EXTENSION_ID } from '@engine/types/extension'
import { expect, onTestFinished, test } from 'vitest'
import { createScopedSettings } from '../settings/scoped-settings'
import { useGalleryOrder } from './gallery-order'

const UNLOCKED = `ext:${DEFAULT_SHELL_EXTENSION_ID}.unlocked`

function Order({ query }: { query: Parameters<typeof useGalleryOrder> }) {
  return useGalleryOrder(...query).map(({ entryId }) => entryId)
}

test.each([
  [`${UNLOCKED}MusicShared`, '', undefined, 'music'],
  ['', `${UNLOCKED}FragmentsSlot`, undefined, 'fragment'],
  [`${UNLOCKED}Slot`, '', undefined, 'cg'],
  ['ext:town.songs', '', 'music', 'music'],
] as const)('the sources %j and %j with the kind %s are ordered as %s', (shared, slot, kind, expected) => {
  const settings = createScopedSettings(DEFAULT_SHELL_EXTENSION_ID, 'gallery-screen')
  for (const entryId of ['cg', 'music', 'fragment']) {
    settings.set(`${entryId}Order`, [{ entryId }, null])
    onTestFinished(() => settings.set(`${entryId}Order`, undefined))
  }
  expect(mount(<Order query={[shared, slot, kind]} />).host.textContent).toBe(expected)
})
