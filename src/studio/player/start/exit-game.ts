import { withinTime } from '@engine/base/signals'
import { archiveQueueOf } from '@engine/extension-host/context/archive-queue'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'

/** A save is written seconds after it was asked for where its picture is slow to draw. */
const PENDING_WRITES_PATIENCE_MS = 10_000

/**
 * Waits for queued saves and writes what is still being gathered, at first and again when they are done, as the story may
 * go on until then. A write that fails has been reported, and one that hangs is given up.
 */
export async function finishPendingWrites(engine: QEVEngine): Promise<void> {
  const writeGathered = () =>
    Promise.allSettled([
      engine.getSubSystem(QEVEngineSubSystem.ArchiveSystem).flushSharedProfile(),
      engine.getSubSystem(QEVEngineSubSystem.ContentReadSystem).flushReadContent(),
    ])
  const writes = Promise.all([writeGathered(), archiveQueueOf(engine).drained().then(writeGathered)])
  await withinTime(writes, PENDING_WRITES_PATIENCE_MS)
}

/** Under a shell the page is gone before a write begun at "beforeunload" lands, so the writes come first. */
export async function exitGame(engine: QEVEngine, leave: () => void): Promise<void> {
  await finishPendingWrites(engine)
  leave()
}
