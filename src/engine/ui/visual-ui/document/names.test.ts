/*
 * Checks which names split into an extension and a file, and which are refused for empty, parent
 * or surplus segments.
 */
import { expect, test } from 'vitest'
import { parseVisualUIName } from './names'

test.each([
  ['地图', { fileName: '地图' }],
  ['@town/map', { extensionId: 'town', fileName: 'map' }],
  ['', undefined],
  ['../secret', undefined],
  ['@town', undefined],
  ['@../map', undefined],
  ['@town/a/b', undefined],
])('the document name %j', (name, expected) => expect(parseVisualUIName(name)).toEqual(expected))
