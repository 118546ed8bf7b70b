/*
 * Finds the export list that closes a program and reports its offsets and names, so that the
 * caller can cut it out and return the same values another way. The module scan locates the
 * keyword; from there a cursor walks over the braces name by name. Whatever does not fit ends in
 * an error with the program's address and, where known, the line and column.
 */
import { skipIdentifier, skipTrivia } from './lexical'
import { scanModuleSyntax } from './module-syntax'

interface ExportSpecifier {
  /** The name inside the module. */
  local: string
  /**
   * The same as the local name unless the list renames it with "as".
   */
  exported: string
}

interface TrailingExport {
  start: number
  end: number
  specifiers: ExportSpecifier[]
}

/** The one export list with which a program must end. Throws when an import is left, or on any other form of export. */
export function parseTrailingExport(text: string, sourceUrl: string): TrailingExport {
  const tokens = scanModuleSyntax(text)
  const refusal = (problem: string, at?: number) => bundleError({ problem, text, at, sourceUrl })
  // Looked for first, so that a leftover import gets its own message and is not counted as an
  // export.
  const leftImport = tokens.find(({ kind }) => kind === 'import')
  if (leftImport) throw refusal('仍包含未改写的 import', leftImport.start)
  const [keyword] = tokens
  if (!keyword) throw refusal('缺少尾部 "export { ... }"')
  if (tokens.length > 1) throw refusal(`只能包含一个尾部 "export { ... }"，当前发现 ${tokens.length} 个`)

  const { start } = keyword
  const brace = skipTrivia(text, keyword.end)
  if (text[brace] !== '{') throw refusal('只支持尾部 "export { ... }"，不支持 export declaration 或 re-export', start)
  const list = parseExportSpecifiers(text, brace, sourceUrl)
  const semicolon = skipTrivia(text, list.end, false)
  // With no semicolon the range stops right after the brace.
  const end = text[semicolon] === ';' ? semicolon + 1 : list.end
  // Whitespace and comments may follow, as in "export { a } // end"; a further statement may not.
  if (skipTrivia(text, end) < text.length) throw refusal('的 "export { ... }" 必须是最后一条语句', start)
  return { start, end, specifiers: list.specifiers }
}

function parseExportSpecifiers(text: string, brace: number, sourceUrl: string): Omit<TrailingExport, 'start'> {
  const specifiers = new Map<string, ExportSpecifier>()
  let at = skipTrivia(text, brace + 1)
  // Reads the cursor when called, so it reports where parsing stopped. At the end of the text
  // there is no position to show.
  const unexpected = () =>
    at < text.length
      ? bundleError({ problem: '的 export 列表格式不受支持', text, at, sourceUrl })
      : bundleError({ problem: '的 export 列表没有闭合', text, sourceUrl })
  const peekName = () => text.slice(at, skipIdentifier(text, at))
  const takeName = () => {
    const name = peekName()
    if (!name) throw unexpected()
    at = skipTrivia(text, at + name.length)
    return name
  }

  while (text[at] !== '}') {
    const start = at
    const local = takeName()
    // The local name is already taken here, so "as" can itself be exported: "{ as as B }" gives
    // local "as" and exported "B".
    const isRenamed = peekName() === 'as'
    if (isRenamed) takeName()
    const exported = isRenamed ? takeName() : local
    // Only exported names must differ: "a, a as B" passes, "a, b as a" is refused.
    if (specifiers.has(exported)) throw bundleError({ problem: `重复导出 "${exported}"`, text, at: start, sourceUrl })
    specifiers.set(exported, { local, exported })
    // The loop tests for the brace again after a comma, so a trailing comma is accepted.
    if (text[at] === ',') at = skipTrivia(text, at + 1)
    else if (text[at] !== '}') throw unexpected()
  }
  return { end: at + 1, specifiers: [...specifiers.values()] }
}

function bundleError({
  problem,
  text,
  at,
  sourceUrl,
}: {
  problem: string
  text: string
  at?: number
  sourceUrl: string
}) {
  return new Error(`扩展 bundle ${problem}${at === undefined ? '' : `（${locationOf(text, at)}）`}: ${sourceUrl}`)
}

function locationOf(text: string, offset: number): string {
  const before = text.slice(0, offset)
  // Both numbers count from 1. For offset 4 in "ab\ncd" the last break is at 2, which gives "2:2";
  // on the first line the search yields -1, so offset 0 is column 1.
  return `${before.split('\n').length}:${offset - before.lastIndexOf('\n')}`
}
