import { deepFreeze } from '@engine/base/records'
import { childWithRole, templateElement } from '@engine/testing/fixtures/templates'
import type { VisualUIElement } from '@engine/types/visual-ui'
import { createVisualUISubTemplateContainer } from '@engine/ui/visual-ui/templates/sub-templates'
import { expect, test } from 'vitest'
import { GALGAME_SYSTEM_RECIPES } from '../data/recipes'
import { dressTrees } from './template-roles'

const { palette } = GALGAME_SYSTEM_RECIPES.cinematic

function dressed(...roots: VisualUIElement[]): VisualUIElement[] {
  return dressTrees(deepFreeze(roots), { palette, page: (element) => ({ ...element, name: 'page' }) })
}

function dressedPart(component: string, kind: string, role: string): VisualUIElement {
  const [container = templateElement('none')] = dressed(createVisualUISubTemplateContainer(component, kind))
  return childWithRole(container, role)
}

test.each([
  ['input-dialog', 'input-content', 'input-confirm', palette.accent, palette.onAccent, palette.accentStrong],
  ['input-dialog', 'input-content', 'input-cancel', 'transparent', palette.text, palette.accentMuted],
])('%s/%s: the button %s', (component, kind, role, fill, color, hoverFill) => {
  expect(dressedPart(component, kind, role)).toMatchObject({
    style: { fill, color, radius: 4, textAlign: 'center' },
    props: { hoverFill, hoverColor: color },
  })
})

test.each<[string, string, string, Partial<VisualUIElement>]>([
  ['message-box', 'message-content', 'message-eyebrow', { style: { opacity: 0 } }],
  ['save-grid', 'save-empty-slot', 'surface', { style: { borderColor: palette.border, borderWidth: 1, radius: 4 } }],
  ['cg-gallery', 'cg-detail', 'cg-detail-title', { style: { fontSize: 25, fontWeight: 500 } }],
  ['music-gallery', 'music-item', 'track-artist', { rect: { x: 56, y: 43, w: 408, h: 25 } }],
])('%s/%s: the part %s', (component, kind, role, expected) => {
  expect(dressedPart(component, kind, role)).toMatchObject(expected)
})

test("only a history entry's ground has a line under it", () => {
  const css = dressedPart('history-list', 'history-item', 'surface').style?.customCss
  expect(css).toMatch(new RegExp(`border-bottom: 1px solid ${palette.border};$`))
})

test('coordinates that the author changed stay', () => {
  const container = createVisualUISubTemplateContainer('save-grid', 'save-slot')
  const text = childWithRole(container, 'slot-text')
  text.rect.w = 300
  const [slot = text] = dressed(container)
  expect(childWithRole(slot, 'slot-text').rect).toEqual({ x: 0, y: 158, w: 300, h: 28 })
})

test('toolbars, character tabs and kinds of the author stay as they are, however deep their parts lie', () => {
  const part = templateElement('text', { props: { __smartTemplateRole: 'slot-text' } })
  const containers = ['toolbar-content', 'cg-character-tabs', 'own-kind', 'constructor'].map((kind) =>
    templateElement('group', {
      props: { __smartTemplateKind: kind },
      children: [templateElement('group', { children: [part] })],
    }),
  )
  for (const [index, element] of dressed(...containers).entries()) expect(element).toBe(containers[index])
})

test('elements outside a template follow the rules of the page, and the template ends with its container', () => {
  const slot = templateElement('group', {
    props: { __smartTemplateKind: 'save-slot' },
    children: [templateElement('a')],
  })
  const [grid] = dressed(templateElement('save-grid', { children: [slot, templateElement('b')] }))
  const [part] = grid?.children?.[0]?.children ?? []
  expect([grid?.name, grid?.children?.[0]?.name, part?.name, grid?.children?.[1]?.name]).toEqual([
    'page',
    undefined,
    undefined,
    'page',
  ])
})
