import { createLogger } from '@engine/base/log'
import { getOrCreate } from '@engine/base/maps'
import { anySignal, onAbort } from '@engine/base/signals'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import type { UIHostOpenOptions } from '@engine/types/extension'
import type { OpenRequest } from './host-options'

const PREFIX = '[UIExtensionHost]'

/** A screen neither comes nor fails while a server keeps silent, and must not lock the player out of the game for good. */
const LONGEST_INPUT_HOLD_MS = 60_000

export const log = createLogger(PREFIX)

/** Declines to open a screen: an error for a caller that needs the screen, a warning for any other. */
export function refuse({ requireOpened }: UIHostOpenOptions, reason: string): void {
  if (requireOpened) throw new Error(`${PREFIX} ${reason}`)
  log.warn(reason)
}

/** Returns the work's result, or throws as soon as the signal aborts. The work itself goes on. */
export function waitForUILifecycle<Result>(work: Promise<Result>, signal: AbortSignal | undefined): Promise<Result> {
  if (!signal) return work
  return new Promise((resolve, reject) => {
    const stopListening = onAbort(signal, () =>
      reject(signal.reason ?? new DOMException('UI lifecycle was aborted', 'AbortError')),
    )
    void work.then(resolve, reject).then(stopListening)
  })
}

/** For a modal request that joined another caller's opening: its own caller, too, goes on only once the screen is gone. */
export function waitForScreenToClose(engine: QEVEngine, containerId: string, signal?: AbortSignal): Promise<void> {
  const screen = engine.getSubSystem(QEVEngineSubSystem.UISystem).getUIContainer(containerId)?.ui
  const closing = new Promise<void>((resolve) => (screen ? screen.on('close', resolve) : resolve()))
  return waitForUILifecycle(closing, signal)
}

/** The openings under way, by container id. A close ends them, or the screen would come after it and stay. */
export class Openings {
  private readonly underWay = new Map<string, Set<AbortController>>()

  async run(containerId: string, request: OpenRequest, open: (request: OpenRequest) => Promise<void>): Promise<void> {
    const ending = new AbortController()
    const openings = getOrCreate(this.underWay, containerId, () => new Set())
    openings.add(ending)
    const onOpened = () => {
      openings.delete(ending)
      request.onOpened?.()
    }
    try {
      await open({ ...request, signal: anySignal(request.signal, ending.signal), onOpened })
    } catch (error) {
      if (!ending.signal.aborted) throw error
    } finally {
      openings.delete(ending)
    }
  }

  end(containerId: string): void {
    for (const ending of this.underWay.get(containerId) ?? []) ending.abort()
  }
}

/**
 * Opens a screen. If it is modal, it takes the input from the request on: it may first have files to fetch and a picture
 * of the game to draw, and a press meanwhile would advance the story or answer a question behind it.
 */
export async function openWithInputHeld(
  engine: QEVEngine,
  request: OpenRequest,
  open: (request: OpenRequest) => Promise<void>,
): Promise<void> {
  if (!request.modal) return open(request)
  const giveUpInput = engine.getSubSystem(QEVEngineSubSystem.UISystem).expectModal(request.containerOptions.sortOrder)
  const timer = setTimeout(giveUpInput, LONGEST_INPUT_HOLD_MS)
  const release = () => {
    clearTimeout(timer)
    giveUpInput()
  }
  const onOpened = () => {
    release()
    request.onOpened?.()
  }
  await open({ ...request, onOpened, giveUpInput: release }).finally(release)
}

/** Before a screen shows, extensions may open others, for example to ask the player something. Returns the way to stop. */
export function giveUpInputToNextScreen(engine: QEVEngine, { giveUpInput }: OpenRequest): () => void {
  return engine.getSubSystem(QEVEngineSubSystem.UISystem).controller.store.watch(
    ({ activated_ui }) => activated_ui.length,
    (count, previous) => count > previous && giveUpInput?.(),
  )
}
