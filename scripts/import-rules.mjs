// Who may import whom. The rules see resolved paths, so neither a relative path nor an alias gets around them.
import { posix } from 'node:path'

/**
 * @typedef {object} ImportRule
 * @property {string} message
 * @property {(file: string, target: string) => boolean} isBroken `target` is a path from the root, or a package name.
 */

const SDK = '@qev-studio/sdk'
const STUDIO_KIT = '@qev-studio/studio-ui'
const SHELL_DOCUMENTS = 'src/internal-extensions/default-shell/ui'

/** Each library and the only files that may import it. React and Pixi are used everywhere. */
const WRAPPERS = {
  '@esotericsoftware/spine-pixi-v8': ['portraits/spine/library.ts'],
  '@noble/ciphers': ['application/datastore/record-encryption.ts'],
  '@noble/hashes': ['base/sha1.ts', 'base/sha256.ts'],
  '@pixi-spine': ['portraits/spine/3-8/library.ts'],
  '@tweenjs/tween.js': ['base/tweens.ts'],
  acorn: ['scripting/expressions/parser.ts'],
  animejs: ['base/animation-library.ts'],
  howler: ['application/sound/library/howler-internals.ts'],
  'html2canvas-pro': ['application/thumbnail/html-capture.ts'],
  immer: ['base/reactive-store.ts'],
  'pixi-filters': ['application/filter/filter-library.ts'],
  tweakpane: ['application/debug/parameter-panel.ts'],
  'untitled-pixi-live2d-engine': ['portraits/live2d/cubism-library.ts'],
}
const UNWRAPPED = ['react', 'react-dom', 'pixi.js']

const ALBUM_TRANSITION = 'ui/visual-ui/widgets/cg-album/transition'

/** The parts of `ui` that need no engine. */
const UI_TOOLKITS = ['ui/text', 'ui/assets', 'ui/visual-ui/document']

/** @type {(path: string, ...folders: string[]) => boolean} */
const within = (path, ...folders) => folders.some((folder) => path === folder || path.startsWith(`${folder}/`))

/** @type {(path: string, ...folders: string[]) => boolean} */
const inEngine = (path, ...folders) => within(path, ...folders.map((folder) => `src/engine/${folder}`))

/** @param {string} path */
const isOurs = (path) => within(path, 'src', 'extensions', 'tests', 'scripts', 'bench', 'samples', '..')

/** @param {string} path */
const isTestCode = (path) => /\.test(\.|$)|(^|\/)testing(\/|$)/.test(path) || within(path, 'tests')

/** @param {string} file */
const extensionFolder = (file) => /^(?:src\/internal-extensions|extensions)\/[^/]+/.exec(file)?.[0]

/** Only the studio loads this part of a package.
 * @param {string} file
 */
const isStudioPage = (file) => within(file, `${extensionFolder(file)}/src/studio`)

/** @type {(folder: string, ...allowed: string[]) => ImportRule} */
const importsOnly = (folder, ...allowed) => ({
  message: `${folder} imports ${allowed.length > 0 ? `only ${allowed.join(' and ')}` : 'nothing of ours'}.`,
  isBroken: (file, target) => inEngine(file, folder) && isOurs(target) && !inEngine(target, folder, ...allowed),
})

/** @type {ImportRule[]} */
const RULES = [
  {
    message: 'Product code imports no test code.',
    isBroken: (_, target) => isOurs(target) && isTestCode(target),
  },
  {
    message: `An extension imports only "${SDK}", React and its own files, and "${STUDIO_KIT}" in src/studio.`,
    isBroken(file, target) {
      const folder = extensionFolder(file)
      if (folder === undefined || (isStudioPage(file) && within(target, STUDIO_KIT))) return false
      return !within(target, folder, SDK, 'react', 'react-dom')
    },
  },
  {
    message: 'The engine and the SDK know nothing of the player page, nor of create-engine.',
    isBroken: (file, target) =>
      within(file, 'src/engine', 'src/sdk') && within(target, 'src/studio', 'src/engine/create-engine'),
  },
  {
    message: "The player loads an extension at run time. Only the themes import the default shell's documents.",
    isBroken: (file, target) =>
      within(file, 'src/engine', 'src/sdk', 'src/studio') &&
      extensionFolder(target) !== undefined &&
      !(inEngine(file, 'themes') && within(target, SHELL_DOCUMENTS)),
  },
  importsOnly('base'),
  importsOnly('types', 'base'),
  importsOnly('content', 'types', 'base'),
  {
    message: 'Reach views through the engine: getSubSystem.',
    isBroken: (file, target) =>
      inEngine(file, 'application', 'scripting') &&
      inEngine(target, 'components', 'ui') &&
      !inEngine(target, ...UI_TOOLKITS),
  },
  {
    message: `${UI_TOOLKITS.join(', ')} import no components.`,
    isBroken: (file, target) => inEngine(file, ...UI_TOOLKITS) && inEngine(target, 'components', 'ui/components'),
  },
  {
    message: `Screens draw with page elements. Only ${ALBUM_TRANSITION}, which is fetched on first use, has a renderer.`,
    isBroken: (file, target) =>
      inEngine(file, 'ui') &&
      !inEngine(file, ALBUM_TRANSITION) &&
      inEngine(target, 'application/render', 'application/transition'),
  },
  {
    message: 'RuntimeState stays inside scripting.',
    isBroken: (file, target) => !inEngine(file, 'scripting') && inEngine(target, 'scripting/runtime/state'),
  },
  {
    message: 'A library is imported only by its wrapper, which scripts/import-rules.mjs names.',
    isBroken: (file, target) =>
      !isOurs(target) &&
      !within(target, SDK, ...UNWRAPPED) &&
      !(isStudioPage(file) && within(target, STUDIO_KIT)) &&
      !Object.entries(WRAPPERS).some(([library, files]) => within(target, library) && inEngine(file, ...files)),
  },
]

/** The formatter starts a statement on a new line, and a long list of names ends on a line that starts with "}". */
const IMPORT = /^(?:import|export|\})[^'\n]* from '([^']+)'|^import '([^']+)'|\bimport\(\s*'([^']+)'/gm

/** @type {(file: string, specifier: string) => string} */
function resolveTarget(file, specifier) {
  const path = specifier.startsWith('.')
    ? posix.join(posix.dirname(file), specifier)
    : posix.normalize(specifier.replace(/^@engine\//, 'src/engine/'))
  return path.replace(/\.tsx?$/, '')
}

/**
 * One line for each import of the file that breaks a rule. Tests and their helpers are exempt.
 * @param {string} file From the root, with forward slashes.
 * @param {string} source
 */
export function importViolations(file, source) {
  if (isTestCode(file)) return []
  return [...source.matchAll(IMPORT)].flatMap((match) => {
    const specifier = match[1] ?? match[2] ?? match[3] ?? ''
    const target = resolveTarget(file, specifier)
    const broken = RULES.find((rule) => rule.isBroken(file, target))
    return broken ? `${file} imports '${specifier}': ${broken.message}` : []
  })
}
