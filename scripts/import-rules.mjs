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
  'pixi-filters': ['stage/filter/filter-library.ts'],
  tweakpane: ['application/debug/parameter-panel.ts'],
  'untitled-pixi-live2d-engine': ['portraits/live2d/cubism-library.ts'],
}
const UNWRAPPED = ['react', 'react-dom', 'pixi.js']

/**
 * All folders of the player, the lowest first. A folder imports only itself and those of its own and of earlier rows.
 * "Who may call whom" in ARCHITECTURE.md shows the same chain.
 */
const LAYERS = [
  ['engine/base'],
  ['engine/types'],
  ['engine/content'],
  ['engine/i18n'],
  // Screens as data: their documents, texts, looks and templates, without a view and without an engine.
  [
    'engine/ui/text',
    'engine/ui/assets',
    'engine/ui/visual-ui/document',
    'engine/ui/visual-ui/elements',
    'engine/ui/visual-ui/styles',
    'engine/ui/visual-ui/style-preset',
    'engine/ui/visual-ui/templates',
    'engine/themes/data',
    'internal-extensions/default-shell/ui',
  ],
  ['engine/application'],
  ['engine/portraits'],
  ['engine/stage'],
  ['engine/scripting'],
  // Starts and reloads the story, so it stands above the other sub-systems.
  ['engine/application/engine'],
  ['engine/ui'],
  ['engine/components'],
  ['engine/themes'],
  ['sdk'],
  ['engine/extension-host'],
  ['engine/create-engine'],
  ['studio'],
]

const ALBUM_TRANSITION = 'ui/visual-ui/widgets/cg-album/transition'

/** @type {(path: string, ...folders: string[]) => boolean} */
const within = (path, ...folders) => folders.some((folder) => path === folder || path.startsWith(`${folder}/`))

/** @type {(path: string, ...folders: string[]) => boolean} */
const inEngine = (path, ...folders) => within(path, ...folders.map((folder) => `src/engine/${folder}`))

/**
 * The row of the innermost folder in `LAYERS` that the path is in. What has no place there stands above all others.
 * @param {string} path
 */
function layerOf(path) {
  const places = LAYERS.flatMap((folders, layer) => folders.map((folder) => ({ folder: `src/${folder}`, layer })))
  const around = places.filter(({ folder }) => within(path.replace(/\.tsx?$/, ''), folder))
  return around.sort((a, b) => b.folder.length - a.folder.length)[0]?.layer ?? LAYERS.length
}

/** @param {string} path */
const isOurs = (path) => within(path, 'src', 'extensions', 'tests', 'scripts', 'bench', 'samples', '..')

/** @param {string} path */
export const isTestCode = (path) => /\.test(\.|$)|(^|\/)testing(\/|$)/.test(path) || within(path, 'tests')

/** @param {string} file */
const extensionFolder = (file) => /^(?:src\/internal-extensions|extensions)\/[^/]+/.exec(file)?.[0]

/** Only the studio loads this part of a package.
 * @param {string} file
 */
const isStudioPage = (file) => within(file, `${extensionFolder(file)}/src/studio`)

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
    message: "The player loads an extension at run time. Only the themes import the default shell's documents.",
    isBroken: (file, target) =>
      within(file, 'src/engine', 'src/sdk', 'src/studio') &&
      extensionFolder(target) !== undefined &&
      !(inEngine(file, 'themes') && within(target, SHELL_DOCUMENTS)),
  },
  {
    message: 'Reach views through the engine: getSubSystem.',
    isBroken: (file, target) =>
      inEngine(file, 'application', 'scripting') &&
      inEngine(target, 'components', 'ui') &&
      layerOf(file) < layerOf(target),
  },
  {
    message: 'It comes later in LAYERS of import-rules.mjs. Move what both folders need to where both may reach it.',
    isBroken: (file, target) => isOurs(target) && layerOf(file) < layerOf(target),
  },
  {
    message: 'Give the new folder a place in LAYERS of import-rules.mjs.',
    isBroken: (file) => within(file, 'src') && extensionFolder(file) === undefined && layerOf(file) === LAYERS.length,
  },
  {
    message: `Screens draw with page elements. Only ${ALBUM_TRANSITION}, which is fetched on first use, has a renderer.`,
    isBroken: (file, target) =>
      inEngine(file, 'ui') && !inEngine(file, ALBUM_TRANSITION) && inEngine(target, 'application/render', 'stage'),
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
export function resolveTarget(file, specifier) {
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
