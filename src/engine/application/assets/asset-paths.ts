import { ownValue } from '@engine/base/records'
import type { EngineConfig } from '@engine/types/engine-config'

const URL_SCHEME_RE = /^[a-z][a-z\d+.-]*:/i
const WINDOWS_DRIVE_PATH_RE = /^[a-z]:[\\/]/i
const ROOT_ADDRESS_RE = /^(?:[a-z][a-z\d+.-]*:)?\/+$/i
const HASHED_PATH = '(?:images|audio|fonts|videos|data)/[\\da-f]{32}\\.[a-z\\d]+'
const HASHED_URI_RE = new RegExp(`^${HASHED_PATH}$`, 'i')
const PACKAGED_ASSET_PATH_RE = new RegExp(`(?:^|/)(${HASHED_PATH})$`, 'i')

const ASSET_MIME_BY_EXTENSION: Record<string, string> = {
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.jpeg': 'image/jpeg',
  '.gif': 'image/gif',
  '.webp': 'image/webp',
  '.svg': 'image/svg+xml',
  '.ico': 'image/x-icon',
  '.cur': 'image/x-icon',
}

type PathMapping = Pick<EngineConfig, 'pathToHash'>

export function isAbsoluteAssetUrl(text: string): boolean {
  const address = text.trim()
  return !WINDOWS_DRIVE_PATH_RE.test(address) && (address.startsWith('//') || URL_SCHEME_RE.test(address))
}

export function joinAssetUrl(base: string, path?: string): string {
  const isRoot = ROOT_ADDRESS_RE.test(base)
  const folder = isRoot ? base : base.replace(/\/+$/, '')
  if (!path) return folder
  return `${folder}${isRoot ? '' : '/'}${path.replace(/^\/+/, '')}`
}

/** In lower case and with its dot; empty when there is none. */
export function getAssetExtension(address: string): string {
  const [path = ''] = address.split(/[?#]/, 1)
  return /\.[a-z\d]+$/i.exec(path)?.[0].toLowerCase() ?? ''
}

export function getAssetMimeType(address: string): string {
  return ASSET_MIME_BY_EXTENSION[getAssetExtension(address)] ?? 'application/octet-stream'
}

/** The form in which the manifest keys its path map and its gallery thumbnails. */
export function normalizeAssetKey(path: string): string {
  return path
    .trim()
    .replace(/[\\/]+/g, '/')
    .replace(/^\/?(?:assets\/)?/i, '')
    .normalize('NFC')
    .toLowerCase()
}

/** Cuts off the folders before a packaged path. Any other text is returned exactly as it came. */
function recoverPackagedAssetPath(text: string): string {
  return PACKAGED_ASSET_PATH_RE.exec(text.trim().replaceAll('\\', '/'))?.[1] ?? text
}

function resolveLegacyURI(path: string, { pathToHash }: PathMapping): string {
  if (!path || !pathToHash) return path
  const key = normalizeAssetKey(path)
  const mapped = mappedPath(pathToHash, key)
  if (mapped) return mapped
  const packaged = recoverPackagedAssetPath(path)
  if (packaged !== path || HASHED_URI_RE.test(key)) return packaged
  return mappedPath(pathToHash, key.slice(key.lastIndexOf('/') + 1)) ?? path
}

/** The path under which the file lies on the asset server. */
export function resolveCanonicalAssetURI(path: string, config: PathMapping): string {
  const resolved = resolveLegacyURI(path, config)
  return resolved === path ? recoverPackagedAssetPath(path) : resolved
}

/** The map comes from the manifest unchecked. */
function mappedPath(pathToHash: Record<string, unknown>, key: string): string | undefined {
  const entry = ownValue(pathToHash, key)
  return typeof entry === 'string' && entry !== '' ? entry : undefined
}
