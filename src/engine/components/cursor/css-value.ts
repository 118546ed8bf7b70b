import type { GameCursorSettings } from '@engine/types/engine-config'

export type Hotspot = GameCursorSettings['hotspot']

export interface GameCursorCssImage {
  url: string
  hotspot: Hotspot
}

/** `start` and `end` enclose the image and its hotspot in `value`. */
interface GameCursorCssImageRange extends GameCursorCssImage {
  value: string
  start: number
  end: number
}

const DECLARATION = /(?:^|[{;])\s*cursor\s*:/i
const URL_START = /url\s*\(\s*/i
const URL_ARGUMENT = /^(?:"((?:\\.|[^"\\])*)"\s*|'((?:\\.|[^'\\])*)'\s*|(?!["'])((?:\\.|[^)\\])*))\)/s
const HOTSPOT = /^\s*(-?\d+(?:\.\d+)?)\s+(-?\d+(?:\.\d+)?)/

/** Where the text has one of `separators` outside quotes and parentheses, and whether those all pair up. */
function scan(text: string, separators: string): { offsets: number[]; isBalanced: boolean } {
  const offsets: number[] = []
  let quote = ''
  let depth = 0
  let hasStrayClose = false
  for (let at = 0; at < text.length; at++) {
    const char = text.charAt(at)
    if (char === '\\') at++
    else if (quote) quote = char === quote ? '' : quote
    else if (char === '"' || char === "'") quote = char
    else if (char === '(') depth++
    else if (char === ')' && depth > 0) depth--
    else if (char === ')') hasStrayClose = true
    else if (depth === 0 && separators.includes(char)) offsets.push(at)
  }
  return { offsets, isBalanced: !hasStrayClose && !quote && depth === 0 }
}

/** Takes a value, a declaration or a whole rule. Returns "" for a value that could break out of its own rule. */
export function normalizeCustomCursorCssValue(text: string): string {
  const value = declaredValue(text)
    .trim()
    .replace(/;$/, '')
    .trim()
    .replace(/!important$/i, '')
    .trim()
  if (/[{}]/.test(value)) return ''
  const { offsets, isBalanced } = scan(value, ';')
  return isBalanced && offsets.length === 0 ? value : ''
}

function declaredValue(text: string): string {
  const declaration = DECLARATION.exec(text)
  if (!declaration) return text
  const rest = text.slice(declaration.index + declaration[0].length)
  return rest.slice(0, scan(rest, ';}').offsets[0])
}

function splitGameCursorCssCandidates(text: string): string[] {
  const value = normalizeCustomCursorCssValue(text)
  const commas = scan(value, ',').offsets
  return [-1, ...commas].map((comma, index) => value.slice(comma + 1, commas[index]).trim()).filter(Boolean)
}

function parseGameCursorCssImageRange(text: string): GameCursorCssImageRange | undefined {
  const value = normalizeCustomCursorCssValue(text)
  const opening = URL_START.exec(value)
  if (!opening) return undefined
  const argumentStart = opening.index + opening[0].length
  const [argument, doubleQuoted, singleQuoted, bare] = URL_ARGUMENT.exec(value.slice(argumentStart)) ?? []
  const url = (doubleQuoted ?? singleQuoted ?? bare)?.replace(/\\(.)/gs, '$1').trim()
  if (!argument || !url) return undefined
  const argumentEnd = argumentStart + argument.length
  const [numbers = '', x = 0, y = 0] = HOTSPOT.exec(value.slice(argumentEnd)) ?? []
  const hotspot = { x: Math.max(0, Math.round(Number(x))), y: Math.max(0, Math.round(Number(y))) }
  return { value, url, hotspot, start: opening.index, end: argumentEnd + numbers.length }
}

function parseGameCursorCssImage(candidate: string): GameCursorCssImage | undefined {
  const range = parseGameCursorCssImageRange(candidate)
  return range && { url: range.url, hotspot: range.hotspot }
}

export function parseGameCursorCssImages(text: string): GameCursorCssImage[] {
  return splitGameCursorCssCandidates(text).flatMap((candidate) => parseGameCursorCssImage(candidate) ?? [])
}

export function formatGameCursorCssImage({ url, hotspot }: GameCursorCssImage): string {
  return `url(${JSON.stringify(url)}) ${hotspot.x} ${hotspot.y}`
}

function replaceGameCursorCssImage(candidate: string, image: GameCursorCssImage): string {
  const range = parseGameCursorCssImageRange(candidate)
  if (!range || !image.url) return ''
  return range.value.slice(0, range.start) + formatGameCursorCssImage(image) + range.value.slice(range.end)
}

/** `ready` has one entry for each image of the value. An image that is not ready is left out of the result. */
export function prepareCssCursorValue(
  text: string,
  ready: readonly (GameCursorCssImage | undefined)[],
  fallback: string,
): string {
  const candidates = splitGameCursorCssCandidates(text)
  let imageIndex = 0
  const kept = candidates.flatMap((candidate) => {
    if (!parseGameCursorCssImage(candidate)) return candidate
    const image = ready[imageIndex++]
    return image ? replaceGameCursorCssImage(candidate, image) : []
  })
  return kept.length === 0 && candidates.length > 0 ? fallback : kept.join(', ')
}
