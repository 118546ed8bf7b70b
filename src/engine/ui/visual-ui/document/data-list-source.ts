const EXTENSION_SOURCE_PREFIX = 'ext:'
const DATABASE_SOURCE_PREFIX = 'db:'

type VisualUIDataListSource =
  { kind: 'ext'; varName: string } | { kind: 'database'; extensionId: string; alias: string }

/** Reads where a list widget gets its items: "ext:VARIABLE" or "db:EXTENSION/ALIAS". */
export function parseDataListSource(source: string): VisualUIDataListSource | undefined {
  if (source.startsWith(EXTENSION_SOURCE_PREFIX)) {
    const varName = source.slice(EXTENSION_SOURCE_PREFIX.length)
    return varName ? { kind: 'ext', varName } : undefined
  }
  if (!source.startsWith(DATABASE_SOURCE_PREFIX)) return undefined
  const collection = source.slice(DATABASE_SOURCE_PREFIX.length)
  const slash = collection.lastIndexOf('/')
  if (slash <= 0 || slash === collection.length - 1) return undefined
  return { kind: 'database', extensionId: collection.slice(0, slash), alias: collection.slice(slash + 1) }
}
