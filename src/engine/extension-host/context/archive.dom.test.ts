import { shownToasts } from '@engine/testing/probes/toasts'
import { mount } from '@engine/testing/rigs/mount'
import { createDevice, launchGame } from '@engine/testing/rigs/saving-game'
import { ARCHIVE_DATA_TABLE } from '@engine/types/datastore'
import { createElement } from 'react'
import { expect, test } from 'vitest'
import { createEngineSDKContext } from './create-context'

test('loading a save that another tab has deleted says so, and takes it off the page', async () => {
  const device = createDevice('browser')
  const { engine, thumbnail } = await launchGame(device)
  thumbnail.mockResolvedValue('')
  const { archive } = createEngineSDKContext(engine, {})
  await archive.save(1)
  await archive.save(2)
  const { host: page } = mount(
    createElement(
      () =>
        `saves: ${archive
          .useSlots()
          .map(({ id }) => id)
          .sort()}`,
    ),
  )
  await expect.poll(() => page.textContent).toBe('saves: 1,2')
  await device.datastore.delete(ARCHIVE_DATA_TABLE, 2)
  await archive.load(2)
  expect(shownToasts()).toEqual(['!此存档已不存在'])
  await expect.poll(() => page.textContent).toBe('saves: 1')
})
