import { contrastRatio, parseCssColor } from '@engine/base/css-color'
import { PERSONALIZATION_SHELL_THEME_IDS } from '@engine/types/theme'
import { VISUAL_UI_DOCUMENT_VERSION } from '@engine/types/visual-ui'
import { expect, test } from 'vitest'
import { baseDocument } from './data/base-documents'
import { applyThemeOnDemand } from './theme-on-demand'

test('only the built-in themes dress a page', async () => {
  const page = baseDocument('message')
  expect(await applyThemeOnDemand(page, 'sharp')).toMatchObject({ themePreset: 'sharp' })
  for (const themeId of ['gone', 'constructor'])
    await expect(applyThemeOnDemand(page, themeId)).rejects.toThrow(themeId)
})

test.each(PERSONALIZATION_SHELL_THEME_IDS)(
  'a page without any of the system elements keeps its sizes and boxes, and can be read, in %s',
  async (themeId) => {
    const start = { id: 'start', type: 'button', rect: { x: 140, y: 400, w: 400, h: 104 }, props: { text: 'Start' } }
    const page = {
      version: VISUAL_UI_DOCUMENT_VERSION,
      canvas: { width: 1920, height: 1080 },
      elements: [{ ...start, style: { fontSize: 44, fill: '#1f4fd8', color: '#ffe14d' } }],
    }
    // Also on the way through another theme.
    for (const stored of [page, await applyThemeOnDemand(page, 'literary')]) {
      const [button, ...others] = (await applyThemeOnDemand(stored, themeId)).elements
      expect([button?.rect, button?.style?.fontSize, others]).toEqual([start.rect, 44, []])
      const [text, fill] = [button?.style?.color, button?.style?.fill].map((color) => parseCssColor(String(color)))
      expect(text && fill && contrastRatio(text, fill)).toBeGreaterThan(3)
    }
  },
)
