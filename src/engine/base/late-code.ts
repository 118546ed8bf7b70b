import { errorMessage } from './errors'
import { getOrCreate } from './maps'
import { withinTime } from './signals'

/** A file of which nothing comes for this long counts as lost. A slow one may take longer in all. */
const LONGEST_SILENCE_MS = 15_000

/** Code that did not arrive. Asking for it again fetches anew what is missing. */
export class LateCodeError extends Error {}

type ImportCode = <Module>(
  importModule: () => Promise<Module>,
  /** Relative to the importer. The first is the imported module itself. */
  files: readonly string[] | undefined,
  importer: string,
) => Promise<Module>

let isCheckWanted = false

/** For code without which the player could not go on. In the built page all its files are checked before the import. */
export function importChecked<Module>(importModule: () => Promise<Module>): Promise<Module> {
  isCheckWanted = true
  try {
    // The page's import function is called, and reads the wish, before this returns.
    return importModule()
  } finally {
    isCheckWanted = false
  }
}

/**
 * Wraps the function through which the built page imports its late code. Once a browser has begun to import a script
 * that stalls or is damaged, it never asks for it again. So all files are fetched first, and the import finds them in the
 * browser's cache.
 * @public
 */
export function checkLateCode(importCode: ImportCode, lastLine: string): ImportCode {
  const arrivals = new Map<string, Promise<void>>()
  return async (importModule, files = [], importer) => {
    if (!isCheckWanted) return importCode(importModule, files, importer)
    const addresses = files.map((file) => new URL(file, importer).href)
    const known = addressesInPage()
    const missing = addresses.filter((address) => !known.has(address))
    await Promise.all(
      missing.map((address) =>
        getOrCreate(arrivals, address, () => {
          const arrival = checkFile(address, lastLine)
          arrival.catch(() => arrivals.delete(address))
          return arrival
        }),
      ),
    )
    try {
      const module = await withinTime(importCode(importModule, files, importer), LONGEST_SILENCE_MS)
      if (module === undefined) throw new Error('加载超时')
      return module
    } catch (cause) {
      throw new LateCodeError(`代码无法使用，请重新加载页面：${errorMessage(cause)}`, { cause })
    }
  }
}

/** Of the files that the page has begun to load: its own, and those of earlier imports. */
function addressesInPage(): Set<string> {
  const elements = document.querySelectorAll<HTMLScriptElement | HTMLLinkElement>('script[src], link[href]')
  return new Set([...elements].map((element) => ('src' in element ? element.src : element.href)))
}

async function checkFile(address: string, lastLine: string): Promise<void> {
  const isWhole = async (cache?: RequestCache) => {
    const end = await fetchEnd(address, { length: lastLine.length, cache })
    return address.endsWith('.css') || end === lastLine
  }
  try {
    // The browser may have kept a damaged file from an earlier visit. A single request that fails must not end a game.
    const isUsable = await isWhole().catch((cause) => {
      if (cause instanceof LateCodeError) throw cause
      return false
    })
    if (!isUsable && !(await isWhole('reload'))) throw new LateCodeError('不完整')
  } catch (cause) {
    const name = address.slice(address.lastIndexOf('/') + 1)
    const problem = cause instanceof LateCodeError ? cause.message : `加载失败：${errorMessage(cause)}`
    throw new LateCodeError(`代码文件 ${name} ${problem}`, { cause })
  }
}

/** Fetches the whole file, but reads only its last characters, which are ASCII: the first screen waits for this. */
async function fetchEnd(address: string, { length, cache }: { length: number; cache?: RequestCache }): Promise<string> {
  const silence = new AbortController()
  let timer: ReturnType<typeof setTimeout> | undefined
  const awaitMore = () => {
    clearTimeout(timer)
    timer = setTimeout(() => silence.abort(new LateCodeError('加载超时')), LONGEST_SILENCE_MS)
  }
  try {
    awaitMore()
    const response = await fetch(address, { cache, signal: silence.signal })
    if (!response.ok) throw new Error(`HTTP ${response.status}`)
    const reader = response.body?.getReader()
    const decoder = new TextDecoder()
    let end = ''
    for (let part = await reader?.read(); part?.value !== undefined; part = await reader?.read()) {
      awaitMore()
      end = (end + decoder.decode(part.value.subarray(-length))).slice(-length)
    }
    return end
  } finally {
    clearTimeout(timer)
  }
}
