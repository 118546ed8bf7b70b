/*
 * Checks the templates that the spring-book preset draws for single components, and when a stored
 * one gives way to the current one. The first tests build templates by component and kind; the
 * next hand older templates to currentSpringBookSubTemplate, untouched and edited. The last ones
 * cover the toolbar, whose content is refreshed by applying the prototype to a document and is
 * scaled to the bar's size.
 */
import { templateElement } from '@engine/testing/fixtures/templates'
import { baseDocument } from '@engine/themes/data/base-documents'
import type { VisualUIElement } from '@engine/types/visual-ui'
import { expect, test } from 'vitest'
import { upgradeVisualUICGAlbumTemplate } from '../../document/legacy/cg-album'
import { VISUAL_UI_SUB_TEMPLATE_DEFINITIONS } from '../../templates/catalogue'
import { createVisualUISubTemplateContainer } from '../../templates/sub-templates'
import {
  legacySpringBookCGDetailTemplate,
  legacySpringBookGalleryItemTemplate,
  springBookGalleryItemTemplateWithViewPrompt,
} from './cg-templates'
import { normalizeSpringBookElementFonts } from './fonts'
import { legacySpringBookFragmentItemTemplate } from './fragment-templates'
import { applySpringBookPrototype } from './prototype'
import { createSpringBookVisualUISubTemplateContainer, currentSpringBookSubTemplate } from './sub-templates'

const FOLDER = 'ui/presets/spring-book'
const create = (component: string, kind: string) =>
  createSpringBookVisualUISubTemplateContainer(component, kind, FOLDER)

/**
 * Renames the first part and changes nothing else, so a template that is kept because of it shows
 * that a name alone counts as an edit. The template passed in stays as it was, since the cases
 * below use it again.
 */
function withEditedPart(template: VisualUIElement): VisualUIElement {
  return {
    ...template,
    children: template.children?.map((part, index) => (index === 0 ? { ...part, name: '我的' } : part)),
  }
}

test.each(VISUAL_UI_SUB_TEMPLATE_DEFINITIONS.filter(({ component }) => component !== 'toolbar-button'))(
  '$component gets a template "$kind" with every part inside its canvas',
  ({ component, kind }) => {
    const { props, rect, children = [] } = create(component, kind)
    expect(props).toMatchObject({ __smartTemplateKind: kind, __smartTemplateAppearance: 'spring-book' })
    expect(children.length).toBeGreaterThan(0)
    for (const part of children) {
      // A part may touch the edge, so the sum may equal the canvas size.
      expect(part.rect.x + part.rect.w).toBeLessThanOrEqual(rect.w)
      expect(part.rect.y + part.rect.h).toBeLessThanOrEqual(rect.h)
    }
  },
)

test.each([
  ['toolbar-button', 'toolbar-button-content'],
  ['save-grid', 'cg-item'],
])('%s has no template "%s"', (component, kind) => {
  // A string given to toThrow has to occur in the message, so the error must name the pair, as in
  // "save-grid/cg-item".
  expect(() => create(component, kind)).toThrow(`${component}/${kind}`)
})

/**
 * The number is the width of the current template that replaces the older one, not the width of
 * the older one itself.
 */
const OLDER = [
  ['cg-gallery', legacySpringBookGalleryItemTemplate(), 412],
  ['cg-gallery', springBookGalleryItemTemplateWithViewPrompt(), 412],
  ['cg-gallery', legacySpringBookCGDetailTemplate(), 1920],
  ['fragment-gallery', legacySpringBookFragmentItemTemplate(), 560],
] as const

test.each(OLDER)('an older template of a %s gives way only while nobody has edited it', (component, older, width) => {
  const current = currentSpringBookSubTemplate(component, older)
  expect(current).not.toBe(older)
  expect(current.rect.w).toBe(width)
  // toBe compares identity: a template that is already current comes back as the same object, so
  // repeating the check changes nothing.
  expect(currentSpringBookSubTemplate(component, current)).toBe(current)
  // Font normalisation and the album upgrade rewrite a template without its author's doing, so
  // their results must still count as untouched.
  for (const stored of [normalizeSpringBookElementFonts(older), upgradeVisualUICGAlbumTemplate(older)]) {
    expect(currentSpringBookSubTemplate(component, stored)).toEqual(current)
  }
  const edited = withEditedPart(older)
  expect(currentSpringBookSubTemplate(component, edited)).toBe(edited)
})

test('a toolbar component gets the current content, unless its author edited the one that it has', () => {
  const contentOf = (...children: VisualUIElement[]) => {
    const elements = [templateElement('toolbar', { id: 'toolbar', children })]
    return applySpringBookPrototype({ ...baseDocument('toolbar'), elements }, FOLDER).elements[0]?.children
  }
  const generated = createVisualUISubTemplateContainer('toolbar', 'toolbar-content', 'spring-book')
  // No content and untouched content both end up 1280 wide, while the edited one keeps its
  // generated width of 1510.
  const widths = [contentOf(), contentOf(generated), contentOf(withEditedPart(generated))].map((content) =>
    content?.map(({ rect }) => rect.w),
  )
  expect(widths).toEqual([[1280], [1280], [1510]])
})

test('the content of the toolbar is scaled to its new size, to three decimals', () => {
  const { children = [] } = create('toolbar', 'toolbar-content')
  // Horizontal values shrink by 1280 / 1510, so an x of 28 becomes 23.735. The radius follows the
  // height factor instead.
  expect(children.find(({ name }) => name === '快进按钮')).toMatchObject({
    rect: { x: 23.735, y: 8.293, w: 136.948, h: 53.073 },
    style: { radius: 14.098 },
  })
})
