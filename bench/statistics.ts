import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import { vi } from 'vitest'
import { installGameStats } from '../src/studio/player/statistics/install-game-stats'

const PROJECT = { gameId: 'bench', title: 'Bench' }
const ANALYTICS = {
  official: true as const,
  gameVersion: '1.0',
  operationsKey: `wtr_${'k'.repeat(32)}`,
  endpoint: 'http://localhost/stats',
}
/** A game on this machine is never counted. */
const location = new URL('https://games.test/')

const storyOf = (engine: QEVEngine, length: number) => ({
  engine,
  hostChapters: [{ id: 'story', name: 'Story', startOpIndex: 0 }],
  chapterRangeEnd: length,
})

/** Counts the story as a published game would, without a service behind it. */
export function openStatistics(engine: QEVEngine, length: number) {
  const records = new Map<string, string>()
  const scripting = engine.getSubSystem(QEVEngineSubSystem.ScriptingSystem)
  let writes = 0
  const handle = installGameStats({
    ...storyOf(engine, length),
    config: { ...PROJECT, analytics: ANALYTICS },
    window: {
      addEventListener() {},
      removeEventListener() {},
      document,
      location,
      fetch: async () => new Response(),
      localStorage: {
        getItem: (key) => records.get(key) ?? null,
        setItem(key, text) {
          if (scripting.isInSeek()) writes++
          records.set(key, text)
        },
        removeItem: (key) => void records.delete(key),
      },
    },
  })
  return { writesInSeeks: () => writes, close: () => handle.dispose() }
}

/** Timers, listeners and readings of the storage. */
export function countWorkWhileOff(engine: QEVEngine): number {
  const spies = [
    vi.spyOn(globalThis, 'setTimeout'),
    vi.spyOn(globalThis, 'setInterval'),
    vi.spyOn(EventTarget.prototype, 'addEventListener'),
    vi.spyOn(engine.getSubSystem(QEVEngineSubSystem.ScriptingSystem), 'on'),
    vi.spyOn(engine.getSubSystem(QEVEngineSubSystem.ArchiveSystem), 'on'),
    vi.spyOn(Storage.prototype, 'getItem'),
  ]
  installGameStats({ ...storyOf(engine, 1), config: PROJECT, location })
  const calls = spies.reduce((sum, { mock }) => sum + mock.calls.length, 0)
  for (const spy of spies) spy.mockRestore()
  return calls
}
