/*
 * Checks that widgets survive damaged fields. Each row names an element type and the props that
 * switch on its less common branches. The probe gets a draw callback and a starting set of fields,
 * and the test passes when it reports no faults.
 */
import { createFakeVisualUIServices } from '@engine/testing/fakes/fake-visual-ui-services'
import { hostileResolvingFaults } from '@engine/testing/probes/hostile-input'
import { mount } from '@engine/testing/rigs/mount'
import { element } from '@engine/testing/rigs/test-page'
import { expect, test } from 'vitest'
import { parseElement } from '../document/element'
import { ELEMENT_DEFAULTS } from '../elements/catalogue'
import { elementBody } from './element-body'

const SLIDES = [{ asset: 'a' }]
const WHEN = {
  logic: 'all',
  conditions: [{ source: 'game', target: 'a', valueType: 'number', operator: 'eq', value: 1 }],
}

test.each([
  ['text', {}],
  ['line', {}],
  ['rect', {}],
  ['button', {}],
  ['button', { image: 'a', imageHover: 'b', showText: true, imageBorderEnabled: true, hoverScale: 110 }],
  ['image', { slides: SLIDES, carousel: { enabled: true, intervalMs: 500, rules: [{ when: WHEN, slides: SLIDES }] } }],
  ['select', { bgImage: 'a', leadingDividerColor: 'red' }],
  ['switch', { presentation: 'options', optionLabels: ['关', '开'], imageOn: 'a' }],
  ['slider', { valueLabels: ['慢', '快'] }],
  ['checkbox', { imageChecked: 'a' }],
  ['input', { textAppearances: { placeholder: { color: 'red' } } }],
  ['tabs', { variant: 'pill', tabImage: 'a' }],
  ['cg-gallery', { totalItems: 2, minimumItems: 1, emptyImage: 'a', previewFeaturedIndex: 0 }],
  ['cg-album', { source: 'ext:a', transitionOptions: {} }],
  ['data-list', { source: 'ext:items', itemClickAction: { type: 'ext.call', target: 'a/b' } }],
  ['glossary', { sharedSource: 'ext:items', themeVariable: 'a', actionTarget: 'a/b' }],
] as const)('a "%s" with %j is drawn whatever its fields hold', (type, more) => {
  // The variable `a` is 1, the value that WHEN compares with, and `items` gives the list widgets a
  // record.
  const { services } = createFakeVisualUIServices({ variables: { a: 1, items: [{ id: 1, title: 'a' }] } })
  const { style, props } = ELEMENT_DEFAULTS[type]
  const view = mount(null)
  const draw = (fields: object) => {
    // What `element` sets is spread last, so it wins over a field of the same name from the probe.
    const el = parseElement({ ...fields, ...element('a', type) }, 0, 'elements', [])
    view.draw(<div>{el && elementBody(el, services)}</div>)
    // React empties the root when a render throws without a boundary. The wrapping div is there
    // even if the parser or the widget yields nothing, so a missing child can only mean a throw.
    if (!view.host.firstChild) throw new Error('the widget threw')
  }
  expect(hostileResolvingFaults(draw, { style, props: { ...props, ...more } })).toEqual([])
})
