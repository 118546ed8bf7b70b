/** `{{name}}`; a name may hold dots and any script, and blanks around it do not count. */
const VARIABLE_REFERENCE = /\{\{([^{}]+)\}\}/g

/** Each name once, in the order of first mention. */
export function extractDialogueVariableNames(text: string): string[] {
  const names = Array.from(text.matchAll(VARIABLE_REFERENCE), ([, name = '']) => name.trim())
  return [...new Set(names.filter(Boolean))]
}

export function containsDialogueVariableToken(text: string): boolean {
  return extractDialogueVariableNames(text).length > 0
}

/** A reference without a value stays as written. Values are not searched for further references. */
export function resolveDialogueVariableText(text: string, lookUp: (name: string) => unknown): string {
  return text.replace(VARIABLE_REFERENCE, (reference, written: string) => {
    const name = written.trim()
    const value = name ? lookUp(name) : undefined
    if (value == null) return reference
    return typeof value === 'object' ? JSON.stringify(value) : String(value)
  })
}
