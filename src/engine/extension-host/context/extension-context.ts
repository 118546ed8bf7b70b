import type { StrategyContextScope } from '@engine/types/schedule'
import { createScopedNativeAPI } from '../services/native-api'
import { createScopedSettings } from '../settings/scoped-settings'
import { type SharedSDKContext, scopeExtensionContext } from './scope'

/** The context that an extension's code receives: its own settings, tables and native capability. */
export function createExtensionContext(
  shared: SharedSDKContext,
  { extensionId, uiId, record, method, writeVariable }: StrategyContextScope & { method?: string },
): SharedSDKContext {
  const nativeOf = () => createScopedNativeAPI(record)
  const scoped = scopeExtensionContext(shared, extensionId, uiId, createScopedSettings, nativeOf, method)
  return writeVariable ? withVariableWriter(scoped, writeVariable) : scoped
}

/** A copy of the context in which `variables.set` is `set`. */
export function withVariableWriter(
  context: SharedSDKContext,
  set: SharedSDKContext['variables']['set'],
): SharedSDKContext {
  return { ...context, variables: { ...context.variables, set } }
}
