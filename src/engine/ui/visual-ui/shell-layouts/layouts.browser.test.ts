import { mountSaveGrid, saveIn } from '@engine/testing/rigs/list-pages'
import { element, mountTestPage } from '@engine/testing/rigs/test-page'
import { ARCHIVE_MOVE_LONG_PRESS_MS } from '@engine/ui/visual-ui/widgets/save-grid/slot-drag'
import { expect, test } from 'vitest'

const PICTURE = `data:image/svg+xml,${encodeURIComponent('<svg xmlns="http://www.w3.org/2000/svg" width="4" height="4"/>')}`

/** From the slot's corner. The delete button covers most of such a small slot. */
const FREE_SPOT_PX = 4

test.each([
  ['travel', 'curated', '.curated-photo'],
  ['scene-vivid', 'scene-focus', '.shell-empty-image'],
  ['axis-original', 'axis-grid', '.shell-empty-image'],
])(
  'a held slot of %s changes places with another, and its copy looks like it',
  async (shellThemeId, shellPresentation, part) => {
    const page = mountSaveGrid([saveIn(1)], { props: { shellThemeId, shellPresentation, allowManagement: true } })
    await expect.poll(() => page.root.dataset.visualUiAssets).toBe('ready')
    function pointer(type: string, slot: number): void {
      const { left, top } = page.cell(slot).getBoundingClientRect()
      const place = { clientX: left + FREE_SPOT_PX, clientY: top + FREE_SPOT_PX }
      const target = document.elementFromPoint(place.clientX, place.clientY)
      const event = new PointerEvent(type, { bubbles: true, cancelable: true, pointerId: 1, ...place })
      page.act(() => target?.dispatchEvent(event))
    }
    const sizeOf = (picture: Element | null) => picture && [picture.clientWidth, picture.clientHeight]
    const pictureSize = sizeOf(page.cell(1, part))

    pointer('pointerdown', 1)
    await new Promise((resolve) => setTimeout(resolve, ARCHIVE_MOVE_LONG_PRESS_MS + 50))
    pointer('pointermove', 3)
    expect(page.cell(3).dataset.visualUiSaveMovingTarget).toBe('true')
    pointer('pointerup', 3)
    const copy = page.find('[data-visual-ui-save-exchange-snapshot="source"]')
    expect(sizeOf(copy.querySelector(part))).toEqual(pictureSize)
    await expect.poll(() => copy.isConnected).toBe(false)
    expect(page.host.archive.move.mock.calls).toEqual([[1, 3]])
  },
)

test('the character tabs do not press the photos of weave into strips', async () => {
  const entry = { entryId: 'a', title: 'Harbour', characters: ['Anna'] }
  const canvas = { width: 1520, height: 615 }
  const props = { shellThemeId: 'weave', shellPresentation: 'curated' }
  const rect = { x: 0, y: 0, w: canvas.width, h: canvas.height }
  const page = mountTestPage([element('cg', 'cg-gallery', { rect, props })], {
    document: { canvas },
    services: { resolveAssetUrl: () => PICTURE },
    variables: { 'qev.internal.default-shell.unlockedShared': [entry] },
  })
  await expect.poll(() => page.root.dataset.visualUiAssets).toBe('ready')
  const { clientWidth, clientHeight } = page.find('.curated-photo')
  expect(clientWidth / clientHeight).toBeLessThan(3)
})

test('a long text leaves the button under it on the page', async () => {
  const props = { shellThemeId: 'scene-electric', shellPresentation: 'scene-focus', textMaxLength: 0 }
  const page = mountSaveGrid([saveIn(1, { currentDialogueText: '灯'.repeat(400) })], { props })
  await expect.poll(() => page.root.dataset.visualUiAssets).toBe('ready')
  const bottomOf = (part: string) => page.find(part).getBoundingClientRect().bottom
  expect(bottomOf('.shell-action')).toBeLessThanOrEqual(bottomOf('.vui-selected-layout'))
})
