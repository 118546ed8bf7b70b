/*
 * Runs authored conditions through parsing and evaluation together, against a small table of
 * values. The cases centre on loose input: numbers held as text, unknown operators, missing values
 * and broken comparisons.
 */
import { expect, test } from 'vitest'
import { evaluateVisualUIConditionGroup, isVisualUIConditionGroup, parseConditionGroup } from './conditions'

const values: Record<string, unknown> = { 'game:ten': '10', 'game:word': 'abc', 'game:none': null, 'ui:nine': 9 }
const game = (target: string, fields: object) => ({ source: 'game', target, ...fields })

/**
 * Undefined means that parsing kept no condition, which differs from a group that evaluates to
 * false.
 */
function holds(conditions: object[], logic?: string) {
  const group = parseConditionGroup({ logic, conditions }, 'if', [])
  return group && evaluateVisualUIConditionGroup(group, (source, target) => values[`${source}:${target}`])
}

// The unknown operator `like` falls back to equality, where `10` and `10.0` match as numbers. As
// text, the default type, they differ. `null` is a value and can be falsy, while a missing value
// fails even `falsy`.
test.each([
  [game('ten', { operator: 'gt', value: 9 }), true],
  [game('word', { operator: 'lte', value: 9 }), false],
  [game('ten', { operator: 'like', valueType: 'number', value: '10.0' }), true],
  [game('ten', { operator: 'neq', value: '10.0' }), true],
  [game('ten', { operator: 'gte', compareTo: { source: 'ui', target: ' nine ' } }), true],
  [game('ten', { operator: 'neq', compareTo: { source: 'ui', target: 'missing' } }), false],
  [game('ten', { operator: 'truthy', compareTo: { source: 'ui', target: 'missing' } }), true],
  [game('none', { operator: 'falsy' }), true],
  [game('missing', { operator: 'falsy' }), false],
])('%j is %s', (condition, expected) => expect(holds([condition])).toBe(expected))

test('a group needs all its conditions unless it says "any"', () => {
  const mixed = [game('ten', { operator: 'truthy' }), game('ten', { operator: 'falsy' })]
  expect([holds(mixed), holds(mixed, 'any'), holds([{ source: 'disk' }])]).toEqual([false, true, undefined])
})

test('a faulty comparison falls back to its literal, and the result passes the structural check', () => {
  const warnings: string[] = []
  // The authored group omits its operator and has an empty `compareTo`. The structural check
  // rejects it, but parsing repairs both and turns the text 'false' into a boolean.
  const authored = { logic: 'all', conditions: [game('ten', { compareTo: {}, valueType: 'bool', value: 'false' })] }
  const group = parseConditionGroup(authored, 'if', warnings)
  expect(group?.conditions[0]?.value).toBe(false)
  expect(warnings).toEqual(['if.conditions[0].compareTo 非法，已回退为固定值'])
  expect([authored, group].map(isVisualUIConditionGroup)).toEqual([false, true])
})
