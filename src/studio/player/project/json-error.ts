const TOKEN =
  /([{}[\],:])|("(?:[^"\\\t\n\r]|\\(?:["\\/bfnrt]|u[\da-fA-F]{4}))*")|-?(?:0|[1-9]\d*)(?:\.\d+)?(?:[eE][+-]?\d+)?|true|false|null/y
const BLANK = /[\t\n\r ]*/y

type Expected = 'value' | 'first value' | 'name' | 'first name' | 'colon' | 'separator'

/** Where a text stops being JSON, counted from 1. The parsers of some browsers do not tell. */
export function findJsonError(text: string): { line: number; column: number } {
  const before = text.slice(0, firstUnexpected(text)).split('\n')
  return { line: before.length, column: (before.at(-1)?.length ?? 0) + 1 }
}

function firstUnexpected(text: string): number {
  const open: string[] = []
  let expected: Expected = 'value'
  let position = 0
  while (true) {
    position = endOf(BLANK, text, position)
    const start = position
    position = endOf(TOKEN, text, start)
    const token = text.slice(start, position)
    const next = after(token, expected, open)
    if (!next) return start
    expected = next
  }
}

function endOf(pattern: RegExp, text: string, start: number): number {
  pattern.lastIndex = start
  return pattern.test(text) ? pattern.lastIndex : start
}

/** What may follow the token; undefined when it may not stand here itself. Keeps the brackets that are `open`. */
function after(token: string, expected: Expected, open: string[]): Expected | undefined {
  const inside = open.at(-1)
  const closes = (token === '}' && inside === '{') || (token === ']' && inside === '[')
  switch (expected) {
    case 'separator':
      if (closes) return close(open)
      if (token !== ',' || !inside) return undefined
      return inside === '{' ? 'name' : 'value'
    case 'colon':
      return token === ':' ? 'value' : undefined
    case 'first name':
    case 'name':
      if (closes && expected === 'first name') return close(open)
      return token.startsWith('"') ? 'colon' : undefined
    default:
      if (closes && expected === 'first value') return close(open)
      if (token === '{' || token === '[') {
        open.push(token)
        return token === '{' ? 'first name' : 'first value'
      }
      return token === '' || '}],:'.includes(token) ? undefined : 'separator'
  }
}

function close(open: string[]): Expected {
  open.pop()
  return 'separator'
}
