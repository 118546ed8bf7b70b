/*
 * Renders default pages, and variants of them, with several themes through
 * renderLegacyCanonicalDocument and checks what has to hold afterwards. The cases cover a title
 * moved by its author, text that stays legible on its ground, and positions that follow the
 * canvas. The stored gallery is deeply frozen, so a render that wrote to its input would throw.
 */
import { deepFreeze } from '@engine/base/records'
import { childWithRole } from '@engine/testing/fixtures/templates'
import type { VisualUIRect } from '@engine/types/visual-ui'
import { visualUISubTemplateRole } from '@engine/ui/visual-ui/document/template-markers'
import {
  createVisualUISubTemplateContainer,
  findVisualUISubTemplateContainer,
} from '@engine/ui/visual-ui/templates/sub-templates'
import { expect, test } from 'vitest'
import { baseDocument, baseDocumentOfFile, type ThemePageFile } from '../data/base-documents'
import { collectElementsById } from '../data/document-tools'
import { readableText } from '../data/readable-text'
import { PERSONALIZATION_SHELL_THEME_RECIPES } from '../data/theme-recipes'
import { ensureSubTemplates } from '../merge/sub-templates'
import { renderLegacyCanonicalDocument } from './render-by-rule'

/** The default gallery as stored with a music player of its own, whose parts have ids that no other page has. */
function storedGallery() {
  const gallery = baseDocument('gallery')
  const player = createVisualUISubTemplateContainer('music-gallery', 'music-player')
  // Stands for an author's edit. It has to happen before the freeze at the end, and the 200 is
  // expected again after rendering.
  childWithRole(player, 'player-title').rect.y = 200
  const elements = gallery.elements.map((element) =>
    ensureSubTemplates(element.type === 'music-gallery' ? { ...element, children: [player] } : element),
  )
  return deepFreeze({ ...gallery, elements })
}

test.each(['scene-original', 'axis-original', 'travel'] as const)(
  "%s hides every bar over the music player's title, and keeps the title where its author put it",
  (themeId) => {
    const { elements } = renderLegacyCanonicalDocument(storedGallery(), themeId)
    const gallery = elements.find(({ type }) => type === 'music-gallery')
    const player = gallery && findVisualUISubTemplateContainer(gallery, 'music-gallery', 'music-player')
    if (!player) throw new Error('The music player is gone')
    const bars = player.children?.filter((part) => visualUISubTemplateRole(part) === 'player-waveform-bar') ?? []
    // Without several bars, the check below would say little about hiding every one of them.
    expect(bars.length).toBeGreaterThan(1)
    // The set collapses equal values, so a single bar with another opacity, or with none, adds a
    // second member and fails.
    expect(new Set(bars.map(({ style }) => style?.opacity))).toEqual(new Set([0]))
    expect(childWithRole(player, 'player-title').rect).toMatchObject({ x: 28, y: 200 })
  },
)

test.each(['campus-notes', 'grassland', 'mascot'] as const)(
  'in %s text can be read on its panel, and on the scene',
  (themeId) => {
    // Renders the page afresh for each lookup. Elements are collected by id, so parts nested in a
    // dialog are found as well as roots.
    const shown = (page: ThemePageFile, id: string) => {
      const { elements } = renderLegacyCanonicalDocument(baseDocumentOfFile(page), themeId)
      const { fill, color } = collectElementsById(elements).get(id)?.style ?? {}
      return { fill: String(fill), color: String(color) }
    }
    // Title and paragraph text is measured against the overlay, because it stands on the scene.
    // Dialog text is measured against the fill of its own panel.
    const { overlay } = PERSONALIZATION_SHELL_THEME_RECIPES[themeId].palette
    const texts = [
      [overlay, shown('title-screen', 'menu-start').color],
      [overlay, shown('paragraph', 'paragraph').color],
      [shown('choice-dialog', 'choice-dialog-item').fill, shown('choice-dialog', 'choice-dialog-text').color],
      [shown('input-dialog', 'input-dialog-standard').fill, shown('input-dialog', 'input-dialog-standard').color],
    ] as const
    // A colour that is legible on the ground comes back unchanged, so equality is the proof here.
    for (const [ground, color] of texts) expect(readableText(ground, color, [])).toBe(color)
  },
)

test.each(['scene-original', 'axis-original', 'scene-electric', 'travel', 'weave'] as const)(
  '%s lays out the pages of a smaller game as it does the default ones',
  (themeId) => {
    // Two thirds of 1920 by 1080 is the 1280 by 720 canvas set below; an x of 300 becomes 200.
    const small = ({ x, y, w, h }: VisualUIRect) => ({ x: (x * 2) / 3, y: (y * 2) / 3, w: (w * 2) / 3, h: (h * 2) / 3 })
    for (const kind of ['save', 'settings', 'gallery', 'title'] as const) {
      const page = baseDocument(kind)
      const elements = page.elements.map((element) => ({ ...element, rect: small(element.rect) }))
      const smallPage = { ...page, canvas: { ...page.canvas, width: 1280, height: 720 }, elements }
      const themed = renderLegacyCanonicalDocument(smallPage, themeId).elements
      for (const [index, { id, rect }] of renderLegacyCanonicalDocument(page, themeId).elements.entries()) {
        // The height is left out, so only position and width have to scale. Thirds are rarely
        // exact in floating point, hence closeTo.
        const { x, y, w } = small(rect)
        const place = { x: expect.closeTo(x), y: expect.closeTo(y), w: expect.closeTo(w) }
        // Elements are paired by index and the id is compared too, so a changed order fails as
        // well.
        expect(themed[index]).toMatchObject({ id, rect: place })
      }
    }
  },
)
