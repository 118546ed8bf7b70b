import { createLogger } from '@engine/base/log'
import { ScheduleStrategyHost } from '@engine/scripting/flow/schedule/schedule-strategy-host'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import {
  EXTENSION_BLOCK_HOST_KEY,
  type ExtensionModuleResolverApi,
  type ExtensionRecord,
  SCHEDULE_STRATEGY_HOST_KEY,
  UI_EXTENSION_HOST_KEY,
  type VisualUILoader,
} from '@engine/types/extension'
import type { ScheduleRuntime } from '@engine/types/schedule'
import type { FragmentFlowHost } from '@engine/types/story'
import type { CharacterProvider } from '../context/character'
import { createEngineSDKContext, type SDKContextOptions } from '../context/create-context'
import { createExtensionContext } from '../context/extension-context'
import { collectScheduleStrategies } from '../loader/registry-entries'
import { ExtensionBlockHost } from '../methods/extension-block-host'
import { UIExtensionHost } from '../screens/ui-extension-host'
import { type ExtensionSaveOptions, setupExtensionSave } from './extension-save'
import { type PreloadedExtensions, registerAutonomousExtensions } from './registration'
import { RestoreReplayRouting } from './restore-replay-routing'

export interface ExtensionHostsOptions {
  resolver: ExtensionModuleResolverApi
  listRecords(): readonly ExtensionRecord[]
  characters: CharacterProvider
  logLabel: string
  sdk?: SDKContextOptions & { fragmentFlow?: FragmentFlowHost }
  visualUILoader?: VisualUILoader
  /** With this, the schedule strategy host is made too. */
  scheduleRuntime?: ScheduleRuntime
  preloadedExtensions?: PreloadedExtensions
}

interface ExtensionHosts {
  /** Runs the registration hooks that have not yet run in this engine. Never fails. */
  runAutonomous(): Promise<void>
}

/** Makes the hosts of screens, methods and schedule strategies over one context, and registers them in the engine. */
export function createUIExtensionHost(engine: QEVEngine, options: ExtensionHostsOptions): ExtensionHosts {
  const { resolver, listRecords, sdk, scheduleRuntime } = options
  const routing = new RestoreReplayRouting(engine)
  const context = routing.wire(createEngineSDKContext(engine, options.characters, sdk))
  const saveProxyFactory = (extensionId: string, saveSchema: unknown, saveOptions: ExtensionSaveOptions) =>
    setupExtensionSave(engine, extensionId, saveSchema, saveOptions)
  const shared = {
    resolver,
    contextProvider: () => context,
    saveProxyFactory,
    restoreReplayVariableSetter: routing.writeVariable,
  }

  const screens = new UIExtensionHost({
    ...shared,
    engine,
    resolveRecord: (id) => listRecords().find(({ manifest }) => manifest.id === id),
    visualUILoader: options.visualUILoader,
    fragmentFlowHost: sdk?.fragmentFlow,
    restoreReplayLifecycleRunner: routing.runLifecycle,
  })
  engine.registerExtension(UI_EXTENSION_HOST_KEY, screens)

  const methods = new ExtensionBlockHost({ ...shared, listRecords, isRestoreReplay: routing.isRestoreReplay })
  engine.registerExtension(EXTENSION_BLOCK_HOST_KEY, methods)

  if (scheduleRuntime) {
    const strategies = new ScheduleStrategyHost(engine, scheduleRuntime, {
      resolver,
      listRecords,
      collectStrategies: collectScheduleStrategies,
      createContext: (scope) => createExtensionContext(context, scope),
      createSaveProxy: saveProxyFactory,
    })
    engine.registerExtension(SCHEDULE_STRATEGY_HOST_KEY, strategies)
  }

  return {
    async runAutonomous() {
      const variables = engine.getSubSystem(QEVEngineSubSystem.VariableSystem)
      try {
        await registerAutonomousExtensions(listRecords(), {
          ...shared,
          variables,
          preloaded: options.preloadedExtensions,
        })
      } catch (error) {
        createLogger(`[${options.logLabel}]`).warn('registerAutonomousExtensions error:', error)
      }
    },
  }
}
