// Finds exports that no file of the product imports. A test alone is no user, except of the helpers for tests. But it may
// import what the exporting file itself uses, as long as the product imports anything of that file.
import { posix } from 'node:path'
import { isTestCode, resolveTarget } from './import-rules.mjs'

/** Marks what only programs around the player use, such as an editor of games, with a word on who. */
const PUBLIC = '@public'

/** What packages export to the player, and the SDK to packages. */
const ENTRY = /^src\/sdk\/|^(?:src\/internal-extensions|extensions)\/[^/]+\/src\/(?:studio\/)?index\.tsx?$|\.d\.ts$/

/** The formatter starts every statement on a line of its own. */
const DECLARATION =
  /^export (?:declare |abstract |async )*(?:function\*?|class|const|let|interface|type|enum) ([\w$]+)/gm
const EXPORT_LIST = /^export (?:type )?\{([^}]*)\}/gm
const IMPORT_LIST = /^(?:import|export)(?: type)?(?: [\w$]+,)? \{([^}]*)\} from '([^']+)'/gm
/** A file takes some names of a module that it fetches, or the whole. */
const FETCHED = /(?:\{([^{}]*)\} = await |\(await )?\bimport\(\s*'([^']+)'\s*\)(?:\)\.([\w$]+))?/g
const WHOLE = /^(?:import|export) (?:type )?\*[^'\n]* from '([^']+)'|\bnew URL\('([^']+\.tsx?)'/gm
const WORD = /[\w$]+/g

/**
 * The names between the braces of an import, an export or a pattern, each as the module calls it and as the file does.
 * @param {string} list
 */
const namesIn = (list) =>
  list
    .split(',')
    .map((name) => name.trim().replace(/^type /, ''))
    .filter(Boolean)
    .map((name) => name.split(/ as |: /))
    .map(([name = '', alias = name]) => ({ name, alias }))

/** @param {string} file @param {string} name */
const keyOf = (file, name) => `${file.replace(/\.tsx?$/, '')} ${name}`

/**
 * Every name that the file takes of another, "*" for a whole module.
 * @param {string} file
 * @param {string} source
 */
function usesIn(file, source) {
  /** @type {(specifier: string | undefined, names: { name: string }[]) => string[]} */
  const keys = (specifier = '', names) => names.map(({ name }) => keyOf(resolveTarget(file, specifier), name))
  const whole = [{ name: '*' }]
  return [
    ...[...source.matchAll(IMPORT_LIST)].flatMap(([, list = '', specifier]) => keys(specifier, namesIn(list))),
    ...[...source.matchAll(FETCHED)].flatMap(([, list, specifier, member]) =>
      keys(specifier, member ? [{ name: member }] : list ? namesIn(list) : whole),
    ),
    ...[...source.matchAll(WHOLE)].flatMap(([, specifier, address]) => keys(specifier ?? address, whole)),
  ]
}

/** @param {string} source */
function exportsIn(source) {
  return [
    ...[...source.matchAll(DECLARATION)].map(({ 1: name = '', index }) => ({ name, index })),
    ...[...source.matchAll(EXPORT_LIST)].flatMap(({ 1: list = '', index }) =>
      namesIn(list).map(({ alias }) => ({ name: alias, index })),
    ),
  ]
}

/** @param {string} source @param {number} index Where the export starts. */
function isMarkedPublic(source, index) {
  const before = source.slice(0, index)
  return before.endsWith('*/\n') && before.slice(before.lastIndexOf('/**')).includes(PUBLIC)
}

/**
 * One line for each export of `src` and `extensions` that nothing uses.
 * @param {ReadonlyMap<string, string>} sources All files that may import, by their paths from the root.
 */
export function unusedExports(sources) {
  const files = [...sources]
  const isTest = (/** @type {string} */ file) => isTestCode(file) || posix.dirname(file).startsWith('bench')
  const used = new Set(files.flatMap(([file, source]) => (isTest(file) ? [] : usesIn(file, source))))
  const tested = new Set(files.flatMap(([file, source]) => (isTest(file) ? usesIn(file, source) : [])))

  const usedFiles = new Set([...used].map((key) => key.split(' ')[0]))

  return files.flatMap(([file, source]) => {
    if (!/^(?:src|extensions)\//.test(file) || ENTRY.test(file)) return []
    return exportsIn(source).flatMap(({ name, index }) => {
      const isIn = (/** @type {Set<string>} */ uses) => uses.has(keyOf(file, name)) || uses.has(keyOf(file, '*'))
      if (isIn(used) || (isTest(file) && isIn(tested)) || isMarkedPublic(source, index)) return []
      const isFileUsed = isTest(file) || usedFiles.has(keyOf(file, '').trim())
      const isUsedInside = isFileUsed && (source.match(WORD) ?? []).filter((word) => word === name).length > 1
      if (isUsedInside && isIn(tested)) return []
      const place = `${file}:${source.slice(0, index).split('\n').length}`
      const advice = isUsedInside
        ? 'no other file uses it: drop "export"'
        : `nothing uses it: remove it, or mark it ${PUBLIC}`
      return `${place} exports ${name}, but ${advice}.`
    })
  })
}
