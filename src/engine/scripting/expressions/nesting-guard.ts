const OPENING = new Set(['(', '[', '{', '${'])
const CLOSING = new Set([')', ']', '}'])
const OPERANDS = new Set(['name', 'num', 'string', 'regexp', 'template', '`', '.', '?.'])
const BRACKET_LIKE = new Set(['=>', 'class'])

/** A bracket takes about as much of the parser's stack as this many operators in a row. */
const BRACKET_WEIGHT = 6
/** Well above what either evaluator accepts, and little more than half of what the stack holds. */
const MAX_WEIGHT = 2500

/**
 * Told the kind of each token, throws before the parser's recursion can use up the stack. Catching the overflow
 * is not enough: a regular expression that is compiled on a full stack takes the whole page down.
 */
export function createNestingGuard(): (kind: string) => void {
  const weightsInsideBrackets: number[] = []
  let weight = 0
  let previousKind = ''
  return (kind) => {
    if (OPENING.has(kind)) {
      weight += BRACKET_WEIGHT
      weightsInsideBrackets.push(weight)
    } else if (CLOSING.has(kind)) {
      weight = (weightsInsideBrackets.pop() ?? BRACKET_WEIGHT) - BRACKET_WEIGHT
    } else if (kind === ',') {
      weight = weightsInsideBrackets.at(-1) ?? 0
    } else if (kind === 'name' && previousKind === 'name') {
      // "await" and "yield" are operators that arrive as names.
      weight += BRACKET_WEIGHT
    } else if (!OPERANDS.has(kind)) {
      weight += BRACKET_LIKE.has(kind) ? BRACKET_WEIGHT : 1
    }
    previousKind = kind
    if (weight > MAX_WEIGHT) throw new SyntaxError('Condition is nested too deeply')
  }
}
