import { requestAndroidAppExit } from '@engine/application/host/android-exit'
import { createPlayerGameWindowController } from '@engine/application/host/game-window'
import { createDeferred } from '@engine/base/deferred'
import { createEngine } from '@engine/create-engine'
import { askPlayerToClose, closeGameWindow } from '@engine/extension-host/context/leave-game'
import { fetchDocumentRuntime } from '@engine/extension-host/screens/documents'
import type { ArchiveRecord } from '@engine/types/archive'
import { PENDING_WRITES_KEY, type QEVEngine, SAVED_STORY_KEY } from '@engine/types/engine'
import type { PlayerConfig, PlayerRuntimeContext } from '@engine/types/project'
import { injectRuntimeFontsCss } from '@engine/ui/assets/font-sheet'
import { EngineSession, type PlayerEngineHandle } from './engine-session'
import { exitGame, finishPendingWrites } from './exit-game'
import {
  type ExtensionFactories,
  type ExtensionModules,
  preloadExtensions,
  startExtensionHosts,
} from './extension-hosts'
import { fetchCodeAhead } from './fetch-ahead'
import { askForFirstPictures } from './first-pictures'
import { openHostServices } from './host-services'
import { createEngineConfig, hasDefaultShell, type OpenProject, openProject, type ProjectSources } from './project'
import { configureLocalizationVariable } from './setup/localization'
import { applyActiveDialogueStyle, applyProjectParagraphStyle, loadDefaultDialogueStyle } from './setup/styles'
import {
  injectVariableDeclarations,
  readVariableDeclarations,
  registerVariableDeclarations,
} from './setup/variable-declarations'
import { type ChapterExecutorSources, createScheduleRuntime, executeChapter } from './story/chapter-executor'
import { createRuntimeFragmentFlowHost } from './story/fragment-flow-host'
import { createSavedStory } from './story/saved-story'
import { compileStartList } from './story/start-list'
import { createPlayerStoryProvider, preprocessingChapterIdOf } from './story/story-provider'

const HOLDER_ID = 'qev-player-stage'

export interface StartEngineOptions extends ProjectSources, ExtensionFactories {
  /** "debug" is the run inside the studio, which has the window, Steam and the statistics to itself. */
  mode?: 'production' | 'debug'
}

/** Makes a running engine of a loaded project. A start that fails leaves nothing behind. */
export async function startEngine(
  holder: HTMLElement,
  context: PlayerRuntimeContext,
  options: StartEngineOptions = {},
): Promise<PlayerEngineHandle> {
  const isDebug = options.mode === 'debug'
  holder.id = HOLDER_ID
  const project = await openProject(context, options)
  const executor: ChapterExecutorSources = {
    ...project,
    onChapterReturned: (chapterId) => session.stats?.notifyChapterReturned(chapterId),
  }
  const config = createEngineConfig(project, isDebug)
  const opening = createDeferred()
  const closureOf = (chapterId: string) => (engine: QEVEngine) => executeChapter(engine, executor, chapterId)
  const compiling = compileStartList(project, closureOf, (nodes) => {
    askForFirstPictures(nodes, config)
    opening.resolve()
  })
  // The other chapters come while the engine is being made. Only the run needs them all.
  await Promise.race([opening.promise, compiling])
  // Their failure is raised below.
  compiling.catch(() => {})
  // The shell opens its toolbar as soon as the story runs. A failure is reported then.
  if (hasDefaultShell(project)) fetchDocumentRuntime().catch(() => {})
  const host = await openHostServices(project.config.gameId, isDebug ? undefined : project.config.steam)

  const engine = createEngine({
    holderSelector: `#${HOLDER_ID}`,
    config: { ...config, ...host.storage },
    adapters: host.adapters,
  })
  const session = new EngineSession(engine, host.flushCloud)
  try {
    const { restored, modules } = await setUpProject(engine, project)
    await startHosts(engine, { project, executor, modules }, options)
    const list = await compiling
    const installStats = isDebug ? undefined : await fetchStatistics(project.config)
    session.attachServices(project, list, { isDebug, installStats })
    void fetchCodeAhead(engine, project)
    if (!restored) return session.run(list.nodes, 0)
    return session.run(list.nodes, restored.cursorIndex, { seekPurpose: 'archive-restore' })
  } catch (error) {
    session.abandon()
    throw error
  }
}

/** Only a game that counts its players has the code. It plays on without when that cannot be had. */
async function fetchStatistics({ analytics }: PlayerConfig) {
  if (!analytics) return undefined
  const code = await import('../statistics/install-game-stats').catch(() => undefined)
  return code?.installGameStats
}

/** `restored` is the save that the page's address named, which the engine has taken up by then. */
async function setUpProject(
  engine: QEVEngine,
  project: OpenProject,
): Promise<{ restored: ArchiveRecord | null; modules: ExtensionModules }> {
  const { config, manifest, dataSource, loadDocument } = project
  const declarations = readVariableDeclarations(dataSource)
  registerVariableDeclarations(engine, declarations)
  const modules = await preloadExtensions(engine, project)
  let restored: ArchiveRecord | null = null
  await engine.whenReady((archive) => {
    restored = archive
  })

  if (Object.values(manifest.assets).some(({ type }) => type === 'font')) {
    injectRuntimeFontsCss(config.assetsUrl, { cacheKey: manifest.buildId })
  }
  const loadShellDocument = hasDefaultShell(project) ? loadDocument : undefined
  const defaultStyle = await loadDefaultDialogueStyle(dataSource, loadShellDocument)
  engine.restoreDialogueStyleBaseline = () => applyActiveDialogueStyle(engine, dataSource, defaultStyle)
  engine.restoreDialogueStyleBaseline()
  await injectVariableDeclarations(engine, declarations)
  configureLocalizationVariable(engine, dataSource)
  await applyProjectParagraphStyle(engine, dataSource, loadShellDocument)
  return { restored, modules }
}

async function startHosts(
  engine: QEVEngine,
  { project, executor, modules }: { project: OpenProject; executor: ChapterExecutorSources; modules: ExtensionModules },
  { mode, databaseFactory, extensionResourceFactory }: StartEngineOptions,
): Promise<void> {
  const { config, manifest, chapters, dataSource, voiceResolver, androidShell } = project
  const isDebug = mode === 'debug'
  const story = createPlayerStoryProvider(manifest, chapters)
  const fragments = { engine, story, dataSource, voiceResolver }
  const preprocessingId = preprocessingChapterIdOf(manifest)
  const needsSchedule = manifest.schedule || preprocessingId

  engine.registerExtension(SAVED_STORY_KEY, createSavedStory(project))
  engine.registerExtension(PENDING_WRITES_KEY, () => finishPendingWrites(engine))
  await startExtensionHosts(engine, {
    logLabel: isDebug ? 'Debug' : 'Player',
    project,
    modules,
    story,
    fragmentFlow: createRuntimeFragmentFlowHost(fragments),
    scheduleRuntime: needsSchedule ? createScheduleRuntime(engine, executor, preprocessingId) : undefined,
    createEngine,
    gameWindow: isDebug ? undefined : createPlayerGameWindowController(config),
    onExit: isDebug ? undefined : () => void exitGame(engine, androidShell ? leaveAndroidApp : closeGameWindow),
    databaseFactory,
    extensionResourceFactory,
  })
}

function leaveAndroidApp(): void {
  if (!requestAndroidAppExit()) askPlayerToClose()
}
