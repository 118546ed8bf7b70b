import { errorMessage } from '@engine/base/errors'
import { readRecord } from '@engine/content/read'
import { findJsonError } from './json-error'

export type Fetch = (url: string) => Promise<Response>

/** Wrapped, because the browser refuses its `fetch` as the method of another object. */
export const pageFetch: Fetch = (url) => fetch(url)

/** How a loader words each way in which a request can fail. */
export interface FetchFailures {
  error: new (message: string, options?: ErrorOptions) => Error
  unreachable(reason: string): string
  unsuccessful(status: number): string
  /** Without it the address says which file it is. */
  notJson?: string
}

/** For files whose failure is only logged. */
export const PLAIN_FAILURES: FetchFailures = {
  error: Error,
  unreachable: (reason) => reason,
  unsuccessful: (status) => `HTTP ${status}`,
}

/** The errors have the answer's `status`, which is 0 when no whole answer came. */
export async function fetchFile(fetchImpl: Fetch, url: string, failures: FetchFailures): Promise<ArrayBuffer> {
  let status = 0
  try {
    const response = await fetchImpl(url)
    if (response.ok) return await response.arrayBuffer()
    status = response.status
  } catch (cause) {
    throw Object.assign(new failures.error(failures.unreachable(errorMessage(cause)), { cause }), { status })
  }
  throw Object.assign(new failures.error(failures.unsuccessful(status)), { status })
}

export async function fetchText(fetchImpl: Fetch, url: string, failures: FetchFailures): Promise<string> {
  return new TextDecoder().decode(await fetchFile(fetchImpl, url, failures))
}

/** Whether the same request may succeed later: the network failed, or the server was busy or down. */
export function mayPass(error: unknown): boolean {
  const { status } = readRecord(error)
  return status === 0 || status === 408 || status === 429 || (typeof status === 'number' && status >= 500)
}

/** Asks again after a failure that may pass. It is for files that the game would otherwise lack until the next visit. */
export function askTwice<Result>(request: () => Promise<Result>): Promise<Result> {
  return request().catch((error: unknown) => {
    if (mayPass(error)) return request()
    throw error
  })
}

/** `Trusted` is for files that the export writes and the player takes unchecked. */
export async function fetchJson<Trusted = unknown>(
  fetchImpl: Fetch,
  url: string,
  failures: FetchFailures,
): Promise<Trusted> {
  const text = await fetchText(fetchImpl, url, failures)
  try {
    return JSON.parse(text)
  } catch (cause) {
    throw new failures.error(describeJsonError(text, failures.notJson ?? `${url} 不是合法 JSON`), { cause })
  }
}

/** Adds the place to what is said about a text that is no JSON. */
export function describeJsonError(text: string, message: string): string {
  const { line, column } = findJsonError(text)
  return `${message}（第 ${line} 行第 ${column} 列）`
}
