import type { StudioDictionary } from './dictionaries/dictionary'
import { PLACEHOLDER_PATTERN } from './format'

const CONTEXT_SEPARATOR = '\u0004'

/** A dictionary key with placeholders, prepared to recognise a text in which they are already filled. */
interface CompiledTemplate {
  source: string
  /** The texts before, between and after the placeholders. */
  literals: string[]
  placeholders: string[]
  translation: string
}

export interface LocaleTemplates {
  byInitial: Map<string, CompiledTemplate[]>
  withoutLiteralPrefix: CompiledTemplate[]
}

interface TemplateMatch {
  source: string
  translation: string
  values: Record<string, string>
}

/** A context tells two uses of the same Chinese text apart. */
export function translationKey(source: string, context?: string): string {
  return context ? context + CONTEXT_SEPARATOR + source : source
}

export function compileTemplates(dictionary: StudioDictionary): LocaleTemplates {
  const longestFirst = [...dictionary]
    .flatMap(([source, translation]) => compileTemplate(source, translation) ?? [])
    .sort((a, b) => weightOf(b) - weightOf(a))

  const byInitial = new Map<string, CompiledTemplate[]>()
  const withoutLiteralPrefix: CompiledTemplate[] = []
  for (const template of longestFirst) {
    const initial = template.source.charAt(0)
    if (initial === '{') withoutLiteralPrefix.push(template)
    else byInitial.set(initial, [...(byInitial.get(initial) ?? []), template])
  }
  return { byInitial, withoutLiteralPrefix }
}

/** Templates that begin with the text's own first character come before those that begin with a placeholder. */
export function matchTemplate(templates: LocaleTemplates, text: string): TemplateMatch | undefined {
  const candidates = [...(templates.byInitial.get(text.charAt(0)) ?? []), ...templates.withoutLiteralPrefix]
  for (const { source, translation, literals, placeholders } of candidates) {
    const captures = capturePlaceholders(literals, text)
    if (!captures) continue
    const values = Object.fromEntries(placeholders.map((name, index) => [name, captures[index] ?? '']))
    return { source, translation, values }
  }
  return undefined
}

/**
 * The shortest texts, from left to right, that fill the template's placeholders, each at least one character long. Every
 * literal is searched once, so that a long text cannot freeze the page.
 */
function capturePlaceholders(literals: readonly string[], text: string): string[] | undefined {
  const [first = '', ...rest] = literals
  if (!text.startsWith(first)) return undefined
  const captures: string[] = []
  let start = first.length
  for (const [index, literal] of rest.entries()) {
    const isLast = index === rest.length - 1
    const end = isLast ? text.length - literal.length : text.indexOf(literal, start + 1)
    if (end <= start || (isLast && !text.endsWith(literal))) return undefined
    captures.push(text.slice(start, end))
    start = end + literal.length
  }
  return captures
}

function compileTemplate(source: string, translation: string): CompiledTemplate | undefined {
  if (!source.includes('{') || source.includes(CONTEXT_SEPARATOR)) return undefined
  // Splitting at a pattern with one group gives literal texts and placeholder names in turn.
  const pieces = source.split(PLACEHOLDER_PATTERN)
  const placeholders = pieces.filter((_, index) => index % 2 === 1)
  if (placeholders.length === 0) return undefined
  return { source, literals: pieces.filter((_, index) => index % 2 === 0), placeholders, translation }
}

/** The length of a regular expression for the template: the order in which all dictionaries have been matched. */
function weightOf({ literals, placeholders }: CompiledTemplate): number {
  const escaped = literals.reduce((sum, literal) => sum + literal.length + countSpecialCharacters(literal), 0)
  return escaped + placeholders.length * '([\\s\\S]+?)'.length
}

function countSpecialCharacters(literal: string): number {
  return literal.match(/[.*+?^${}()|[\]\\]/g)?.length ?? 0
}
