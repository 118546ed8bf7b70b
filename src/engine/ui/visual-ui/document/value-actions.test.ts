/*
 * Checks the value each action yields for a given current value; `toBe` also tells 0 from -0.
 */
import { expect, test } from 'vitest'
import { nextVisualUIActionValue } from './value-actions'

/**
 * The values become 2, 0, 1. After the last, or from an unknown value, the cycle restarts at 2.
 */
const cycle = { type: 'value.cycle', valueType: 'number', values: ['2', 0, 1] }

test.each([
  [{ type: 'value.set', valueType: 'number', value: '-0' }, 1, 0],
  [{ type: 'value.set', value: true }, 1, true],
  [{ type: 'value.toggle' }, undefined, true],
  [{ type: 'value.increment', amount: '2' }, 'x', 2],
  [cycle, 2, 0],
  [cycle, 1, 2],
  [cycle, 'z', 2],
  [{ ...cycle, values: 'abc' }, 1, undefined],
  [{ type: 'ui.close' }, 1, undefined],
])('%j turns %j into %j', (action, current, next) => expect(nextVisualUIActionValue(action, current)).toBe(next))
