import { ownValue } from '@engine/base/records'
import { findTopLevelStaticImportStarts } from './module-syntax'

/** The modules that a program shares with the player, and where the page keeps each. */
export const RUNTIME_GLOBAL_MAP: Readonly<Record<string, string>> = {
  react: 'window.__qevRuntime.React',
  'react-dom': 'window.__qevRuntime.ReactDOM',
  'react/jsx-runtime': 'window.__qevRuntime.JsxRuntime',
  'react/jsx-dev-runtime': 'window.__qevRuntime.JsxDevRuntime',
  '@qev-studio/sdk': 'window.__qevRuntime.Sdk',
}

/** Packages that only an extension's editor entry may import, with all their subpaths. */
export const STUDIO_ONLY_IMPORT_SPECIFIERS = ['@qev-studio/editor-kit', '@qev-studio/studio-ui'] as const

/** A statement that has its lines to itself. */
const STATIC_IMPORT_PATTERN =
  /^import\s+(?:(?<defaultName>[\w$]+)\s*(?:,\s*)?)?(?:(?:\{(?<names>[^}]*)\}|\*\s+as\s+(?<namespace>[\w$]+))\s*)?(?:from\s*)?['"](?<specifier>[^'"]+)['"];?$/my
const RENAMING = /^([\w$]+)\s+as\s+([\w$]+)$/

interface StaticImport {
  start: number
  end: number
  specifier: string
  defaultName?: string
  namespace?: string
  /** What stands between the braces. */
  names?: string
}

/**
 * Text in a string, template or comment that only looks like an import is not one. The functions below take the result
 * as an optional argument, so that a program is scanned once for all of them.
 */
export function findStaticImports(text: string): StaticImport[] {
  return findTopLevelStaticImportStarts(text).flatMap((start) => {
    STATIC_IMPORT_PATTERN.lastIndex = start
    const { specifier, defaultName, namespace, names } = STATIC_IMPORT_PATTERN.exec(text)?.groups ?? {}
    return specifier ? { start, end: STATIC_IMPORT_PATTERN.lastIndex, specifier, defaultName, namespace, names } : []
  })
}

function listStaticImportSpecifiers(text: string, imports = findStaticImports(text)): string[] {
  return [...new Set(imports.map(({ specifier }) => specifier))]
}

export function isStudioOnlySpecifier(specifier: string): boolean {
  return STUDIO_ONLY_IMPORT_SPECIFIERS.some((name) => specifier === name || specifier.startsWith(`${name}/`))
}

export function findStudioOnlyImports(text: string, imports = findStaticImports(text)): string[] {
  return listStaticImportSpecifiers(text, imports).filter(isStudioOnlySpecifier)
}

/** Turns each import of a mapped module into constants. Other imports stay as they are. */
export function rewriteBareImports(text: string, map = RUNTIME_GLOBAL_MAP, imports = findStaticImports(text)): string {
  const declared = new Set<string>()
  let rewritten = ''
  let copiedTo = 0
  for (const statement of imports) {
    const { specifier } = statement
    const expression = ownValue(map, specifier)
    if (expression === undefined) continue
    const constant = `__m_${hashSpec(specifier)}`
    const lines = bindingsOf(statement, constant)
    if (!declared.has(specifier)) lines.unshift(`const ${constant} = ${expression};`)
    declared.add(specifier)
    rewritten += text.slice(copiedTo, statement.start) + lines.join('\n')
    copiedTo = statement.end
  }
  return rewritten + text.slice(copiedTo)
}

function bindingsOf({ defaultName, namespace, names = '' }: StaticImport, constant: string): string[] {
  const lines: string[] = []
  if (defaultName) lines.push(`const ${defaultName} = ${constant}.default ?? ${constant};`)
  if (namespace) lines.push(`const ${namespace} = ${constant};`)
  const members = names
    .split(',')
    .map((name) => name.trim().replace(RENAMING, '$1: $2'))
    .filter(Boolean)
  if (members.length > 0) lines.push(`const { ${members.join(', ')} } = ${constant};`)
  return lines
}

export function hashSpec(specifier: string): string {
  let hash = 5381
  for (let at = 0; at < specifier.length; at++) hash = ((hash << 5) + hash + specifier.charCodeAt(at)) | 0
  return Math.abs(hash).toString(36)
}
