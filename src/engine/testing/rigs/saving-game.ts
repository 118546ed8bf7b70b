/*
 * Launches a game with real archive, variable and history systems over storage that outlives the
 * engine. `createDevice` makes that storage, and `launchGame` may be called again with the same
 * device to act as a later start that finds what the earlier one wrote. The script and the
 * dialogue are fakes with fixed answers, so saves have known contents.
 */
import { QEVArchiveSystem } from '@engine/application/archive/archive-system'
import { QEVHistorySystem } from '@engine/application/history/history-system'
import { QEVVariableSystem } from '@engine/application/variable/variable-system'
import type { ArchiveRecord, ThumbnailMaker } from '@engine/types/archive'
import { QEVEngineSubSystem } from '@engine/types/engine'
import type { ScriptingArchiveData } from '@engine/types/scripting'
import { vi } from 'vitest'
import { fake } from '../fakes/fake'
import { MemoryDataStore } from '../fakes/memory-data-store'
import { MemoryFileSystem } from '../fakes/memory-file-system'
import { createTestEngine } from '../test-engine'

/**
 * What the fake script hands over at each save, so a test can expect the same data in `onLoad`.
 */
export const SAVED_SCRIPT: ScriptingArchiveData = { schemaVersion: 7, frames: [], archivedStackChain: [] }

/** What a machine keeps between two launches. */
export function createDevice(host: 'browser' | 'desktop') {
  return { host, datastore: new MemoryDataStore(), fileSystem: new MemoryFileSystem() }
}

/** The real archive, variables and history over a script that stands at its fourth line. */
export async function launchGame({ host, datastore, fileSystem }: ReturnType<typeof createDevice>, gameId = 'demo') {
  const thumbnail = vi.fn(async () => 'data:image/png;base64,thumbnail')
  const onLoad = vi.fn(async () => {})
  const { engine } = createTestEngine({
    config: { gameId, game_data_dir: 'data' },
    adapters: { FileSystem: fileSystem },
    parts: {
      DataStoreSystem: () => datastore,
      VariableSystem: (owner) => new QEVVariableSystem(owner),
      HistorySystem: (owner) => new QEVHistorySystem(owner),
      DialogueSystem: () => fake({ getCurrentLine: () => ({ speaker: 'Mio', text: 'Good night.' }) }),
      // The index counts from 0, so 3 is the fourth line.
      ScriptingSystem: () => fake({ getCurrentCursorIndex: () => 3, onSave: async () => SAVED_SCRIPT, onLoad }),
      ArchiveSystem: (owner) =>
        new QEVArchiveSystem(owner, {
          thumbnails: fake<ThumbnailMaker>({ prepareSnapshotForSave: thumbnail }),
          // A deep copy, so that changes to the restored record cannot reach the stored one.
          snapshotArchiveForRestore: (stored) => structuredClone(stored) as ArchiveRecord,
          isDesktopShell: host === 'desktop',
        }),
    },
  })
  const variables = engine.getSubSystem(QEVEngineSubSystem.VariableSystem)
  const history = engine.getSubSystem(QEVEngineSubSystem.HistorySystem)
  const archive = engine.getSubSystem(QEVEngineSubSystem.ArchiveSystem)
  // Set before `initialize`, so that the variable system already knows that "endings" is shared
  // when it starts up.
  variables.setPersistence('endings', 'shared')
  await variables.initialize()
  await archive.initialize()

  const events: string[] = []
  // Listeners are added after start-up, so `events` holds only what the test causes, such as
  // "saved 3".
  for (const name of ['saved', 'loaded', 'deleted'] as const) {
    archive.on(name, { callback: (id) => events.push(`${name} ${id}`) })
  }
  return { engine, archive, variables, history, events, thumbnail, onLoad }
}
