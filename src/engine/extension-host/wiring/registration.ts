import { createLogger } from '@engine/base/log'
import { perEngine, type StateOwner } from '@engine/base/per-engine'
import type { ExtensionModuleExports, ExtensionModuleResolverApi, ExtensionRecord } from '@engine/types/extension'
import type { VariableSystemApi } from '@engine/types/variables'
import { createExtensionContext } from '../context/extension-context'
import type { SharedSDKContext } from '../context/scope'
import { isExtensionModuleSubclass } from '../declarations/module-classes'
import {
  assertExtensionModuleSaveSchemas,
  injectSaveSchemaDefaults,
  registerModuleSaveSchemaPersistence,
  registerSaveSchemaPersistence,
  saveSchemaOf,
} from './save-schema'

const log = createLogger('[register-autonomous]')

export interface PreloadedExtensions {
  modulesByExtensionId: ReadonlyMap<string, ExtensionModuleExports>
  /** Their module failed to load, or a save schema of theirs is invalid. */
  failedExtensionIds: ReadonlySet<string>
}

interface RegistrationOptions {
  resolver: ExtensionModuleResolverApi
  contextProvider(): SharedSDKContext
  variables: VariableSystemApi
  preloaded?: PreloadedExtensions
  /** Disabled extensions are registered too, and nothing counts as preloaded. */
  force?: boolean
}

const registeredExtensionIdsOf = perEngine(() => new Set<string>())

/** Runs before the engine reads its stored values, so that they load into known scopes. */
export async function preloadExtensionSaveSchemas(
  records: readonly ExtensionRecord[],
  resolver: ExtensionModuleResolverApi,
  variables: VariableSystemApi,
): Promise<PreloadedExtensions> {
  const modulesByExtensionId = new Map<string, ExtensionModuleExports>()
  const failedExtensionIds = new Set<string>()
  // One after the other: a program may use what one listed before it has put on the page.
  for (const record of records.filter(({ enabled }) => enabled)) {
    const { id } = record.manifest
    try {
      const module = await resolver.loadRecordModule(record)
      registerModuleSaveSchemaPersistence(variables, id, module)
      modulesByExtensionId.set(id, module)
    } catch (error) {
      failedExtensionIds.add(id)
      log.warn(`冷启动预加载模块失败,跳过: ${id}`, error)
    }
  }
  return { modulesByExtensionId, failedExtensionIds }
}

/** Runs the `onRegister` hooks, one extension after the other and once in each engine. */
export async function registerAutonomousExtensions(
  records: readonly ExtensionRecord[],
  options: RegistrationOptions,
): Promise<void> {
  const preloaded = options.force ? undefined : options.preloaded
  for (const record of records) {
    const { id } = record.manifest
    if (!(record.enabled || options.force) || preloaded?.failedExtensionIds.has(id)) continue
    const preloadedModule = preloaded?.modulesByExtensionId.get(id)
    const module = preloadedModule ?? (await loadCheckedModule(record, options))
    if (!module || !claimExtensionRegistration(options.contextProvider(), id)) continue
    await registerExtension({ record, module, areScopesKnown: module === preloadedModule }, options)
  }
}

/** True for the one caller that may run the extension's registration hooks on the context's engine. */
export function claimExtensionRegistration(
  context: { getHost?(): { application?: StateOwner } },
  extensionId: string,
): boolean {
  const engine = context.getHost?.().application
  if (!engine) return true
  const registered = registeredExtensionIdsOf(engine)
  if (registered.has(extensionId)) return false
  registered.add(extensionId)
  return true
}

async function loadCheckedModule(
  record: ExtensionRecord,
  { resolver, force }: RegistrationOptions,
): Promise<ExtensionModuleExports | undefined> {
  const { id } = record.manifest
  let fault = '加载模块失败'
  try {
    const module = await resolver.loadRecordModule(record, { force })
    fault = 'saveSchema 无效'
    assertExtensionModuleSaveSchemas(id, module)
    return module
  } catch (error) {
    log.warn(`${fault},跳过: ${id}`, error)
    return undefined
  }
}

async function registerExtension(
  {
    record,
    module,
    areScopesKnown,
  }: { record: ExtensionRecord; module: ExtensionModuleExports; areScopesKnown: boolean },
  { contextProvider, variables }: RegistrationOptions,
): Promise<void> {
  const extensionId = record.manifest.id
  const contextFor = (uiId?: string) => createExtensionContext(contextProvider(), { extensionId, uiId, record })
  await runHook(extensionId, () => module.onRegister?.(contextFor()))
  for (const moduleClass of module.modules.filter(isExtensionModuleSubclass)) {
    await runHook(`${extensionId}/${moduleClass.uiId}`, () => {
      const schema = saveSchemaOf(extensionId, moduleClass)
      if (schema && !areScopesKnown) registerSaveSchemaPersistence(variables, extensionId, schema)
      if (schema) injectSaveSchemaDefaults(variables, extensionId, schema)
      return moduleClass.onRegister?.(contextFor(moduleClass.uiId))
    })
  }
}

async function runHook(owner: string, hook: () => unknown): Promise<void> {
  try {
    await hook()
  } catch (error) {
    log.warn(`模块 onRegister 抛错: ${owner}`, error)
  }
}
