/*
 * Assembles the context that one engine shares among its extensions, out of a factory for each
 * area. The factories work on that engine's sub-systems, and several share one `ContextEvents`, so
 * that what one raises reaches the hooks of another. A capability that the page has not lent is
 * still present as a member: it refuses, logs a warning or answers with an empty value, depending
 * on the area. The factories for databases and resources are not called here. They travel under
 * symbol keys until an extension's copy is made.
 */
import { type QEVEngine, QEVEngineAdapters, QEVEngineSubSystem } from '@engine/types/engine'
import type { GameWindowController } from '@engine/types/host'
import type { StoryProvider } from '@engine/types/story'
import type { DatabaseAPI } from '../../../sdk/api/database'
import type { ExtensionResourceAPI } from '../../../sdk/api/resources'
import type { CurtainAPI, SceneRenderAPI } from '../../../sdk/api/stage'
import type { ScopedDatabaseFactory } from '../database/database-factory'
import type { CreateEngine } from '../scene-preview'
import { UNAVAILABLE_NATIVE_API } from '../services/native-api'
import { createSteamAPI } from '../services/steam-api'
import { createStoryAPI } from '../services/story-api'
import { createScopedSettings } from '../settings/scoped-settings'
import { createArchiveAPI } from './archive'
import { type CharacterProvider, createCharacterAPI } from './character'
import { createConfigAPI } from './config'
import { createDialogueAPI } from './dialogue'
import { ContextEvents } from './events'
import { createFlowAPI, type FragmentFlow } from './flow'
import { createGameWindowAPI } from './game-window'
import { createHistoryAPI } from './history'
import { inertMember } from './inert-member'
import { createInputAPI } from './input'
import { closeGameWindow } from './leave-game'
import { createEnginePerformanceRuntime } from './performance'
import { createSceneAPI, type SceneProvider } from './scene'
import { type SharedSDKContext, scopedDatabaseFactoryKey, scopedExtensionResourceFactoryKey } from './scope'
import { createSystemAPI, createUIAPI, createVisualUIAPI } from './screens'
import { createSoundAPI } from './sound'
import { createVariablesAPI } from './variables'

/** What the page lends to extensions. */
export interface SDKContextOptions {
  /**
   * Without it, `game.exit` asks the browser to close the window.
   */
  onExit?: () => void
  /**
   * Without it, `canFullscreen` and `getFullscreen` answer false and `setFullscreen` leaves the
   * window alone.
   */
  gameWindow?: GameWindowController
  story?: StoryProvider
  /**
   * Without it, `scene.list` is empty and `scene.get` gives null, but `scene.change` rejects.
   */
  sceneProvider?: SceneProvider
  /**
   * Without it, the two fragment calls log a warning and return; they do not throw.
   */
  fragmentFlow?: FragmentFlow
  /** Makes the engines that draw gallery scenes. */
  createEngine?: CreateEngine
  /**
   * Called with the id of an extension when its copy of the context is made. Without it, the copy
   * keeps the refusing stub.
   */
  databaseFactory?: ScopedDatabaseFactory
  /**
   * Follows the same path as `databaseFactory`: one call for each scoped copy, or else the stub
   * stays.
   */
  extensionResourceFactory?: (extensionId: string) => ExtensionResourceAPI
}

/** The settings of the shared context, which belongs to no extension. */
const BASE_EXTENSION_ID = '__base__'

/**
 * Returns a function instead of throwing at once, so the context can be built without the
 * capability and the error comes at the first use. The return type `never` lets the result fill a
 * member whatever that member should return.
 */
function refusing(prefix: string): () => never {
  return () => {
    throw new Error(`[${prefix}] 当前上下文不属于任何扩展，或宿主未提供该能力`)
  }
}

/**
 * Stays in force for code that holds the shared context itself, even when the page has lent a
 * database factory.
 */
const UNAVAILABLE_DATABASE_API: DatabaseAPI = { collection: refusing('database') }

const UNAVAILABLE_EXTENSION_RESOURCE_API: ExtensionResourceAPI = {
  url: refusing('extensionResource'),
  // The async wrapper turns the throw into a rejected promise, which a caller's `catch` receives.
  // `url` and `createWorker` throw at the call itself.
  importModule: async () => refusing('extensionResource')(),
  createWorker: refusing('extensionResource'),
}

/**
 * Rejects for the same reason as `importModule` above: callers await `mount`.
 */
const UNAVAILABLE_SCENE_RENDER_API: SceneRenderAPI = { mount: async () => refusing('sceneRender')() }

/** Fetched with the first scene, and the translations of the interface with it. */
function createLazySceneRenderAPI(engine: QEVEngine, createEngine: CreateEngine): SceneRenderAPI {
  return {
    async mount(...request) {
      // The module is loaded once and later calls get it from the module cache, but each `mount`
      // builds its own render API.
      const { createSceneRenderAPI } = await import('../scene-preview')
      return createSceneRenderAPI(engine, createEngine).mount(...request)
    },
  }
}

/** One for each engine; extensions get copies from `scopeExtensionContext`. A function as options is `onExit`. */
export function createEngineSDKContext(
  engine: QEVEngine,
  characters: CharacterProvider,
  optionsOrExit: SDKContextOptions | (() => void) = {},
): SharedSDKContext {
  // From here on only the object form exists; a bare function becomes `{ onExit }` and leaves
  // every other capability unlent.
  const options: SDKContextOptions = typeof optionsOrExit === 'function' ? { onExit: optionsOrExit } : optionsOrExit
  const events = new ContextEvents(engine)
  const assets = engine.getSubSystem(QEVEngineSubSystem.AssetsServerSystem)
  return {
    flow: createFlowAPI(engine, events, options.fragmentFlow),
    performance: createEnginePerformanceRuntime(engine),
    story: createStoryAPI(options.story),
    variables: createVariablesAPI(engine, events),
    archive: createArchiveAPI(engine, events),
    history: createHistoryAPI(engine, events),
    config: createConfigAPI(engine, events),
    ui: createUIAPI(engine),
    visualUI: createVisualUIAPI(engine),
    game: {
      // Looks up `onExit` at the time of the call, not when the context is built.
      exit: () => (options.onExit ? options.onExit() : closeGameWindow()),
      // Read from the configuration at each call; a missing title gives an empty string.
      title: () => engine.getConfig().title || '',
      window: createGameWindowAPI(options.gameWindow),
    },
    system: createSystemAPI(engine),
    scene: createSceneAPI(engine, options.sceneProvider),
    character: createCharacterAPI(engine, characters),
    dialogue: createDialogueAPI(engine, events, characters),
    sound: createSoundAPI(engine),
    curtain: createCurtainAPI(engine),
    camera: { pan: inertMember('camera.pan'), shake: inertMember('camera.shake'), reset: inertMember('camera.reset') },
    asset: { resolve: (path) => ({ url: assets.getURL(path) || path }) },
    extensionResource: UNAVAILABLE_EXTENSION_RESOURCE_API,
    database: UNAVAILABLE_DATABASE_API,
    native: UNAVAILABLE_NATIVE_API,
    steam: createSteamAPI(() => engine.getAdapter(QEVEngineAdapters.Steam)),
    sceneRender: options.createEngine
      ? createLazySceneRenderAPI(engine, options.createEngine)
      : UNAVAILABLE_SCENE_RENDER_API,
    settings: createScopedSettings(BASE_EXTENSION_ID),
    input: createInputAPI(engine),
    // Uses the same lists as the hooks and returns the function that removes the listener.
    subscribe: (event, listener) => events.subscribe(event, listener),
    getHost: () => ({ application: engine, mode: 'engine' }),
    [scopedDatabaseFactoryKey]: options.databaseFactory,
    [scopedExtensionResourceFactoryKey]: options.extensionResourceFactory,
  }
}

/** The SDK's words speak of the picture and the sub-system's of the curtain, so they are crossed. */
function createCurtainAPI(engine: QEVEngine): CurtainAPI {
  const curtain = engine.getSubSystem(QEVEngineSubSystem.CurtainSystem)
  // Lifts the curtain. The default `{}` allows a call without arguments, and `duration` is then
  // passed on as undefined.
  const fadeIn: CurtainAPI['fadeIn'] = async ({ duration } = {}) => curtain.close({ duration })
  const fadeOut: CurtainAPI['fadeOut'] = async ({ duration, color } = {}) => curtain.start({ duration, color })
  // These two names speak of the curtain, not of the picture, so `show` is the very function that
  // fades the picture out.
  return { fadeIn, fadeOut, show: fadeOut, hide: fadeIn }
}
