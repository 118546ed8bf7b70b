const EXTENSION_SOURCE_PREFIX = 'ext:'
/** Programs that write such documents differ in the word before the colon, and in whether two slashes follow it. */
const DATABASE_SOURCE = /^[\w-]+:(?:\/\/)?(.+)\/([^/]+)$/

type VisualUIDataListSource =
  { kind: 'ext'; varName: string } | { kind: 'database'; extensionId: string; alias: string }

/** Reads where a list widget gets its items: "ext:VARIABLE" or "db:EXTENSION/ALIAS". */
export function parseDataListSource(source: string): VisualUIDataListSource | undefined {
  if (source.startsWith(EXTENSION_SOURCE_PREFIX)) {
    const varName = source.slice(EXTENSION_SOURCE_PREFIX.length)
    return varName ? { kind: 'ext', varName } : undefined
  }
  const [, extensionId, alias] = DATABASE_SOURCE.exec(source) ?? []
  return extensionId && alias ? { kind: 'database', extensionId, alias } : undefined
}
