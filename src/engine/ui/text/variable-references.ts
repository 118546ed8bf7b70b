/** `{{name}}` or `${name}`; a name may hold dots and any script, and blanks around it do not count. */
const VARIABLE_REFERENCE = /\{\{[^{}]+\}\}|\$\{[^{}]+\}/g

/** The bracket of a link or voice tag, or of what the text after a value could complete to one. */
const ACTING_TAG_START = /\[(?=link=|voice=|[a-z]*$)/g
const WORD_JOINER = '\u2060'

/** Each name once, in the order of first mention. */
export function extractDialogueVariableNames(text: string): string[] {
  const names = (text.match(VARIABLE_REFERENCE) ?? []).map(nameIn)
  return [...new Set(names.filter(Boolean))]
}

export function containsDialogueVariableToken(text: string): boolean {
  return extractDialogueVariableNames(text).length > 0
}

/** A reference without a value stays as written. Values are not searched for further references. */
export function resolveDialogueVariableText(text: string, lookUp: (name: string) => unknown): string {
  return text.replace(VARIABLE_REFERENCE, (reference) => {
    const name = nameIn(reference)
    const value = name ? lookUp(name) : undefined
    if (value == null) return reference
    return disarmActingTags(typeof value === 'object' ? JSON.stringify(value) : String(value))
  })
}

function nameIn(reference: string): string {
  return reference.slice(2).replace(/\}+$/, '').trim()
}

/**
 * A value may be what a player typed or pasted. It may format text, but must not run an extension's method through a
 * link or choose a file to load: an invisible character turns those tags into the text they look like.
 */
function disarmActingTags(value: string): string {
  return value.replace(ACTING_TAG_START, `[${WORD_JOINER}`)
}
