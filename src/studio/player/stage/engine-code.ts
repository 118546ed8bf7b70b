let hasFailed = false

/**
 * Fetches the engine apart from the page, which shows the game's colour meanwhile. A page remembers a script that arrived
 * damaged, in older browsers also one that never arrived, so the attempt after a failure starts a new page.
 */
export async function loadEngineCode(): Promise<typeof import('../start/start-engine')> {
  if (hasFailed) return new Promise(() => location.reload())
  try {
    return await import('../start/start-engine')
  } catch (error) {
    hasFailed = true
    throw error
  }
}
