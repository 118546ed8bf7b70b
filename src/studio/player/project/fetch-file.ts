import { errorMessage } from '@engine/base/errors'

export type Fetch = (url: string) => Promise<Response>

/** Wrapped, because the browser refuses its `fetch` as the method of another object. */
export const pageFetch: Fetch = (url) => fetch(url)

/** How a loader words each way in which a request can fail. */
export interface FetchFailures {
  error: new (message: string, options?: ErrorOptions) => Error
  unreachable(reason: string): string
  unsuccessful(status: number): string
  /** Without it the parser's own error reaches the caller. */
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
  try {
    return await response.json()
  } catch (cause) {
    throw failures.notJson ? new failures.error(failures.notJson, { cause }) : cause
  }
}
