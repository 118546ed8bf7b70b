import type { VisualUIElement, VisualUIProps } from '@engine/types/visual-ui'
import { expect, test } from 'vitest'
import { createVisualUIElement } from './create-element'
import {
  createToolbarButton,
  layoutToolbarButtons,
  toolbarButtonLabel,
  toolbarStateAppearance,
  toolbarStateImage,
} from './toolbar-composition'

const toolbar = (props: VisualUIProps) => ({ ...createVisualUIElement('toolbar', 0, 0), props })
// Children may share an id, and each still gets its own place.
const button = (more?: Partial<VisualUIElement>) => ({ ...createToolbarButton(), id: 'button', ...more })

test.each([
  [{}, [1000, 80], '271,10 425,10 579,10'],
  [{ align: 'end', gap: 'abc' }, [1000, 80], '534,10 688,10 842,10'],
  [{ direction: 'vertical', gap: '' }, [200, 400], '25,106 25,170 25,234'],
  [{ align: 'start', gap: 500, buttonWidth: 0 }, [1000, 80], '8,10 209,10 410,10'],
  [{ align: 'end' }, [100, 80], '8,10 162,10 316,10'],
  [{ toolbarLayout: 'free' }, [1000, 80], '0,0 0,0 0,0'],
])('a flow toolbar with %j in the box %j puts its buttons at %s', (props, [width = 0, height = 0], places) => {
  const others = [button({ hidden: true }), createVisualUIElement('text', 0, 0)]
  const elements = [...others, button(), button({ type: 'group' }), button()]
  const laidOut = layoutToolbarButtons(toolbar({ toolbarLayout: 'flow', ...props }), elements, { width, height })
  expect(laidOut.slice(0, 2)).toEqual(others)
  expect(
    laidOut
      .slice(2)
      .map(({ rect }) => `${rect.x},${rect.y}`)
      .join(' '),
  ).toBe(places)
})

test.each([
  ['自动', { toolbarAction: 'auto', toolbarLabel: 'Auto play' }, 'Auto play'],
  ['Typed', { toolbarAction: 'auto', toolbarLabel: 'Auto play' }, 'Typed'],
  ['自动', { toolbarAction: 'custom', toolbarLabel: 'Mine' }, '自动'],
  ['{{toolbar.auto.label}}', { toolbarAction: 'auto', toolbarLabel: 'Auto play' }, 'Auto play'],
  ['', { toolbarAction: 'skip' }, '跳过'],
  ['', { toolbarAction: 'constructor' }, ''],
])('the label text %j with %j reads %j', (text, props, expected) => {
  const label = button({ type: 'text', props: { __smartTemplateRole: 'toolbar-label', text }, children: [] })
  const children = [button({ type: 'group', children: [label] })]
  expect(toolbarButtonLabel(button({ name: undefined, props, children }))).toBe(expected)
})

test('only the pressed picture falls back to the hover picture', () => {
  const props = { image: 'normal.png', imageHover: 'hover.png', imagePressed: '' }
  expect(toolbarStateImage(props, 'pressed')).toBe('hover.png')
  expect(toolbarStateImage(props, 'busy')).toBe('normal.png')
  expect(toolbarStateImage({}, 'pressed')).toBe('')
})

test('a state without colours of its own takes the accent', () => {
  const styled = button({ props: { accentColor: 'red', pressedFill: '' } })
  expect(toolbarStateAppearance(styled, 'hover', '#ff8800')).toEqual({
    color: '#ff8800',
    fill: 'color-mix(in srgb, #ff8800 12%, transparent)',
  })
  expect(toolbarStateAppearance(styled, 'pressed')).toEqual({ color: 'red', fill: '' })
  expect(toolbarStateAppearance(styled, 'normal')).toEqual({})
})
