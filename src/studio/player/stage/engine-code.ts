type EngineCode = typeof import('../start/start-engine')

let request: Promise<EngineCode> | undefined
let hasFailed = false

function requestEngineCode(): Promise<EngineCode> {
  request ??= import('../start/start-engine')
  return request
}

/** Lets the engine's script travel beside the project's files and not after them. `loadEngineCode` reports a failure. */
export function prefetchEngineCode(): void {
  requestEngineCode().catch(() => {})
}

/**
 * Fetches the engine apart from the page, which shows the game's colour meanwhile. A page remembers a script that arrived
 * damaged, in older browsers also one that never arrived, so the attempt after a failure starts a new page.
 */
export async function loadEngineCode(): Promise<EngineCode> {
  if (hasFailed) return new Promise(() => location.reload())
  try {
    return await requestEngineCode()
  } catch (error) {
    hasFailed = true
    throw error
  }
}
