/*
 * Checks where a widget's template container comes from and in which colours. A resolver returns
 * the container stored among the owner's children, or else a default that is generated, recoloured
 * for the preset, frozen and shared. The `create…` functions skip that cache and give new ids at
 * each call. Because the cache lives as long as the module, the tests share it, and they compare
 * objects by identity to see when it is used.
 */
import { childWithRole, templateElement, withoutIds } from '@engine/testing/fixtures/templates'
import { VISUAL_UI_STYLE_PRESETS } from '@engine/types/visual-ui'
import { expect, test } from 'vitest'
import { createVisualUISubTemplateContainer } from '../templates/sub-templates'
import {
  createPresetVisualUIDataListTemplateContainer,
  createPresetVisualUISubTemplateContainer,
  resolvePresetVisualUIDataListTemplateContainer,
  resolvePresetVisualUIGlossaryTemplateContainer,
  resolvePresetVisualUISubTemplateContainer,
  visualUISmartTemplateContainerCanvas,
} from './containers'

/**
 * Stores no container, so resolving against it falls through to the defaults.
 */
const owner = templateElement('widget')

test.each([
  ['dark', 'rgba(245,245,247,0.9)'],
  ['light', 'rgba(8,8,10,0.9)'],
  ['spring-book', 'rgba(50,53,42,0.9)'],
] as const)('a default template in %s is recoloured and marked', (preset, color) => {
  const row = resolvePresetVisualUIDataListTemplateContainer(owner, 'row', preset)
  expect(childWithRole(row, 'title').style?.color).toBe(color)
  expect(row.props?.__smartTemplateAppearance).toBe(preset)
})

test.each([
  ['toolbar', 'toolbar-content', false],
  ['cg-gallery', 'cg-character-tabs', false],
  ['input-dialog', 'input-content', false],
  ['message-box', 'message-content', false],
  ['save-grid', 'save-slot', true],
])('%s/%s is recoloured after it was generated for light: %s', (component, kind, recolored) => {
  // Ids are new at each call and would make any two containers differ, so they go before the
  // comparison.
  const generated = withoutIds(createVisualUISubTemplateContainer(component, kind, 'light'))
  const preset = withoutIds(createPresetVisualUISubTemplateContainer(component, kind, 'light'))
  expect(JSON.stringify(preset) !== JSON.stringify(generated)).toBe(recolored)
})

test('a widget gets one frozen default for each kind, preset and set of options', () => {
  // Each call gets a copy of the owner, which shows that the cache goes by the inputs and not by
  // the widget object.
  const resolveAll = () =>
    VISUAL_UI_STYLE_PRESETS.flatMap((preset) => [
      resolvePresetVisualUIDataListTemplateContainer({ ...owner }, 'pagination', preset),
      resolvePresetVisualUIGlossaryTemplateContainer({ ...owner }, 'pagination', preset),
      resolvePresetVisualUIGlossaryTemplateContainer({ ...owner }, 'detail', preset),
      resolvePresetVisualUIGlossaryTemplateContainer({ ...owner }, 'detail', preset, 'portrait'),
      ...['#ff0000', '#00ff00'].map((accentColor) =>
        resolvePresetVisualUISubTemplateContainer({ ...owner }, 'cg-gallery', 'cg-character-tabs', preset, {
          cgCharacterTabs: { accentColor },
        }),
      ),
    ])
  const first = resolveAll()
  // One size checks two things: a default shared by two different inputs would make the set
  // smaller than the list, and a default generated again in the second round would make it larger.
  expect(new Set([...first, ...resolveAll()]).size).toBe(first.length)
  expect(first.every(({ children }) => Object.isFrozen(children?.[0]?.style))).toBe(true)
})

test('a container made for storing has ids of its own, and once stored it is used as it is', () => {
  const row = createPresetVisualUIDataListTemplateContainer('row', 'dark')
  const slot = createPresetVisualUISubTemplateContainer('save-grid', 'save-slot', 'dark')
  expect(createPresetVisualUISubTemplateContainer('save-grid', 'save-slot', 'dark').id).not.toBe(slot.id)
  const authored = { ...owner, children: [row, slot] }
  // The row was made for dark and is asked for in light: a stored container is not recoloured.
  expect(resolvePresetVisualUIDataListTemplateContainer(authored, 'row', 'light')).toBe(row)
  expect(resolvePresetVisualUISubTemplateContainer(authored, 'save-grid', 'save-slot', 'light')).toBe(slot)
})

test("the album of a CG detail takes its own gallery's transition time", () => {
  const stored = createVisualUISubTemplateContainer('cg-gallery', 'cg-detail')
  // With no children the default is used, and its cache key has to include the time, or the
  // gallery with 200 would get the container made for 100. With the stored container the time is
  // applied at each resolve.
  const transitionOf = (albumTransitionMs: number, children = [stored]) => {
    const gallery = { ...owner, props: { albumTransitionMs }, children }
    const detail = resolvePresetVisualUISubTemplateContainer(gallery, 'cg-gallery', 'cg-detail', 'dark')
    return childWithRole(detail, 'cg-detail-image').props?.transitionMs
  }
  expect([transitionOf(100, []), transitionOf(200, []), transitionOf(300)]).toEqual([100, 200, 300])
})

test('a container without a size has a canvas of one pixel', () => {
  const container = { ...owner, rect: { x: 0, y: 0, w: 0, h: Number.NaN } }
  expect(visualUISmartTemplateContainerCanvas(container)).toEqual({ width: 1, height: 1 })
})
