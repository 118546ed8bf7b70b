// The listing, extensions/manifest.json: which packages a game loads, and in which order.
import { ADD_ON_IDS, DEFAULT_SHELL_ID, findPackages, PROGRAM_PATH } from './packages.mjs'

export const LISTING_PATH = 'extensions/manifest.json'

/**
 * @typedef {import('./packages.mjs').ExtensionPackage} ExtensionPackage
 * @typedef {{ extensions: { id: string, manifestPath: string, entryPath: string }[] }} Listing
 */

/** @param {ExtensionPackage} extensionPackage */
function listingEntry({ manifest: { id }, manifestName }) {
  const folder = encodeURIComponent(id)
  return { id, manifestPath: `${folder}/${manifestName}`, entryPath: `${folder}/${PROGRAM_PATH}` }
}

/**
 * What a project without a listing of its own loads: the default shell and the add-ons.
 * @param {ExtensionPackage[]} packages
 * @returns {Listing}
 */
export function builtListing(packages) {
  const listed = [DEFAULT_SHELL_ID, ...ADD_ON_IDS].flatMap((id) =>
    packages.filter(({ manifest }) => manifest.id === id),
  )
  return { extensions: listed.map(listingEntry) }
}

/**
 * A package that is listed already keeps its place.
 * @param {Listing} listing
 * @param {ExtensionPackage} extensionPackage
 * @returns {Listing}
 */
export function withPackage(listing, extensionPackage) {
  const entry = listingEntry(extensionPackage)
  const extensions = listing.extensions.some(({ id }) => id === entry.id)
    ? listing.extensions.map((other) => (other.id === entry.id ? entry : other))
    : [...listing.extensions, entry]
  return { ...listing, extensions }
}

/**
 * The built listing and more packages of this repository. The player's build holds their files.
 * @param {string[]} ids
 */
export async function sampleListing(ids) {
  const packages = await findPackages()
  return ids.reduce((listing, id) => {
    const found = packages.find(({ manifest }) => manifest.id === id)
    if (!found) throw new Error(`No package in extensions/ has the id "${id}".`)
    return withPackage(listing, found)
  }, builtListing(packages))
}

/** @param {Listing} listing */
export const listingText = (listing) => `${JSON.stringify(listing, null, 2)}\n`
