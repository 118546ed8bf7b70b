/*
 * Turns a path inside an extension's folder into an address, and imports modules or starts workers
 * from it. Paths are normalized before the resolver joins them to the extension id, so the
 * resolver gets encoded segments. A worker starts from a small blob script that pulls in the real
 * address.
 */
import { decodeSegment } from '@engine/base/percent-encoding'
import type { ExtensionResourceAPI } from '../../../sdk/api/resources'
import { leavesFolder } from './asset-reference'
import { browserRuntime, type ResourceRuntime } from './browser-runtime'

const NOT_RELATIVE = /^\/|\\|^[a-z][a-z\d+.-]*:/i

/** The path with each segment encoded exactly once. Throws for one that could lead out of the extension's folder. */
export function normalizeExtensionResourcePath(path: unknown): string {
  if (typeof path !== 'string' || path === '') throw new Error('扩展资源路径不能为空')
  if (path.startsWith('./')) {
    throw new Error(`[extensionResource] 扩展资源路径不需要 "./" 前缀，请改为 "${path.slice(2)}"`)
  }
  if (NOT_RELATIVE.test(path)) throw new Error(`扩展资源路径必须是相对路径: ${path}`)
  // Cuts at the first "?" or "#". The s flag lets the match run across line breaks, so filePath is
  // a prefix of path and the slice at the end returns the exact tail.
  const filePath = path.replace(/[?#].*/s, '')
  if (filePath === '') throw new Error(`扩展资源路径缺少文件名: ${path}`)

  const segments = filePath.split('/').map((segment) => {
    if (segment === '') throw new Error(`扩展资源路径包含空目录段: ${path}`)
    // The folder check needs the decoded text: "%2e%2e" is then seen as ".." and "a%2Fb" as
    // holding a slash.
    const decoded = decodeSegment(segment)
    if (decoded === undefined) throw new Error(`扩展资源路径编码无效: ${path}`)
    if (leavesFolder(decoded)) throw new Error(`扩展资源路径不允许越界: ${path}`)
    return encodeURIComponent(decoded)
  })
  return segments.join('/') + path.slice(filePath.length)
}

export function createExtensionResourceAPI(
  extensionId: string,
  resolveUrl: (extensionId: string, normalizedPath: string) => string,
  runtime: ResourceRuntime = browserRuntime,
): ExtensionResourceAPI {
  const url = (path: string) => resolveUrl(extensionId, normalizeExtensionResourcePath(path))
  return {
    url,
    importModule: (path) => runtime.importModule(url(path)),
    createWorker: (path, options = {}) => startWorker(url(path), options, runtime),
  }
}

export function createPlayerExtensionResourceFactory(): (extensionId: string) => ExtensionResourceAPI {
  return (extensionId) => createExtensionResourceAPI(extensionId, playerResourceUrl)
}

function playerResourceUrl(extensionId: string, path: string): string {
  // The path arrives already encoded, so only the id is encoded here; encoding the path again
  // would turn "%20" into "%2520".
  return new URL(`./extensions/${encodeURIComponent(extensionId)}/${path}`, document.baseURI).href
}

/** A worker's script must share the page's origin, which a host's asset address may not; a blob that imports it does. */
function startWorker(url: string, options: WorkerOptions, runtime: ResourceRuntime): Worker {
  const type = options.type ?? 'module'
  const blob = runtime.createBlob([bootstrapScript(url, type)], { type: 'text/javascript' })
  const bootstrapUrl = runtime.createObjectURL(blob)
  try {
    // The type is set even when the caller gave none, because it must match the script: a classic
    // worker cannot parse the import statement, and a module worker cannot call importScripts.
    const worker = runtime.createWorker(bootstrapUrl, { ...options, type })
    worker.addEventListener('error', () => runtime.revokeObjectURL(bootstrapUrl), { once: true })
    return worker
  } catch (error) {
    runtime.revokeObjectURL(bootstrapUrl)
    throw error
  }
}

/** The worker gives its own address back, since only it knows when the address has been read. */
function bootstrapScript(url: string, type: WorkerType): string {
  // JSON quoting keeps a quote or backslash in the address from ending the string literal.
  const literal = JSON.stringify(url)
  return type === 'classic'
    ? `importScripts(${literal});\ntry { URL.revokeObjectURL(self.location.href); } catch {}`
    : `import ${literal};\ntry { URL.revokeObjectURL(import.meta.url); } catch {}`
}
