import { createLogger } from '@engine/base/log'
import { ownValue } from '@engine/base/records'
import {
  type ExtensionLoaderApi,
  type ExtensionRecord,
  ScreenNotProvidedError,
  type VisualUILoader,
} from '@engine/types/extension'
import { parseVisualUIMessageVariantName } from '@engine/ui/visual-ui/document/message-variants'
import { parseVisualUIName } from '@engine/ui/visual-ui/document/names'
import {
  askTwice,
  describeJsonError,
  type Fetch,
  fetchJson,
  fetchText,
  mayPass,
  PLAIN_FAILURES,
  pageFetch,
} from '../project/fetch-file'

const log = createLogger('[visual-ui]')

interface DocumentSources {
  loader: ExtensionLoaderApi
  getRecord(extensionId: string): ExtensionRecord | null | undefined
  fetchImpl?: Fetch
}

/** Finds screen documents by name. A document is loaded once; a load that failed is tried again. */
export function createPlayerVisualUIDocumentLoader(sources: DocumentSources): VisualUILoader {
  const loads = new Map<string, Promise<unknown>>()
  // Most message boxes have no variants, and every message asks for one first.
  const variantSources = { ...sources, fetchImpl: rememberingMissingFiles(sources.fetchImpl ?? pageFetch) }
  return (name, { builtinOnly = false } = {}) => {
    const key = `${builtinOnly ? 'builtin' : 'project'}\0${name}`
    const known = loads.get(key)
    if (known) return known
    const forget = () => void loads.delete(key)
    const load = loadPlayerVisualUIDocument(
      parseVisualUIMessageVariantName(name) ? variantSources : sources,
      name,
      builtinOnly,
      forget,
    )
    loads.set(key, load)
    load.catch(forget)
    return load
  }
}

/** Asks only once for a file that the server has said it does not have. */
function rememberingMissingFiles(fetchImpl: Fetch): Fetch {
  const notFound = new Map<string, Response>()
  return async (url) => {
    const response = notFound.get(url) ?? (await fetchImpl(url))
    if (response.status === 404 || response.status === 204) notFound.set(url, response)
    return response
  }
}

/** An extension's document is looked for in the project's copy, then in its program, then in its folder. */
async function loadPlayerVisualUIDocument(
  { loader, getRecord, fetchImpl = pageFetch }: DocumentSources,
  name: string,
  builtinOnly: boolean,
  onCopyLost: () => void,
): Promise<unknown> {
  const parsed = parseVisualUIName(name)
  if (!parsed) throw new Error(`[visual-ui] 非法界面名 "${name}"`)
  const { extensionId, fileName } = parsed
  const file = `${encodeURIComponent(fileName)}.json`
  if (extensionId === undefined) return fetchRequiredJson(fetchImpl, `./ui/${file}`, `项目界面 "${fileName}"`)

  const folder = encodeURIComponent(extensionId)
  const override = builtinOnly ? undefined : await fetchOptionalJson(fetchImpl, `./ui/@${folder}/${file}`, onCopyLost)
  if (override !== undefined) return override

  const { manifest } = usableRecord(extensionId, getRecord(extensionId), builtinOnly)
  if (manifest.hasProgram) {
    const { visualUI } = await loader.loadExtensionModule(extensionId, manifest.entry)
    const embedded = ownValue(visualUI, fileName)
    if (embedded !== undefined) return embedded
  }
  return fetchRequiredJson(fetchImpl, `./extensions/${folder}/ui/${file}`, `扩展 "${extensionId}" 的界面 "${fileName}"`)
}

function usableRecord(id: string, record: ExtensionRecord | null | undefined, builtinOnly: boolean): ExtensionRecord {
  const refusal = (reason: string) => new ScreenNotProvidedError(`[visual-ui] 扩展 "${id}" ${reason}`)
  if (!record) throw refusal('不存在,无法加载其界面')
  if (builtinOnly && !record.manifest.builtin) throw refusal('不是内置扩展,拒绝作为最终兜底来源')
  if (!builtinOnly && !record.enabled) throw refusal('未启用,无法加载其界面')
  return record
}

function fetchRequiredJson(fetchImpl: Fetch, url: string, label: string): Promise<unknown> {
  return askTwice(() =>
    fetchJson(fetchImpl, url, {
      error: Error,
      unreachable: (reason) => `[visual-ui] 加载${label}失败: ${reason}`,
      unsuccessful: (status) => `[visual-ui] 加载${label}失败: HTTP ${status}`,
    }),
  )
}

/** Undefined, which no JSON is, when the file cannot be had. Hosts answer with nothing or a page of theirs for that. */
async function fetchOptionalJson(fetchImpl: Fetch, url: string, onLost: () => void): Promise<unknown> {
  const text = await askTwice(() => fetchText(fetchImpl, url, PLAIN_FAILURES)).catch((error: unknown) => {
    if (mayPass(error)) onLost()
    return ''
  })
  if (/^\s*(?:<|$)/.test(text)) return undefined
  try {
    return JSON.parse(text)
  } catch {
    log.warn(describeJsonError(text, `${url} 不是合法 JSON，仍显示原来的界面`))
    return undefined
  }
}
