import type { CssToken, CssTokenType } from '@engine/base/css-tokens'

export type Tokens = readonly CssToken[]

export interface Block {
  kind: 'block'
  /** From the prelude to the closing brace. */
  tokens: Tokens
  prelude: Tokens
  body: Tokens
}

type Item = Block | { kind: 'declarations'; tokens: Tokens }

/**
 * Splits tokens into blocks and the runs of declarations between them, without looking inside the blocks. At a fault
 * it keeps what the last semicolon or block completed, and returns all the rest as `malformed`.
 */
export function parseItems(tokens: Tokens): { items: Item[]; malformed?: Tokens } {
  const items: Item[] = []
  const closers: CssTokenType[] = []
  let itemStart = 0
  let statementStart = 0
  const endDeclarations = (end: number) => {
    if (end > itemStart) items.push({ kind: 'declarations', tokens: tokens.slice(itemStart, end) })
  }
  const stopAtFault = () => {
    endDeclarations(statementStart)
    return { items, malformed: tokens.slice(statementStart) }
  }

  for (const [index, { type }] of tokens.entries()) {
    if (index < itemStart) continue
    if (type === 'bad' || type === '}') return stopAtFault()
    if ((type === ')' || type === ']') && closers.pop() !== type) return stopAtFault()
    if (type === '(' || type === 'function') closers.push(')')
    if (type === '[') closers.push(']')
    if (type === ';' && closers.length === 0) statementStart = index + 1
    if (type !== '{') continue

    const close = closers.length === 0 ? matchBlock(tokens, index) : undefined
    if (close === undefined) return stopAtFault()
    endDeclarations(statementStart)
    items.push({
      kind: 'block',
      tokens: tokens.slice(statementStart, close + 1),
      prelude: tokens.slice(statementStart, index),
      body: tokens.slice(index + 1, close),
    })
    itemStart = close + 1
    statementStart = itemStart
  }
  if (closers.length > 0) return stopAtFault()
  endDeclarations(tokens.length)
  return { items }
}

function matchBlock(tokens: Tokens, open: number): number | undefined {
  let depth = 0
  for (let index = open; index < tokens.length; index++) {
    const type = tokens[index]?.type
    if (type === '{') depth++
    if (type === '}' && --depth === 0) return index
  }
  return undefined
}
