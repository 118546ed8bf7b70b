import { errorMessage } from '@engine/base/errors'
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

export async function fetchFile(fetchImpl: Fetch, url: string, failures: FetchFailures): Promise<Response> {
  let response: Response
  try {
    response = await fetchImpl(url)
  } catch (cause) {
    throw new failures.error(failures.unreachable(errorMessage(cause)), { cause })
  }
  if (!response.ok) throw new failures.error(failures.unsuccessful(response.status))
  return response
}

/** `Trusted` is for files that the export writes and the player takes unchecked. */
export async function fetchJson<Trusted = unknown>(
  fetchImpl: Fetch,
  url: string,
  failures: FetchFailures,
): Promise<Trusted> {
  const response = await fetchFile(fetchImpl, url, failures)
  const text = await response.text()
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
