import { errorMessage } from './errors'
import { getOrCreate } from './maps'
import { withinTime } from './signals'

/** A file of which nothing comes for this long counts as lost. A slow one may take longer in all. */
const LONGEST_SILENCE_MS = 15_000

/**
 * Code that did not arrive. Asking for it again fetches anew what is missing. If a file is, the error has the answer's
 * `status`, which is 0 when no whole answer came.
 */
export class LateCodeError extends Error {}

type ImportCode = <Module>(
  importModule: () => Promise<Module>,
  /** Relative to the importer. The imported module itself is one of them. */
  files: readonly string[] | undefined,
  importer: string,
) => Promise<Module>

let isCheckWanted = false

/** For code without which the player could not go on. In the built page all its files are fetched before the import. */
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
 * that stalls, it never asks for it again. So all files are fetched first, and the import finds them in the browser's
 * cache.
 * @public
 */
export function checkLateCode(importCode: ImportCode): ImportCode {
  const arrivals = new Map<string, Promise<void>>()
  return async (importModule, files = [], importer) => {
    if (!isCheckWanted) return importCode(importModule, files, importer)
    const known = addressesInPage()
    const missing = files.map((file) => new URL(file, importer).href).filter((address) => !known.has(address))
    await Promise.all(
      missing.map((address) =>
        getOrCreate(arrivals, address, () => {
          const arrival = fetchFile(address)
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

async function fetchFile(address: string): Promise<void> {
  const silence = new AbortController()
  let timer: ReturnType<typeof setTimeout> | undefined
  const awaitMore = () => {
    clearTimeout(timer)
    timer = setTimeout(() => silence.abort(), LONGEST_SILENCE_MS)
  }
  let status = 0
  async function readToEnd(): Promise<void> {
    silence.signal.throwIfAborted()
    awaitMore()
    status = 0
    const response = await fetch(address, { signal: silence.signal })
    if (!response.ok) {
      status = response.status
      throw new Error(`HTTP ${status}`)
    }
    const reader = response.body?.getReader()
    while (reader && !(await reader.read()).done) awaitMore()
  }
  try {
    // A single request that fails must not end a game.
    await readToEnd().catch(readToEnd)
  } catch (cause) {
    const name = address.slice(address.lastIndexOf('/') + 1)
    const problem = silence.signal.aborted ? '加载超时' : `加载失败：${errorMessage(cause)}`
    throw Object.assign(new LateCodeError(`代码文件 ${name} ${problem}`, { cause }), { status })
  } finally {
    clearTimeout(timer)
  }
}
