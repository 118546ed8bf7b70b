/*
 * Checks how a palette row becomes a style patch and how inline declarations are parsed.
 */
import { expect, test } from 'vitest'
import { parseInlineCss, resolveDialogueStyle } from './palette'

/**
 * The spaces around the colour show that it gets trimmed, and any character but "mio" stands for
 * one without a theme colour.
 */
const themeColorOf = (characterId: string) => (characterId === 'mio' ? ' teal ' : undefined)
const name = (text_styles: object) => ({ name_card: { text_styles } })
const text = (text_styles: object) => ({ dialogue: { text_styles } })

test.each([
  ['the defaults', 'mio', {}, name({ color: 'teal' })],
  ['no theme colour', 'tang', {}, undefined],
  ['declarations without a theme colour', 'tang', { css: 'font-size: 2em' }, name({ fontSize: '2em' })],
  ['"none" with declarations', 'mio', { mode: 'none', css: 'color: red' }, undefined],
  ['a declared colour', 'mio', { mode: 'custom', color: '#fff', css: 'color: red' }, name({ color: 'red' })],
  ['a blank colour', 'mio', { mode: 'custom', color: ' ' }, undefined],
  ['values that are no texts', 'mio', { mode: 'custom', color: 7, css: {} }, undefined],
  [
    'name and text',
    'mio',
    { mode: null, textMode: 'custom', textColor: 'gold' },
    { ...name({ color: 'teal' }), ...text({ color: 'gold' }) },
  ],
])('a row with %s', (_, character, row, styles) => {
  // The null and the bare string must be skipped without an error, and the last row must lose,
  // since the first match counts.
  const palette = [null, 'mio', { character, ...row }, { character, mode: 'custom', color: 'second' }]
  expect(resolveDialogueStyle(palette, character, themeColorOf)).toStrictEqual(styles ? { styles } : null)
})

// In the last case both ids are null, yet the row must not apply to a line without a speaker.
test.each([
  [undefined, 'mio'],
  [[{ character: 'tang' }], 'mio'],
  [[{ character: null, mode: 'custom', color: 'red' }], null],
])('the palette %j leaves a line of %j alone', (palette, characterId) => {
  expect(resolveDialogueStyle(palette, characterId, themeColorOf)).toBeNull()
})

// Covers dropped fragments, custom properties that keep their case, a repeated property whose last
// value wins, and a colon inside a value.
test.each([
  [' ; bare; :a; empty: ; --Brand-x: 1; Color: red', { '--Brand-x': '1', Color: 'red' }],
  ['-webkit-text-stroke: 1px; top: 1px; top: 2px !important', { WebkitTextStroke: '1px', top: '2px !important' }],
  ['background: url(https://a.test/b.png)', { background: 'url(https://a.test/b.png)' }],
])('the declarations %j', (declarations, styles) => expect(parseInlineCss(declarations)).toEqual(styles))
