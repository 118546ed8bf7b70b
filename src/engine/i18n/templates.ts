import type { StudioDictionary } from './dictionaries'
import { PLACEHOLDER_PATTERN } from './format'

const CONTEXT_SEPARATOR = '\u0004'

const ANY_TEXT = String.raw`([\s\S]+?)`

/** A dictionary key with placeholders, prepared to recognise a text in which they are already filled. */
interface CompiledTemplate {
  source: string
  pattern: RegExp
  /** Of the pattern as written; `RegExp.source` escapes further characters. */
  patternLength: number
  placeholders: string[]
  translation: string
}

export interface LocaleTemplates {
  byInitial: Map<string, CompiledTemplate[]>
  withoutLiteralPrefix: CompiledTemplate[]
}

export interface TemplateMatch {
  source: string
  translation: string
  values: Record<string, string>
}

/** A context tells two uses of the same Chinese text apart. */
export function translationKey(source: string, context?: string): string {
  return context ? context + CONTEXT_SEPARATOR + source : source
}

export function escapeRegExp(text: string): string {
  return text.replace(/[.*+?^${}()|[\]\\]/g, '\\$&')
}

export function compileTemplates(dictionary: StudioDictionary): LocaleTemplates {
  const longestFirst = [...dictionary]
    .flatMap(([source, translation]) => compileTemplate(source, translation) ?? [])
    .sort((a, b) => b.patternLength - a.patternLength)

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
  for (const { source, translation, pattern, placeholders } of candidates) {
    const captures = pattern.exec(text)
    if (!captures) continue
    const values = Object.fromEntries(placeholders.map((name, index) => [name, captures[index + 1] ?? '']))
    return { source, translation, values }
  }
  return undefined
}

function compileTemplate(source: string, translation: string): CompiledTemplate | undefined {
  if (!source.includes('{') || source.includes(CONTEXT_SEPARATOR)) return undefined
  // Splitting at a pattern with one group gives literal texts and placeholder names in turn.
  const pieces = source.split(PLACEHOLDER_PATTERN)
  const placeholders = pieces.filter((_, index) => index % 2 === 1)
  if (placeholders.length === 0) return undefined
  const pattern = `^${pieces.map((piece, index) => (index % 2 === 1 ? ANY_TEXT : escapeRegExp(piece))).join('')}$`
  return { source, pattern: new RegExp(pattern), patternLength: pattern.length, placeholders, translation }
}
