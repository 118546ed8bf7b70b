import type { EngineSDKContext } from '../../../sdk/api/context'
import type { UIAPI } from '../../../sdk/api/screens'
import type { ScopedDatabaseFactory } from '../database/database-factory'

// Symbols keep the two factories out of an author's way, and still travel with a spread copy of the context.
export const scopedDatabaseFactoryKey = Symbol('scopedDatabaseFactory')
export const scopedExtensionResourceFactoryKey = Symbol('scopedExtensionResourceFactory')

/** The context as the hosts hold it, with what it takes to make each extension's copy. */
export interface SharedSDKContext extends EngineSDKContext {
  [scopedDatabaseFactoryKey]?: ScopedDatabaseFactory
  [scopedExtensionResourceFactoryKey]?: (extensionId: string) => EngineSDKContext['extensionResource']
}

function assertValidExtensionActionId(actionId: string, extensionId: string): void {
  if (actionId.startsWith('internal.')) {
    throw new Error(
      `[registerAction] action id "${actionId}" 使用了引擎保留前缀 "internal.*",只有引擎本身可以注册 internal.* 命名空间的 action。`,
    )
  }
  if (actionId.startsWith(`${extensionId}.`)) return
  throw new Error(
    `[registerAction] action id "${actionId}" 不合法。扩展 "${extensionId}" 注册的 action 必须以 "${extensionId}." 开头,例如 "${extensionId}.my-action"。`,
  )
}

/** One extension's view of the context. All members but the six below are the shared objects themselves. */
export function scopeExtensionContext(
  shared: SharedSDKContext,
  extensionId: string,
  uiId?: string,
  settingsFactory?: (extensionId: string, uiId?: string) => EngineSDKContext['settings'],
  nativeFactory?: (extensionId: string) => EngineSDKContext['native'],
  method?: string,
): SharedSDKContext {
  return {
    ...shared,
    ui: scopeUI(shared.ui, extensionId),
    settings: settingsFactory?.(extensionId, uiId) ?? shared.settings,
    native: nativeFactory?.(extensionId) ?? shared.native,
    database: shared[scopedDatabaseFactoryKey]?.(extensionId, method) ?? shared.database,
    extensionResource: shared[scopedExtensionResourceFactoryKey]?.(extensionId) ?? shared.extensionResource,
    input: {
      ...shared.input,
      registerAction(action) {
        assertValidExtensionActionId(action.id, extensionId)
        shared.input.registerAction(action)
      },
    },
  }
}

function scopeUI(ui: UIAPI, extensionId: string): UIAPI {
  const qualified = (id: string) => (id.includes('/') ? id : `${extensionId}/${id}`)
  return {
    show: (id, props, options) => ui.show(qualified(id), props, options),
    hide: (id) => ui.hide(qualified(id)),
    hideAll: () => ui.hideAll(),
    isVisible: (id) => ui.isVisible(qualified(id)),
  }
}
