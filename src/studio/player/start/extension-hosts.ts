import { createLogger } from '@engine/base/log'
import { placeholder } from '@engine/base/placeholder'
import { ScheduleStrategyHost } from '@engine/scripting/flow/schedule/schedule-strategy-host'
import type { QEVEngine } from '@engine/types/engine'
import {
  EXTENSION_BLOCK_HOST_KEY,
  type ExtensionMethodHostApi,
  SCHEDULE_STRATEGY_HOST_KEY,
  UI_EXTENSION_HOST_KEY,
  type UIExtensionHostApi,
} from '@engine/types/extension'
import type { GameWindowController } from '@engine/types/host'
import type { ScheduleRuntime } from '@engine/types/schedule'
import type { FragmentFlowHost, StoryProvider } from '@engine/types/story'
import type { ExtensionResourceAPI } from '../../../sdk/api/resources'
import type { OpenProject } from './project'

/** Replacements for the player's own factories. */
export interface ExtensionFactories {
  databaseFactory?: (extensionId: string) => unknown
  extensionResourceFactory?: (extensionId: string) => ExtensionResourceAPI
}

/** What the player lends to extensions. */
export interface ExtensionHostOptions extends ExtensionFactories {
  logLabel: 'Player' | 'Debug'
  project: OpenProject
  story: StoryProvider
  fragmentFlow: FragmentFlowHost
  scheduleRuntime?: ScheduleRuntime
  gameWindow?: GameWindowController
  onExit?: () => void
}

/** No extension's program runs yet: a screen or a method that the story asks for is named in a warning. */
export async function startExtensionHosts(engine: QEVEngine, options: ExtensionHostOptions): Promise<void> {
  const log = createLogger(`[${options.logLabel}]`)
  const open = async (reference: string) => log.warn(`扩展界面尚未实现，已跳过: ${reference}`)
  const run = async (target: string) => log.warn(`扩展方法尚未实现，已跳过: ${target}`)
  const screens = placeholder<UIExtensionHostApi>('UIExtensionHost', {
    open,
    openVisualUI: open,
    close: async () => {},
    preloadVisualUI: async () => {},
    runRestoreReplayLifecycle: (_restoreReplay, step) => step(),
    isVisualUIOpened: () => false,
  })
  const methods = placeholder<ExtensionMethodHostApi>('ExtensionBlockHost', {
    run,
    invoke: run,
    runIfAvailable: async () => false,
  })
  engine.registerExtension(UI_EXTENSION_HOST_KEY, screens)
  engine.registerExtension(EXTENSION_BLOCK_HOST_KEY, methods)
  if (options.scheduleRuntime) {
    engine.registerExtension(SCHEDULE_STRATEGY_HOST_KEY, new ScheduleStrategyHost(engine, options.scheduleRuntime))
  }
}
