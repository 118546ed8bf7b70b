// Characters are tested one 16-bit unit at a time, so none outside the Basic Multilingual Plane is part of a name.
const IDENTIFIER_START = /[$_\p{ID_Start}]/u
const IDENTIFIER_PART = /[$\p{ID_Continue}]|\u200c|\u200d/u
const BLANK = /\s/
const BEFORE_REGEX = '([{:;,=!?&|+-*%^~<>'
const UUID_SCOPED_KEY_RE =
  /[\da-fA-F]{8}(?:-[\da-fA-F]{4}){3}-[\da-fA-F]{12}(?:\.[$_\p{ID_Start}](?:[$\p{ID_Continue}]|\u200c|\u200d)*)+/uy

/** Names joined by dots, such as `player . stats.hp`. */
export interface IdentifierChain {
  /** Without the blanks around the dots. */
  name: string
  root: string
  start: number
  end: number
}

export function isIdentifierStart(text: string, index: number): boolean {
  return IDENTIFIER_START.test(text.charAt(index))
}

function isIdentifierPart(text: string, index: number): boolean {
  return IDENTIFIER_PART.test(text.charAt(index))
}

export function readIdentifier(text: string, start: number): string {
  let end = start + 1
  while (isIdentifierPart(text, end)) end++
  return text.slice(start, end)
}

export function readIdentifierChain(text: string, start: number): IdentifierChain {
  const root = readIdentifier(text, start)
  const chain = { name: root, root, start, end: start + root.length }
  for (;;) {
    const dot = nextNonWhitespaceIndex(text, chain.end)
    if (text[dot] !== '.') return chain
    const next = nextNonWhitespaceIndex(text, dot + 1)
    if (!isIdentifierStart(text, next)) return chain
    const piece = readIdentifier(text, next)
    chain.name += `.${piece}`
    chain.end = next + piece.length
  }
}

/** A variable key that begins with a UUID, which the grammar would read as a row of subtractions. */
export function readUuidScopedKey(text: string, start: number): string | undefined {
  if (isIdentifierPart(text, start - 1)) return undefined
  UUID_SCOPED_KEY_RE.lastIndex = start
  return UUID_SCOPED_KEY_RE.exec(text)?.[0]
}

/** The offset just past the quoted text that opens at `start`. */
export function quotedEnd(text: string, start: number): number {
  for (let index = start + 1; index < text.length; index++) {
    if (text[index] === '\\') index++
    else if (text[index] === text[start]) return index + 1
  }
  return text.length
}

/** The offset just past the comment that opens at `start`, if one does. */
export function commentEnd(text: string, start: number): number | undefined {
  const closer = text.startsWith('//', start) ? '\n' : text.startsWith('/*', start) ? '*/' : undefined
  if (!closer) return undefined
  const index = text.indexOf(closer, start + 2)
  return index < 0 ? text.length : index + closer.length
}

export function isRegexStart(text: string, index: number): boolean {
  const previous = previousNonWhitespace(text, index)
  return previous === undefined || BEFORE_REGEX.includes(previous)
}

/** The offset just past the flags of the regular expression that opens at `start`. */
export function regexLiteralEnd(text: string, start: number): number {
  let index = start + 1
  let isInClass = false
  while (index < text.length) {
    const character = text[index++]
    if (character === '\\') index++
    else if (character === '[') isInClass = true
    else if (character === ']') isInClass = false
    else if (character === '/' && !isInClass) break
  }
  while (/[a-z]/i.test(text.charAt(index))) index++
  return Math.min(index, text.length)
}

function previousNonWhitespaceIndex(text: string, before: number): number {
  let index = before - 1
  while (BLANK.test(text.charAt(index))) index--
  return index
}

export function previousNonWhitespace(text: string, before: number): string | undefined {
  return text[previousNonWhitespaceIndex(text, before)]
}

export function previousIdentifier(text: string, before: number): string {
  const end = previousNonWhitespaceIndex(text, before) + 1
  let start = end
  while (isIdentifierPart(text, start - 1)) start--
  return text.slice(start, end)
}

export function nextNonWhitespaceIndex(text: string, from: number): number {
  let index = from
  while (BLANK.test(text.charAt(index))) index++
  return index
}

export function nextNonWhitespace(text: string, from: number): string | undefined {
  return text[nextNonWhitespaceIndex(text, from)]
}

/** Skips comments as well as blanks. */
export function nextNonTriviaIndex(text: string, from: number): number {
  let index = nextNonWhitespaceIndex(text, from)
  for (let end = commentEnd(text, index); end !== undefined; end = commentEnd(text, index)) {
    index = nextNonWhitespaceIndex(text, end)
  }
  return index
}
