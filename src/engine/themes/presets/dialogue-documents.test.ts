/*
 * Checks the boxes that `loadDialogueBoxDocument` builds. The first test runs once per shell
 * theme: it puts the loaded box through `applyPersonalizationShellTheme` with the same theme again
 * and expects the layers to come back as they were. The second pins the layers of one theme with a
 * written look, both the drawn ones and the ones stored beneath them in `themeRecipeBase`.
 */
import { PERSONALIZATION_SHELL_THEME_IDS } from '@engine/types/theme'
import { expect, test } from 'vitest'
import { applyPersonalizationShellTheme } from '../apply/apply-theme'
import { loadFinishedPages } from '../apply/finished-pages'
import { loadDialogueBoxDocument } from './dialogue-documents'

/** Made from a centred form of the box, which counts as an author's layout when the box is themed as a page. */
const CENTRED_BOXES = ['cinematic-centered', 'grassland']

test.each(PERSONALIZATION_SHELL_THEME_IDS)('theming the dialogue box of %s again keeps its look', async (themeId) => {
  const document = await loadDialogueBoxDocument(themeId)
  const again = applyPersonalizationShellTheme(document, themeId, await loadFinishedPages([themeId]))
  expect(again).toMatchObject({ themePreset: themeId, dialogueBehavior: { text_speed: 30 } })
  // For these boxes id, place and size are compared, and the order and number of layers, since
  // `toMatchObject` wants arrays of equal length. Their styles and props may change.
  const kept = CENTRED_BOXES.includes(themeId) ? document.elements.map(({ id, rect }) => ({ id, rect })) : undefined
  if (kept) expect(again.elements).toMatchObject(kept)
  else expect(again.elements).toEqual(document.elements)
})

test("a written box is drawn in the galgame look, over the theme's own", async () => {
  const { elements, themeRecipeBase } = await loadDialogueBoxDocument('literary')
  // Layers are matched by position, from the backdrop up to the wait cursor. The frame ends at 692
  // + 388 = 1080, and the text spans 192 to 1728.
  expect(elements).toMatchObject([
    { type: 'dialogue-backdrop', style: { fontWeight: 400 } },
    { type: 'dialogue-frame', rect: { y: 692, h: 388 }, props: { linearGradient: { enabled: false } } },
    { rect: { x: 192, w: 1536 }, style: { fontSize: 36, color: '#ffffff' }, props: { lineHeight: 1.95 } },
    { rect: { x: 192, w: 600 }, style: { color: '#f2e9dc' }, props: { hideBackgroundWhenEmpty: true } },
    { props: { placement: 'text-end', textEndSize: 16, auto: { shape: 'dot', text: 'Auto' } } },
  ])
  // The same five layers before the galgame look went over them. Both letter spacings come from
  // `glyphStyle` at 6 percent: 28 gives 1.68 and 32 gives 1.92. The backdrop has props here, which
  // `asStored` drops from the drawn one.
  expect(themeRecipeBase?.elements).toMatchObject([
    { type: 'dialogue-backdrop', props: {} },
    { rect: { y: 880 }, props: { frameDecoration: { borderTop: '1px solid rgba(192,148,88,0.35)', borderLeft: '' } } },
    { rect: { x: 200, w: 1520 }, style: { fontSize: 28, letterSpacing: 1.68 }, props: { lineHeight: 1.75 } },
    { style: { fontSize: 32, letterSpacing: 1.92 }, props: { textShadows: [{ blur: 2 }, { offsetX: 1, blur: 3 }] } },
    { rect: { x: 1546.3999999999999 }, props: { placement: 'anchored', shape: 'diamond' } },
  ])
})
