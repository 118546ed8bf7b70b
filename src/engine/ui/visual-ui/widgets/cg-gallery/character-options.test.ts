/*
 * Checks which tab labels come out of the props and entries, and in what order: all characters
 * first, the others last. `interpolate` serves as the translator, so the default labels are
 * expected in their source wording.
 */
import { interpolate } from '@engine/i18n/format'
import { expect, test } from 'vitest'
import { cgCharacterTabOptions } from './character-options'

/**
 * Covers a padded name, a repeated one, a blank one and an entry without characters. The reserved
 * name 其他 comes before 阿明 here, yet must end up last.
 */
const ENTRIES = [{ characters: [' 小雨', '其他'] }, { characters: ['小雨', '', '阿明'] }, {}]

test.each([
  ['the characters of the entries', {}, ['全部', '小雨', '阿明', '其他']],
  ['authored names, each once', { characters: [' A ', 'A', '', '其他'] }, ['全部', 'A', '其他']],
  ['labels that are not blank', { characterLabels: { 小雨: 'Rain', 阿明: ' ' } }, ['全部', 'Rain', '阿明', '其他']],
  ['only own labels', { characters: ['constructor'], characterLabels: {} }, ['全部', 'constructor', '其他']],
  [
    'the author’s words',
    { characters: ['A'], allCharactersText: 'All', otherCharactersText: 'Rest' },
    ['All', 'A', 'Rest'],
  ],
  ['no more than asked for', { showAllCharacters: false, showOtherCharacters: false }, ['小雨', '阿明']],
])('the tabs show %s', (_, props, expected) => {
  // Compares labels only, not keys.
  expect(cgCharacterTabOptions(props, ENTRIES, interpolate).map(({ label }) => label)).toEqual(expected)
})
