import { keysOf } from '@engine/base/records'
import { sha256Hash } from '@engine/base/sha256'
import { createFakeVisualUIServices } from '@engine/testing/fakes/fake-visual-ui-services'
import { mount } from '@engine/testing/rigs/mount'
import { element } from '@engine/testing/rigs/test-page'
import { expect, test } from 'vitest'
import { parseElement } from '../document/element'
import { elementBody } from '../widgets/element-body'
import { ELEMENT_DEFAULTS } from './catalogue'

// Stored pages leave out what an author has not changed, so another default changes the looks of released games.

test.each([
  [
    'text',
    'display: flex; align-items: center; justify-content: left;',
    'display: block; max-width: 100%; white-space: pre-wrap; text-align: left; font-size: 24px; font-weight: 400; letter-spacing: 0px; color: rgb(245, 245, 240);',
  ],
  [
    'button',
    'border-style: solid; border-color: rgba(245, 245, 240, 0.35); border-width: 1px; --vui-button-hover-border-color: rgba(245, 245, 240, 0.35); --vui-button-hover-border-width: 1px; --vui-button-pressed-border-color: rgba(245, 245, 240, 0.35); --vui-button-pressed-border-width: 1px; background: rgba(12, 16, 30, 0.45); border-radius: 4px;',
    'display: block; max-width: 100%; white-space: pre-wrap; text-align: center; font-size: 24px; font-weight: 400; letter-spacing: 0px; color: rgb(245, 245, 240);',
  ],
  ['rect', 'background: rgba(10, 13, 22, 0.85); border-radius: 0px;'],
  [
    'line',
    'display: flex; align-items: center; justify-content: center;',
    'width: 100%; border-top: 2px solid rgb(245, 245, 240);',
  ],
  [
    'switch',
    'border: 1px solid rgba(245, 245, 240, 0.3); border-radius: 9999px; background: rgba(245, 245, 240, 0.18); transition-duration: 150ms;',
    'left: 4%; width: 42%; height: 84%; background: rgb(245, 239, 228); transition-duration: 150ms;',
  ],
  [
    'slider',
    'cursor: pointer;',
    'border: 0px solid transparent; height: 8px; border-radius: 4px; background: rgba(245, 245, 240, 0.15);',
    'width: 60%; background: rgb(232, 163, 61);',
    'left: 60%; height: 22px; border-radius: 50%; background: rgb(245, 239, 228); box-shadow: 0 2px 8px rgba(0,0,0,0.5);',
    'width: 64px; margin-left: 20px;',
    'font-family: Georgia, "Times New Roman", serif; font-size: 20.240000000000002px; white-space: nowrap; color: rgb(232, 163, 61);',
  ],
  ['checkbox', 'border: 2px solid rgba(245, 245, 240, 0.4); border-radius: 6px; background: rgba(16, 20, 32, 0.55);'],
  [
    'input',
    'border: 1px solid rgba(245, 245, 240, 0.3); border-radius: 6px; background: rgba(16, 20, 32, 0.72);',
    'font-size: 22px; font-weight: 400; letter-spacing: 1px; caret-color: rgb(232, 163, 61); color: rgb(245, 245, 240); --visual-ui-placeholder-edit-color: #f5f5f0; --vui-placeholder-opacity: 0.5;',
  ],
])('a stored %s without fields looks as it always has', (type, ...styles) => {
  const { services } = createFakeVisualUIServices()
  const el = parseElement(element('a', type), 0, 'elements', [])
  const { host } = mount(<div>{el && elementBody(el, services)}</div>)
  expect(Array.from(host.querySelectorAll('[style]'), (part) => part.getAttribute('style'))).toEqual(styles)
})

test('the pages that themes make are known by what their elements started with', () => {
  const digests = keysOf(ELEMENT_DEFAULTS).map((type) => [
    type,
    sha256Hash(JSON.stringify(ELEMENT_DEFAULTS[type])).slice(0, 8),
  ])
  expect(Object.fromEntries(digests)).toMatchObject({
    'background-mask': '3a231fa1',
    button: 'f8d4c79d',
    'cg-album': '82c96571',
    'cg-gallery': '57aba268',
    checkbox: '23ca4de7',
    'choice-indicator': '281183bf',
    'choice-item': '5161db30',
    'choice-list': 'eb01c30e',
    'choice-number': 'bcecc30b',
    'choice-text': 'd092338b',
    'data-list': '7afd0540',
    'dialogue-backdrop': 'c0c397b1',
    'dialogue-box': '5f18a85c',
    'dialogue-frame': '1525e693',
    'dialogue-name': 'd9c975a0',
    'dialogue-portrait': 'f842473c',
    'dialogue-text': 'c783c1a0',
    'dialogue-wait-cursor': '530b4ac6',
    'fragment-gallery': 'aeebe1ab',
    glossary: '896b9a29',
    group: '1d05db46',
    'history-list': '7087f66a',
    image: 'f8f998f9',
    input: '92524f7a',
    'input-dialog': '680738ec',
    line: '66fbd960',
    'loading-progress': '9f19658e',
    'message-box': 'fd53a8b8',
    'music-gallery': '5a49337c',
    paragraph: '576c0048',
    rect: 'c4155e22',
    'save-grid': 'c228fc35',
    select: 'e4843f8d',
    slider: '8cc89e76',
    switch: '83b4abcc',
    tabs: '37c2a085',
    text: 'b9508963',
    toolbar: '388b9cad',
    'toolbar-button': 'ccfa7aec',
  })
})
