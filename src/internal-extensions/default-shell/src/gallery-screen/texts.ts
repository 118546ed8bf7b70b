export function optionalTrimmedText(value: unknown): string | undefined {
  return typeof value === 'string' ? value.trim() || undefined : undefined
}

/** A blank text names nobody, which is an answer; only a value that is no text is none. */
export function splitCharacterNames(value: unknown): string[] | undefined {
  if (typeof value !== 'string') return undefined
  const names = value.split(/[,，\r\n]/).map((name) => name.trim())
  return [...new Set(names.filter(Boolean))]
}

/** The name of a file without its folders and its extension. */
export function fileTitle(path: string): string {
  return path.replace(/^.*[/\\]/s, '').replace(/\.[^.]+$/, '')
}
