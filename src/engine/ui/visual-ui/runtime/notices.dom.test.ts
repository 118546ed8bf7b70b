import { fake } from '@engine/testing/fakes/fake'
import { createFakeVisualUIHost } from '@engine/testing/fakes/fake-visual-ui-host'
import { shownToasts } from '@engine/testing/probes/toasts'
import { INTERNAL_SYSTEM_SLOT } from '@engine/types/system-slots'
import type { ArchiveSlotSummary, VisualUIHost } from '@engine/types/visual-ui-runtime'
import { expect, test } from 'vitest'
import { runVisualUIAction } from './actions'
import { runVisualUIToolbarAction } from './toolbar-actions'

const byToolbar = (action: 'quickSave' | 'quickLoad') => (host: VisualUIHost) => runVisualUIToolbarAction(action, host)
const byButton = (type: string) => (host: VisualUIHost) =>
  runVisualUIAction({ type, slotId: 3, confirmOverwrite: false }, host)

test.each([
  ['the toolbar', byToolbar('quickSave'), byToolbar('quickLoad')],
  ['a button', byButton('archive.quickSave'), byButton('archive.quickLoad')],
])('%s tells of a quick save and of failures, but not that there is nothing to load', async (_, save, load) => {
  const host = createFakeVisualUIHost()
  await save(host)
  await load(host)
  host.archive.quickLoad.mockResolvedValue(false)
  await load(host)
  host.archive.quickSave.mockRejectedValue(new Error('disk full'))
  host.archive.quickLoad.mockRejectedValue(new Error('damaged'))
  await expect(save(host)).rejects.toThrow('disk full')
  await expect(load(host)).rejects.toThrow('damaged')
  expect(shownToasts()).toEqual(['✓已快速存档', '×快速存档失败', '×快速读档失败'])
})

test('over the title, where there is no game, no button saves', async () => {
  const host = createFakeVisualUIHost()
  host.isSystemSlotOpened.mockImplementation((slot) => slot === INTERNAL_SYSTEM_SLOT.Title)
  for (const save of [byToolbar('quickSave'), byButton('archive.quickSave'), byButton('archive.save')]) {
    await expect(save(host)).rejects.toThrow('标题画面')
  }
  expect([host.archive.quickSave.mock.calls, host.archive.save.mock.calls]).toEqual([[], []])
  expect(shownToasts()).toEqual(['×快速存档失败', '×快速存档失败', '×保存失败'])
})

test.each([
  ['system.continue', '×读取失败'],
  ['archive.load', '×读取失败'],
  ['archive.save', '×保存失败'],
  ['archive.clear', '×删除失败'],
])('a refused "%s" says so', async (type, notice) => {
  const host = createFakeVisualUIHost({ answer: true })
  const { list, ...changes } = host.archive
  list.mockResolvedValue([fake<ArchiveSlotSummary>({ id: 1 })])
  for (const change of Object.values(changes)) change.mockRejectedValue(new Error('refused'))
  await expect(byButton(type)(host)).rejects.toThrow('refused')
  expect(shownToasts()).toEqual([notice])
})
