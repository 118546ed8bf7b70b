import { existsSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import type { EngineFactories } from '@engine/application/engine/engine-parts'
import { QEVSoundSystem } from '@engine/application/sound/sound-system'
import { ENGINE_FACTORIES } from '@engine/create-engine'
import { fake } from '@engine/testing/fakes/fake'
import { FakeAssets } from '@engine/testing/fakes/fake-assets'
import { FakeAudio } from '@engine/testing/fakes/fake-audio'
import { ManualTicker } from '@engine/testing/fakes/manual-ticker'
import { MemoryDataStore } from '@engine/testing/fakes/memory-data-store'
import type { ArchiveRecord } from '@engine/types/archive'
import type { QEVEngine } from '@engine/types/engine'
import { onTestFinished, vi } from 'vitest'
import { loadProject } from '../../src/studio/player/boot/load-project'
import { loadPlayerConfig } from '../../src/studio/player/project/player-config'
import { startEngine } from '../../src/studio/player/start/start-engine'
import { Game, whileTimePasses } from './game'
import { ScriptedSlots } from './scripted-slots'

const PAGE = 'http://localhost:3000/'
const SLOT = 1

/**
 * Starts a project of `samples/` the way the page does, under fake timers. Its storage is empty, but for `resumed`:
 * that save is named in the page's address.
 */
export async function launch(project: string, resumed?: ArchiveRecord): Promise<Game> {
  if (!vi.isFakeTimers()) {
    vi.useFakeTimers()
    onTestFinished(() => void vi.useRealTimers())
  }
  serve(join(import.meta.dirname, '../../samples', project))
  const store = new MemoryDataStore()
  if (resumed) await store.put('QUORSA_ENGINE_ARCHIVE_DATA_TABLE', { ...resumed, id: SLOT })
  const address = resumed ? `${PAGE}?archiveID=${SLOT}` : PAGE
  vi.stubGlobal('location', Object.assign(new URL(address), { reload() {} }))
  const games: Game[] = []
  const putBack = leaveOutTheScreen(store, (engine) => games.push(new Game(engine)))
  const holder = document.body.appendChild(document.createElement('div'))
  const starting = startEngine(holder, await loadProject(await loadPlayerConfig()))
  await whileTimePasses(starting.then((handle) => games[0]?.attend(handle)))
  putBack()
  const [game] = games
  if (!game) throw new Error('No view was mounted.')

  game.engine.onDestroy(() => holder.remove())
  onTestFinished(() => game.quit())
  await game.settle()
  return game
}

function serve(folder: string): void {
  vi.stubGlobal('fetch', async (url: string) => {
    const file = join(folder, new URL(url, PAGE).pathname)
    return existsSync(file) ? new Response(readFileSync(file, 'utf8')) : new Response(null, { status: 404 })
  })
}

/** Only what needs a canvas, a speaker, a database or React is replaced. Answers the way to put it back. */
function leaveOutTheScreen(store: MemoryDataStore, onMount: (engine: QEVEngine) => void): () => void {
  const real = { ...ENGINE_FACTORIES }
  Object.assign(ENGINE_FACTORIES, {
    renderTicker: () => new ManualTicker(),
    presentationHold: () => fake({ isHeld: () => false, hold: () => async () => {} }),
    DataStoreSystem: () => store,
    AssetsServerSystem: () => new FakeAssets().api,
    SoundSystem: (engine) => new QEVSoundSystem(engine, new FakeAudio()),
    UISystem: () => fake(),
    systemSlotHost: (engine) => new ScriptedSlots(engine),
    gameView: (engine) =>
      fake({
        async mount() {
          onMount(engine)
          return {}
        },
      }),
  } satisfies Partial<EngineFactories>)
  const putBack = () => void Object.assign(ENGINE_FACTORIES, real)
  onTestFinished(putBack)
  return putBack
}
