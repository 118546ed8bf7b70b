import { existsSync, mkdirSync, readdirSync, readFileSync, statSync, writeFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { dirname, join, posix, sep } from 'node:path'
import { build, esmExternalRequirePlugin, minify } from 'vite'
import { BUILD_TARGET } from '../build-settings.mjs'
import { ADD_ON_IDS, loadPlayerRules, PROGRAM_PATH } from './packages.mjs'

const { resolve: resolveModule } = createRequire(import.meta.url)

const COPIED_FOLDERS = ['ui', 'assets']
/** Too large to commit: by package id, what the build takes from an installed font. */
const FONT_FILES = {
  'wistral.ferrowick': {
    'assets/long-cang.woff': '@fontsource/long-cang/files/long-cang-chinese-simplified-400-normal.woff',
    'assets/long-cang-OFL.txt': '@fontsource/long-cang/LICENSE',
  },
}
const ADD_ON_MANIFEST_COPIES = ['dist/extension.json', 'dist/manifest.json']

/**
 * @typedef {import('./packages.mjs').ExtensionPackage} ExtensionPackage
 * @typedef {Map<string, string | Uint8Array>} BuiltFiles By path from the built folder, with forward slashes.
 */

/**
 * Builds a package in memory.
 * @param {ExtensionPackage} extensionPackage
 * @returns {Promise<BuiltFiles>}
 */
export async function buildPackage(extensionPackage) {
  const { folder, manifest, manifestName, manifestText } = extensionPackage
  /** @type {BuiltFiles} */
  const files = new Map()
  const manifestCopies = ADD_ON_IDS.includes(manifest.id) ? ADD_ON_MANIFEST_COPIES : []
  for (const path of [manifestName, ...manifestCopies]) files.set(path, manifestText)
  for (const path of copiedFiles(folder)) files.set(path, readFileSync(join(folder, path)))
  for (const [path, source] of fontFiles(manifest.id)) files.set(path, readFileSync(resolveModule(source)))
  files.set(PROGRAM_PATH, await buildProgram(extensionPackage))
  if (manifest.studioEntry) {
    const { isStudioOnlySpecifier } = await loadPlayerRules()
    files.set(manifest.studioEntry, await bundle(folder, 'src/studio', isStudioOnlySpecifier))
  }
  return files
}

const fontFiles = (packageId = '') =>
  Object.entries(FONT_FILES).flatMap(([id, files]) => (id === packageId ? Object.entries(files) : []))

/** @type {(folder: string, files: BuiltFiles) => void} */
export function writeFiles(folder, files) {
  for (const [path, content] of files) {
    mkdirSync(dirname(join(folder, path)), { recursive: true })
    writeFileSync(join(folder, path), content)
  }
}

/** @param {string} folder */
function copiedFiles(folder) {
  return COPIED_FOLDERS.filter((name) => existsSync(join(folder, name)))
    .flatMap((name) =>
      readdirSync(join(folder, name), { recursive: true, encoding: 'utf8' }).map((file) =>
        posix.join(name, ...file.split(sep)),
      ),
    )
    .filter((path) => statSync(join(folder, path)).isFile())
}

/** @type {(folder: string, sourceFolder: string) => string | undefined} */
const findEntry = (folder, sourceFolder) =>
  ['index.tsx', 'index.ts'].map((name) => join(folder, sourceFolder, name)).find((file) => existsSync(file))

/** @param {ExtensionPackage} extensionPackage */
async function buildProgram({ folder, manifest, manifestName }) {
  // The player fetches the entry of every listed package, also of one that only brings documents.
  if (!manifest.hasProgram && !findEntry(folder, 'src')) return ''
  if (!manifest.hasProgram || posix.normalize(manifest.entry) !== PROGRAM_PATH) {
    throw new Error(`${join(folder, manifestName)}: a package with a program needs "entry": "${PROGRAM_PATH}".`)
  }
  return minifyProgram(await bundle(folder, 'src'))
}

/**
 * The player loads one file and matches its imports by whole lines, so the result is one unminified module.
 * @param {string} folder
 * @param {string} sourceFolder
 * @param {(specifier: string) => boolean} [isAlsoExternal]
 */
async function bundle(folder, sourceFolder, isAlsoExternal) {
  const entry = findEntry(folder, sourceFolder)
  if (!entry) throw new Error(`${folder} has no ${sourceFolder}/index.tsx.`)
  const { RUNTIME_GLOBAL_MAP } = await loadPlayerRules()
  const result = await build({
    root: folder,
    configFile: false,
    envDir: false,
    publicDir: false,
    logLevel: 'warn',
    define: { 'process.env.NODE_ENV': '"production"' },
    oxc: { jsx: { runtime: 'automatic', development: false } },
    // Unlike `external`, this also turns a bundled library's require("react") into an import.
    plugins: [esmExternalRequirePlugin({ external: Object.keys(RUNTIME_GLOBAL_MAP) })],
    build: {
      write: false,
      target: BUILD_TARGET,
      minify: false,
      // This step is also the one that rewrites newer CSS for the target.
      cssMinify: true,
      lib: { entry, formats: ['es'], fileName: 'index', cssFileName: 'index' },
      rolldownOptions: {
        cwd: folder,
        external: isAlsoExternal,
        // A screen's id is derived from its class name, which bundling may change.
        output: { codeSplitting: false, keepNames: true },
      },
    },
  })
  const [program, ...others] = [result].flat().flatMap((built) => ('output' in built ? built.output : []))
  if (program?.type !== 'chunk' || others.length > 0) {
    const names = others.map(({ fileName }) => fileName).join(', ')
    throw new Error(`${entry} must build to one file, but also gives ${names}. Import CSS as "./name.css?inline".`)
  }
  return program.code
}

/**
 * The imports keep their lines. Only the player reads a program, while a studio may read its editor entry as text.
 * @param {string} program
 */
async function minifyProgram(program) {
  const [imports = ''] = program.match(/^(?:import .*\n)*/) ?? []
  // Names at the top stay, so that none clashes with an import.
  const mangle = { toplevel: false, keepNames: true }
  const compress = { target: BUILD_TARGET, keepNames: { function: true, class: true } }
  const options = { module: true, compress, mangle }
  const { code, errors } = await minify(PROGRAM_PATH, program.slice(imports.length), options)
  const [error] = errors
  if (error) throw new Error(`The program cannot be minified: ${error.message}`)
  return imports + code
}
