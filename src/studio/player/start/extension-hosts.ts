/*
 * Brings a project's extensions into a running engine in two steps. `preloadExtensions` makes a
 * module resolver and hands it, with the extension records and the engine's variable system, to
 * the preload. Its result goes to `startExtensionHosts` as `modules`, which builds the UI
 * extension host from the project's records, documents and data source and returns the promise of
 * its run.
 */
import type { SDKContextOptions } from '@engine/extension-host/context/create-context'
import { createPlayerScopedDatabaseFactory } from '@engine/extension-host/database/database-factory'
import { ExtensionModuleResolver } from '@engine/extension-host/loader/module-resolver'
import { createPlayerExtensionResourceFactory } from '@engine/extension-host/services/extension-resource'
import { createUIExtensionHost } from '@engine/extension-host/wiring/create-hosts'
import { type PreloadedExtensions, preloadExtensionSaveSchemas } from '@engine/extension-host/wiring/registration'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import type { ScheduleRuntime } from '@engine/types/schedule'
import type { FragmentFlowHost } from '@engine/types/story'
import type { OpenProject } from './project'

/** Replacements for the player's own factories. */
export type ExtensionFactories = Pick<SDKContextOptions, 'databaseFactory' | 'extensionResourceFactory'>

export interface ExtensionModules {
  resolver: ExtensionModuleResolver
  preloadedExtensions: PreloadedExtensions
}

/**
 * `sceneProvider` is left out because the project's data source takes that place. Whatever the
 * function doesn't pick out by name travels on to the SDK as `lent`.
 */
interface ExtensionHostOptions extends Omit<SDKContextOptions, 'sceneProvider'> {
  logLabel: 'Player' | 'Debug'
  project: OpenProject
  modules: ExtensionModules
  fragmentFlow: FragmentFlowHost
  scheduleRuntime?: ScheduleRuntime
}

/** Runs the extensions' programs and declares their saved fields. The engine must not have read its stores yet. */
export async function preloadExtensions(
  engine: QEVEngine,
  { extensions, extensionLoader }: OpenProject,
): Promise<ExtensionModules> {
  const resolver = new ExtensionModuleResolver(extensionLoader)
  const variables = engine.getSubSystem(QEVEngineSubSystem.VariableSystem)
  // The resolver goes back with what was loaded through it, so that the hosts carry on with the
  // same instance.
  return { resolver, preloadedExtensions: await preloadExtensionSaveSchemas(extensions.records, resolver, variables) }
}

/** The hosts are made even for a project without extensions, whose own screen documents need them. */
export function startExtensionHosts(
  engine: QEVEngine,
  { logLabel, project, modules, scheduleRuntime, ...lent }: ExtensionHostOptions,
): Promise<void> {
  const { extensions, dataSource, projectDatabase } = project
  // Searches the records at each call and gives `undefined` for an id that none of them has.
  const findManifest = (id: string) => extensions.records.find(({ manifest }) => manifest.id === id)?.manifest
  // Inside `sdk`, `lent` is spread first so that the fields after it win. A factory from the
  // caller is kept, and the player's own is made where there is none.
  return createUIExtensionHost(engine, {
    ...modules,
    logLabel,
    listRecords: () => extensions.records,
    characters: dataSource,
    visualUILoader: project.loadDocument,
    scheduleRuntime,
    sdk: {
      ...lent,
      sceneProvider: dataSource,
      databaseFactory: lent.databaseFactory ?? createPlayerScopedDatabaseFactory(projectDatabase, findManifest, engine),
      extensionResourceFactory: lent.extensionResourceFactory ?? createPlayerExtensionResourceFactory(),
    },
  }).runAutonomous()
}
