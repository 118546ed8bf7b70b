import { existsSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { buildPackage, writeFiles } from './build-package.mjs'
import { builtListing, LISTING_PATH, listingText, withPackage } from './listing.mjs'
import { findPackages, readPackage, readText } from './packages.mjs'

/**
 * Builds a package into a project and lists it there. A failure changes nothing. No file is deleted, because an author
 * may keep the package's source in that very folder.
 * @param {string} folder
 * @param {string} project
 * @returns {Promise<string>} The built folder.
 */
export async function addToProject(folder, project) {
  if (!existsSync(join(project, 'config.json'))) throw new Error(`${project} is no project: it has no config.json.`)
  const extensionPackage = await readPackage(folder)
  const listingFile = join(project, LISTING_PATH)
  // A project's listing hides the built one, so a new listing has to name the shell and the add-ons too.
  const listing = existsSync(listingFile) ? readListing(listingFile) : builtListing(await findPackages())
  const target = join(project, 'extensions', extensionPackage.manifest.id)
  writeFiles(target, await buildPackage(extensionPackage))
  writeFileSync(listingFile, listingText(withPackage(listing, extensionPackage)))
  return target
}

/**
 * @param {string} file
 * @returns {import('./listing.mjs').Listing}
 */
function readListing(file) {
  try {
    const listing = JSON.parse(readText(file))
    return { ...listing, extensions: [...(listing.extensions ?? [])] }
  } catch (error) {
    throw new Error(`${file} is no listing: ${error}`, { cause: error })
  }
}
