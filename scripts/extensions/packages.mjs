// Finding and reading extension packages: plain folders with a manifest.
import { existsSync, readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { loadPlayerModule } from '../player-module.mjs'

const ROOT = fileURLToPath(new URL('../..', import.meta.url))

/** Each folder in these that has a manifest is built with the player. */
export const PACKAGE_ROOTS = [join(ROOT, 'src/internal-extensions'), join(ROOT, 'extensions')]

export const DEFAULT_SHELL_ID = 'qev.internal.default-shell'
export const ADD_ON_IDS = ['qev.official.image-overlay', 'qev.official.speaker-name-color']

/** A package's program, from its built folder. */
export const PROGRAM_PATH = 'dist/index.mjs'
const MANIFEST_NAMES = ['extension.json', 'manifest.json']

/**
 * @typedef {object} ExtensionPackage
 * @property {string} folder
 * @property {string} manifestName
 * @property {string} manifestText The file as its author wrote it.
 * @property {import('../../src/engine/types/extension').ExtensionManifest} manifest
 */

/** @type {Promise<typeof import('./player-rules')> | undefined} */
let playerRules

export function loadPlayerRules() {
  playerRules ??= loadPlayerModule(new URL('player-rules.ts', import.meta.url))
  return playerRules
}

/**
 * Reads a file as the player does: without the byte order mark that some editors put before the text.
 * @param {string} file
 */
export const readText = (file) => new TextDecoder().decode(readFileSync(file))

/** @param {string} folder */
const manifestNameIn = (folder) => MANIFEST_NAMES.find((name) => existsSync(join(folder, name)))

/**
 * Throws with the validator's message when the player would refuse the manifest.
 * @param {string} folder
 * @returns {Promise<ExtensionPackage>}
 */
export async function readPackage(folder) {
  const manifestName = manifestNameIn(folder)
  if (!manifestName) throw new Error(`${folder} has no ${MANIFEST_NAMES[0]}.`)
  const file = join(folder, manifestName)
  const manifestText = readText(file)
  const { validateExtensionManifest } = await loadPlayerRules()
  try {
    const manifest = validateExtensionManifest(JSON.parse(manifestText))
    // The id is valid for the player, but the build makes a folder of it.
    if (manifest.id === '..') throw new Error('".." cannot be the name of a folder.')
    return { folder, manifestName, manifestText, manifest }
  } catch (error) {
    throw new Error(`${file}: ${error instanceof Error ? error.message : error}`, { cause: error })
  }
}

export async function findPackages(roots = PACKAGE_ROOTS) {
  const folders = roots
    .filter((root) => existsSync(root))
    .flatMap((root) => readdirSync(root).map((name) => join(root, name)))
    .filter(manifestNameIn)
  const packages = await Promise.all(folders.map(readPackage))
  for (const { folder, manifest } of packages) {
    const first = packages.find((other) => other.manifest.id === manifest.id)
    if (first?.folder !== folder) throw new Error(`${first?.folder} and ${folder} have the same id, "${manifest.id}".`)
  }
  return packages
}
