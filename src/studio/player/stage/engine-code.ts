type EngineCode = typeof import('../start/start-engine')

let request: Promise<EngineCode> | undefined
let hasFailed = false

/**
 * Called at every boot, so that the engine's script travels beside the project's files. A page remembers a script that
 * arrived damaged, in older browsers also one that never arrived, so the boot after a failure starts a new page.
 */
export function prefetchEngineCode(): void {
  if (hasFailed) request = new Promise(() => location.reload())
  loadEngineCode().catch(() => {
    hasFailed = true
  })
}

/** The engine comes apart from the page, which shows the game's colour meanwhile. */
export function loadEngineCode(): Promise<EngineCode> {
  request ??= import('../start/start-engine')
  return request
}
