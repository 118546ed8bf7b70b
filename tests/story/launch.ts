import { existsSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import type { EngineFactories } from '@engine/application/engine/engine-parts'
import { QEVCharacterLayer } from '@engine/application/render/plain-layers'
import { QEVSceneLayer } from '@engine/application/render/scene-layer'
import { QEVSoundSystem } from '@engine/application/sound/sound-system'
import { sleep } from '@engine/base/signals'
import { QEVEffectSystem } from '@engine/stage/effect/effect-system'
import * as particleCode from '@engine/stage/effect/particles/particle-displays'
import { createLensEffects } from '@engine/stage/lens/create-lenses'
import * as lensCode from '@engine/stage/lens/lens-catalogue'
// An import takes real time, which would be hours under fake timers. These are fetched ahead.
import '@engine/portraits/differential/differential-portrait-runtime'
import '@engine/stage/transition/advanced-transition'
import { ENGINE_FACTORIES } from '@engine/create-engine'
import { fake } from '@engine/testing/fakes/fake'
import { FakeAssets } from '@engine/testing/fakes/fake-assets'
import { FakeAudio } from '@engine/testing/fakes/fake-audio'
import { installFakeVideos } from '@engine/testing/fakes/fake-videos'
import { ManualTicker } from '@engine/testing/fakes/manual-ticker'
import { MemoryDataStore } from '@engine/testing/fakes/memory-data-store'
import { stepAnimationsByTimers } from '@engine/testing/fakes/timed-animations'
import type { ArchiveRecord } from '@engine/types/archive'
import type { QEVEngine } from '@engine/types/engine'
import type { ExtensionRecord } from '@engine/types/extension'
import { Container } from 'pixi.js'
import { onTestFinished, vi } from 'vitest'
import { loadProject } from '../../src/studio/player/boot/load-project'
import { loadPlayerConfig } from '../../src/studio/player/project/player-config'
import { startEngine } from '../../src/studio/player/start/start-engine'
import { Game, whileTimePasses } from './game'
import { ScriptedSlots } from './scripted-slots'

const PAGE = 'http://localhost:3000/'
const SLOT = 1
const FILM_MS = 700
/** As over a slow network: a story has gone on, or a replay has ended, before the lenses' code arrives. */
const LENS_CODE_DELAY_MS = 400

/** The JSON files of a project that is not on disk, by path. */
export type ProjectFiles = Record<string, unknown>

interface LaunchOptions {
  missingPictures?: string[]
  /** How long after the launch each arrives, in milliseconds. */
  slowPictures?: Record<string, number>
  /** They bring their modules with them: Node cannot import a program the way the page does. */
  extensions?: ExtensionRecord[]
}

/**
 * Starts a project, named in `samples/` or given whole, the way the page does, under fake timers. Its storage is
 * empty, but for `resumed`: that save is named in the page's address.
 */
export async function launch(
  project: string | ProjectFiles,
  resumed?: ArchiveRecord,
  { missingPictures = [], slowPictures = {}, extensions = [] }: LaunchOptions = {},
): Promise<Game> {
  if (!vi.isFakeTimers()) {
    vi.useFakeTimers()
    onTestFinished(() => void vi.useRealTimers())
  }
  // Test files share the page's storage as well. The first hook runs last, after the game has quit.
  onTestFinished(() => sessionStorage.clear())
  stepAnimationsByTimers()
  serve(project)
  installFakeVideos({ filmMs: FILM_MS })
  const assets = new FakeAssets()
  for (const uri of missingPictures) assets.remove(uri)
  for (const [uri, ms] of Object.entries(slowPictures)) setTimeout(assets.delay(uri), ms)
  const store = new MemoryDataStore()
  if (resumed) await store.put('QUORSA_ENGINE_ARCHIVE_DATA_TABLE', { ...resumed, id: SLOT })
  const address = resumed ? `${PAGE}?archiveID=${SLOT}` : PAGE
  vi.stubGlobal('location', Object.assign(new URL(address), { reload() {} }))
  const games: Game[] = []
  const putBack = leaveOutTheScreen({ store, assets }, (engine) => games.push(new Game(engine)))
  const holder = document.body.appendChild(document.createElement('div'))
  const context = await loadProject(await loadPlayerConfig())
  const records = [...context.extensions.records, ...extensions]
  const starting = startEngine(holder, { ...context, extensions: { ...context.extensions, records } })
  await whileTimePasses(starting.then((handle) => games[0]?.attend(handle)))
  putBack()
  const [game] = games
  if (!game) throw new Error('No view was mounted.')

  game.engine.onDestroy(() => holder.remove())
  onTestFinished(() => game.quit())
  await game.settle()
  return game
}

function serve(project: string | ProjectFiles): void {
  function read(path: string): string | undefined {
    if (typeof project !== 'string') return JSON.stringify(project[path])
    const file = join(import.meta.dirname, '../../samples', project, path)
    return existsSync(file) ? readFileSync(file, 'utf8') : undefined
  }
  vi.stubGlobal('fetch', async (url: string) => {
    const text = read(new URL(url, PAGE).pathname.slice(1))
    return text === undefined ? new Response(null, { status: 404 }) : new Response(text)
  })
}

/** Keeps its sprites in a container, as a layer with a canvas does, so that they have an order. */
class UndrawnLayer extends QEVCharacterLayer {
  private readonly container = new Container()

  override getOffscreenContainer(): Container {
    return this.container
  }

  override getFilterContainer(): Container {
    return this.container
  }
}

/** Without a container every change of scene would be a cut. */
class UndrawnScene extends QEVSceneLayer {
  private readonly container = new Container()

  override getOffscreenContainer(): Container {
    return this.container
  }
}

/** Only what needs a canvas, a speaker, a database or React is replaced. Returns the way to put it back. */
function leaveOutTheScreen(
  { store, assets }: { store: MemoryDataStore; assets: FakeAssets },
  onMount: (engine: QEVEngine) => void,
): () => void {
  const real = { ...ENGINE_FACTORIES }
  Object.assign(ENGINE_FACTORIES, {
    renderTicker: () => new ManualTicker(),
    presentationHold: () => fake({ isHeld: () => false, hold: () => async () => {} }),
    DataStoreSystem: () => store,
    AssetsServerSystem: () => assets.api,
    NormalCharacter: (engine) => new UndrawnLayer(engine),
    Scene: (engine) => new UndrawnScene(engine),
    SoundSystem: (engine) => new QEVSoundSystem(engine, new FakeAudio()),
    // An import takes real time, which would be hours under fake timers.
    EffectSystem: (engine) => new QEVEffectSystem(engine, async () => particleCode),
    lensEffects: (engine) => createLensEffects(engine, () => sleep(LENS_CODE_DELAY_MS).then(() => lensCode)),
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
