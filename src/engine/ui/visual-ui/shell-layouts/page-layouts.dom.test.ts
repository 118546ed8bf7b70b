import { mountSaveGrid, saveIn } from '@engine/testing/rigs/list-pages'
import { expect, test, vi } from 'vitest'

vi.mock('./layouts', () => {
  throw new Error('offline')
})

test('saves can be reached when the code of their layout cannot be fetched', async () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {})
  const page = mountSaveGrid([saveIn(1)], {
    props: { shellThemeId: 'weave', shellPresentation: 'curated', confirmOverwrite: false },
  })
  await expect.poll(() => page.root.dataset.visualUiAssets).toBe('ready')
  expect(page.container.querySelector('[data-visual-ui-shell-layout]')).toBeNull()
  page.click(page.button(2))
  await expect.poll(() => page.host.archive.save.mock.calls.length).toBe(1)
  expect(warn).toHaveBeenCalledOnce()
})
