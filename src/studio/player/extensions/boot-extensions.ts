import { errorMessage } from '@engine/base/errors'
import { createLogger } from '@engine/base/log'
import { readList, readRecord, readText } from '@engine/content/read'
import { StaticSourceProvider } from '@engine/extension-host/loader/static-source-provider'
import { validateExtensionManifest } from '@engine/extension-host/manifest/validate-manifest'
import { isSdkCompatible } from '@engine/extension-host/manifest/versions'
import { type ExtensionRecord, SDK_VERSION } from '@engine/types/extension'
import type { PlayerExtensions } from '@engine/types/project'
import {
  askTwice,
  type Fetch,
  type FetchFailures,
  fetchJson,
  fetchText,
  PLAIN_FAILURES,
  pageFetch,
} from '../project/fetch-file'
import { type ExtensionBootProgress, type ExtensionBootStep, type ExtensionOutcome, labelOf } from './boot-progress'

const log = createLogger('[player-extensions]')

const EXTENSIONS_FOLDER = './extensions/'

interface ListedExtension {
  id: string
  manifestPath: string
  entryPath: string
}

interface ExtensionBootOptions {
  fetchImpl?: Fetch
  onProgress?: (progress: ExtensionBootProgress) => void
}

class ExtensionSkippedError extends Error {
  override readonly name = 'ExtensionSkippedError'

  constructor(
    readonly extensionId: string,
    readonly reason: string,
  ) {
    super(reason)
  }
}

/**
 * Fetches the listed extensions at once, takes them up in their order and runs none of their code. One that fails is
 * left out.
 */
export async function bootPlayerExtensions({
  fetchImpl = pageFetch,
  onProgress,
}: ExtensionBootOptions = {}): Promise<PlayerExtensions> {
  const report = (step: ExtensionBootStep) => onProgress?.({ ...step, label: labelOf(step) })
  const sources = new StaticSourceProvider()
  const listing = await readListing(fetchImpl, report)
  const total = listing.length
  const records: ExtensionRecord[] = []
  let failed = 0
  const loads = listing.map((listed) => ({ id: listed.id, load: loadOneExtension(listed, fetchImpl) }))
  // Each failure is reported in its turn.
  for (const { load } of loads) load.catch(() => {})

  for (const [index, { id, load }] of loads.entries()) {
    const step = { kind: 'extension', extensionId: id, current: index + 1, total } as const
    report({ ...step, status: 'loading' })
    let outcome: ExtensionOutcome
    try {
      const { record, program, entryUrl } = await load
      sources.set(id, program, entryUrl)
      records.push(record)
      outcome = { status: 'success', name: record.manifest.name || id }
    } catch (error) {
      outcome = leaveOut(id, error)
    }
    if (outcome.status === 'failed') failed++
    report({ ...step, ...outcome })
  }

  log.debug(`加载完成:${records.length} 个 / 清单 ${total} 个`)
  report({ kind: 'summary', status: 'success', loaded: records.length, failed, total })
  return { records, sources }
}

async function readListing(fetchImpl: Fetch, report: (step: ExtensionBootStep) => void): Promise<ListedExtension[]> {
  report({ kind: 'listing', status: 'loading' })
  try {
    const file = await askTwice(() => fetchJson(fetchImpl, `${EXTENSIONS_FOLDER}manifest.json`, PLAIN_FAILURES))
    if (file === null) throw new Error('扩展清单必须是对象')
    const listing = readList(readRecord(file).extensions).map(readListedExtension)
    report({ kind: 'listing', status: 'success', total: listing.length })
    return listing
  } catch (error) {
    const { status } = readRecord(error)
    if (status) {
      log.debug(`manifest 不存在(HTTP ${status}),无扩展`)
      report({ kind: 'listing', status: 'skipped', total: 0 })
      return []
    }
    log.warn('manifest 读失败,无扩展:', error)
    report({ kind: 'listing', status: 'failed', total: 0, error: errorMessage(error) })
    return []
  }
}

function readListedExtension(value: unknown): ListedExtension {
  const { id, manifestPath, entryPath } = readRecord(value)
  return { id: readText(id), manifestPath: readText(manifestPath), entryPath: readText(entryPath) }
}

async function loadOneExtension(
  { id, manifestPath, entryPath }: ListedExtension,
  fetchImpl: Fetch,
): Promise<{ record: ExtensionRecord; program: string; entryUrl: string }> {
  const manifestUrl = EXTENSIONS_FOLDER + manifestPath
  const stored = await askTwice(() => fetchJson(fetchImpl, manifestUrl, failures('manifest', manifestUrl)))
  const manifest = validateExtensionManifest(stored)
  if (!manifest.builtin && !isSdkCompatible(manifest.sdkVersion, SDK_VERSION)) {
    throw new ExtensionSkippedError(id, `需要 SDK ${manifest.sdkVersion},当前 ${SDK_VERSION}`)
  }
  const entryUrl = EXTENSIONS_FOLDER + entryPath
  const program = await askTwice(() => fetchText(fetchImpl, entryUrl, failures('bundle', entryUrl)))
  const record: ExtensionRecord = { source: 'project', enabled: true, manifest, dir: '', hasSource: false }
  return { record, program, entryUrl }
}

function failures(file: 'manifest' | 'bundle', url: string): FetchFailures {
  return { ...PLAIN_FAILURES, unsuccessful: (status) => `fetch ${file} 失败 ${url}: HTTP ${status}` }
}

function leaveOut(id: string, error: unknown): ExtensionOutcome {
  if (error instanceof ExtensionSkippedError) {
    log.warn(`扩展 ${id} 因 sdkVersion 不兼容被跳过:${error.reason}`)
    return { status: 'skipped', reason: error.reason }
  }
  log.warn(`跳过加载失败的扩展 ${id}:`, error)
  return { status: 'failed', error: errorMessage(error) }
}
