// Finds exports that no file of the product imports. A test alone is no user, except of the helpers for tests. But it may
// import what the file itself uses.
import { isTestCode, resolveTarget } from './import-rules.mjs'

/** The formatter starts every statement on a line of its own. */
const DECLARATION =
  /^export (?:declare |abstract |async )*(?:function\*?|class|const|let|interface|type|enum) ([\w$]+)/gm
const NAMED = /^(import|export)(?: type)?(?: [\w$]+,)? \{([^}]*)\}(?: from '([^']+)')?/gm
/** Of a module that is fetched, a file may take some names or the whole. */
const FETCHED = /(?:\{([^{}]*)\} = await |\(await )?\bimport\(\s*'([^']+)'\s*\)(?:\)\.([\w$]+))?/g
const WHOLE = /^(?:import|export) (?:type )?\*[^'\n]* from '([^']+)'|\bnew URL\('([^']+\.tsx?)'/gm
const NAME = /[\w$]+/g

/** Marks what only programs around the player use, such as an editor of games, with a word on who. */
const PUBLIC = '@public'

/** What packages export to the player, and the SDK to packages. */
const ENTRY = /^src\/sdk\/|^(?:src\/internal-extensions|extensions)\/[^/]+\/src\/(?:studio\/)?index\.tsx?$|\.d\.ts$/

/** @param {string} list The names between the braces of an import or export. */
const namesIn = (list) =>
  list
    .split(',')
    .map((name) => name.trim().replace(/^type /, ''))
    .filter(Boolean)
    .map((name) => name.split(' as '))

/** @param {string} path */
const withoutExtension = (path) => path.replace(/\.tsx?$/, '')

/** @param {string} source @param {number} place */
function isPublic(source, place) {
  const comment = /\/\*\*(?:(?!\*\/)[\s\S])*\*\/\n$/.exec(source.slice(Math.max(0, place - 2000), place))
  return comment?.[0].includes(PUBLIC) ?? false
}

/**
 * One line for each export that nothing uses.
 * @param {ReadonlyMap<string, string>} sources By path from the root, with forward slashes. Tests included.
 */
export function unusedExports(sources) {
  /** @type {Set<string>} */
  const used = new Set()
  /** @type {Set<string>} */
  const usedByTests = new Set()
  for (const [file, source] of sources) {
    const users = isTestCode(file) || file.startsWith('bench/') ? usedByTests : used
    /** @type {(specifier: string, names: Iterable<string>) => void} */
    const use = (specifier, names) => {
      const target = withoutExtension(resolveTarget(file, specifier))
      for (const name of names) users.add(`${target} ${name}`)
    }
    for (const [, , list = '', specifier] of source.matchAll(NAMED)) {
      if (specifier)
        use(
          specifier,
          namesIn(list).map(([name = '']) => name),
        )
    }
    for (const [, list, specifier = '', member] of source.matchAll(FETCHED)) {
      use(specifier, member ? [member] : list ? namesIn(list).map(([name = '']) => name.replace(/:.*/, '')) : ['*'])
    }
    for (const match of source.matchAll(WHOLE)) use(match[1] ?? match[2] ?? '', ['*'])
  }

  return [...sources].flatMap(([file, source]) => {
    if (ENTRY.test(file) || !/^(?:src|extensions)\//.test(file)) return []
    const lists = [...source.matchAll(NAMED)].filter(([, keyword]) => keyword === 'export')
    const exported = [
      ...[...source.matchAll(DECLARATION)].map((match) => ({ name: match[1] ?? '', index: match.index })),
      ...lists.flatMap((match) =>
        namesIn(match[2] ?? '').map((names) => ({ name: names.at(-1) ?? '', index: match.index })),
      ),
    ]
    const isHelper = isTestCode(file)
    return exported.flatMap(({ name, index }) => {
      const keys = [name, '*'].map((key) => `${withoutExtension(file)} ${key}`)
      const isTested = keys.some((key) => usedByTests.has(key))
      if (keys.some((key) => used.has(key)) || (isHelper && isTested) || isPublic(source, index)) return []
      const isUsedInside = (source.match(NAME) ?? []).filter((word) => word === name).length > 1
      if (isUsedInside && isTested) return []
      const advice = isUsedInside ? 'only its own file uses it. Drop the "export"' : 'nothing uses it. Remove it'
      return `${file}:${source.slice(0, index).split('\n').length} exports ${name}, but ${advice}, or mark it ${PUBLIC}.`
    })
  })
}
