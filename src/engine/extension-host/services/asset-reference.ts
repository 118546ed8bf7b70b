import { decodeSegment } from '@engine/base/percent-encoding'

export const EXTENSION_ASSET_PREFIX = 'extension-asset://'

interface ExtensionAssetReference {
  extensionId: string
  /** Decoded segments joined by "/". */
  resourcePath: string
}

/** Reads "extension-asset://EXTENSION/PATH". A reference that could lead out of the extension's folder is refused. */
function parseExtensionAssetReference(reference: string): ExtensionAssetReference | undefined {
  if (!reference.startsWith(EXTENSION_ASSET_PREFIX)) return undefined
  const segments = reference.slice(EXTENSION_ASSET_PREFIX.length).split('/').map(decodeSegment)
  const [extensionId, ...path] = segments
  if (!extensionId || path.length === 0 || !segments.every(isPlainSegment)) return undefined
  return { extensionId, resourcePath: path.join('/') }
}

/** A malformed extension reference gives "", and is never tried as a project path. */
export function resolveVisualUIAssetReference(
  reference: string,
  resolveProjectAsset: (path: string) => string,
  resolveExtensionAsset: (extensionId: string, resourcePath: string) => string,
): string {
  if (!reference.startsWith(EXTENSION_ASSET_PREFIX)) return resolveProjectAsset(reference)
  const parsed = parseExtensionAssetReference(reference)
  return parsed ? resolveExtensionAsset(parsed.extensionId, parsed.resourcePath) : ''
}

export function leavesFolder(decodedSegment: string): boolean {
  return decodedSegment === '.' || decodedSegment === '..' || /[/\\\0]/.test(decodedSegment)
}

function isPlainSegment(segment: string | undefined): boolean {
  return !!segment && !leavesFolder(segment) && !/[?#:]/.test(segment)
}
