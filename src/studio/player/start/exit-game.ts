import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'

/**
 * The shared profile is written first: under a shell the page is gone before a write begun at "beforeunload" lands.
 * A write that fails has been reported, and must not keep the player in the game.
 */
export async function exitGame(engine: QEVEngine, leave: () => void): Promise<void> {
  await engine.getSubSystem(QEVEngineSubSystem.ArchiveSystem).flushSharedProfile()
  leave()
}
