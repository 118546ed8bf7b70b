/*
 * Checks that expressions and fixed values are applied in order to one parameter, and that unknown
 * names and ids are skipped.
 */
import { expect, test } from 'vitest'
import { Live2DControlsApplier } from './controls'

const EXPRESSIONS = new Map([
  [
    'add',
    [
      { id: 'a', value: 3, blend: '' },
      { id: 'unknown', value: 1, blend: 'Add' },
    ],
  ],
  ['multiply', [{ id: 'a', value: 4, blend: 'Multiply' }]],
  ['overwrite', [{ id: 'a', value: 7, blend: 'Overwrite' }]],
])

// An empty blend adds. "add" then "multiply" makes (2 + 3) * 4 = 20, cut to 10; the fixed -4
// replaces the 5 and is raised to 0.
test.each([
  [['add', 'unknown'], {}, 5],
  [['multiply'], {}, 8],
  [['overwrite', 'add'], {}, 10],
  [['add', 'multiply'], {}, 10],
  [['add'], { a: -4, unknown: 1 }, 0],
])(
  'the expressions %j and the values %j turn 2 into %d, within 0..10',
  (expressionNames, parameterValues, expected) => {
    const parameter = { min: 0, max: 10, defaultValue: 0, value: 2 }
    const applier = new Live2DControlsApplier(new Map([['a', parameter]]), EXPRESSIONS)
    applier.setControls({ expressionNames, parameterValues, expressionGroups: {} })
    applier.apply()
    expect(parameter.value).toBe(expected)
  },
)
