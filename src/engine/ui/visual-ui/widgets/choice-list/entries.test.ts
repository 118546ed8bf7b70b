/*
 * Pins down how an option's position becomes its printed number, and how malformed runtime choices
 * are dropped.
 */
import { expect, test } from 'vitest'
import { choiceNumberLabel, runtimeChoices } from './entries'

test.each([
  [0, {}, '01'],
  [99, {}, '100'],
  [1, { numberFormat: 'decimal', numberStart: -3, numberPrefix: '第', numberSuffix: 7 }, '第2'],
  [25, { numberFormat: 'upper-alpha' }, 'Z'],
  [0, { numberFormat: 'lower-alpha', numberStart: 27 }, 'aa'],
])('option %i with %o is numbered "%s"', (index, props, label) => {
  // In the third row the start of -3 is raised to 1 and the numeric suffix is ignored, hence "第2".
  expect(choiceNumberLabel(index, props)).toBe(label)
})

test('malformed choices are left out', () => {
  const good = { originalIndex: 3, text: '走', enabled: false }
  expect(runtimeChoices([null, '走', { ...good, originalIndex: 0.5 }, { ...good, text: 1 }, good])).toEqual([good])
  expect(runtimeChoices(undefined)).toEqual([])
})
